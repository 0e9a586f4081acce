#include "platform/desktop/Menu.h"

#include <QCursor>
#include <QKeyEvent>
#include <QPointer>
#include <algorithm>

#include "platform/desktop/Events.h"
#include "platform/desktop/Strings.h"
#include "platform/text/Error.h"

namespace desktop {

namespace {
/// The bar or menu that shows the entry.
QWidget* parentOf(QAction* action)
{
    return static_cast<QWidget*>(action->associatedObjects().value(0));
}
}

MenuLine::MenuLine(int depth, std::string_view name, std::string_view caption, std::string_view shortcut,
                   MenuAction action, MenuState state)
    : depth(depth), name(name), caption(caption), shortcut(shortcut), action(std::move(action)), state(std::move(state))
{
}

MenuLine::MenuLine(int depth, std::string_view name, std::string_view caption, MenuAction action, MenuState state)
    : MenuLine(depth, name, caption, "", std::move(action), std::move(state))
{
}

MenuLine::MenuLine(int depth, std::string_view name, std::string_view caption, MenuState state)
    : MenuLine(depth, name, caption, "", MenuAction(), std::move(state))
{
}

// Not inline: a menu bar has some hundred lines, and each would bring its own copy of these.
MenuLine::MenuLine(const MenuLine&) = default;
MenuLine& MenuLine::operator=(const MenuLine&) = default;
MenuLine::~MenuLine() = default;

std::string MenuItem::caption() const
{
    if (m_state.caption)
        return m_state.caption();
    return m_action->isSeparator() ? "-" : utf8(m_action->text());
}

void MenuItem::setCaption(std::string_view caption)
{
    m_action->setSeparator(caption == "-");
    m_action->setText(m_action->isSeparator() ? QString() : qt(caption));
}

void MenuItem::setShortcut(std::string_view shortcut)
{
    m_action->setShortcut(QKeySequence(qt(shortcut), QKeySequence::PortableText));
}

void MenuItem::setChecked(bool checked)
{
    m_checked = checked;
    m_action->setCheckable(checked); // Entries without a mark keep no room for one.
    m_action->setChecked(checked);
}

void MenuItem::setEnabled(bool enabled)
{
    m_enabled = enabled;
    m_action->setEnabled(enabled);
}

void MenuItem::setVisible(bool visible)
{
    m_visible = visible;
    m_action->setVisible(visible);
}

void MenuItem::update()
{
    if (m_state.checked)
        setChecked(m_state.checked());
    if (m_state.enabled)
        setEnabled(m_state.enabled());
    if (m_state.visible)
        setVisible(m_state.visible());
    if (m_state.caption)
        setCaption(m_state.caption());
}

void MenuItem::click()
{
    // The handler may rebuild the group.
    auto self = shared_from_this();
    QPointer<QMenuBar> bar = m_menus.m_bar; // The handler may end the window, too.
    const Menus::Group& group = m_menus.group(m_name);
    MenuAction(group.action).run(group.tasks, *self);
    if (bar)
        m_menus.update();
}

Menus::Menus(QMenuBar* bar) : m_bar(bar)
{
    bar->parentWidget()->installEventFilter(this);
}

Menus::~Menus() = default;

Menus::Group& Menus::group(std::string_view name)
{
    if (auto found = m_groups.find(name); found != m_groups.end())
        return found->second;
    throw Error(errors::undefinedName, "there is no menu entry " + std::string(name));
}

MenuItem* Menus::find(std::string_view name, int index)
{
    auto found = m_groups.find(name);
    if (found == m_groups.end())
        return nullptr;
    auto item = found->second.items.find(index);
    return item == found->second.items.end() ? nullptr : item->second.get();
}

MenuItem& Menus::operator()(std::string_view name, int index)
{
    if (MenuItem* item = find(name, index))
        return *item;
    throw Error(errors::undefinedName, "there is no menu entry " + std::string(name) + " " + std::to_string(index));
}

MenuItem& Menus::make(std::string_view name, int index, std::string_view caption)
{
    auto& items = m_groups[std::string(name)].items;
    if (items.contains(index))
        throw Error(errors::duplicateKey, "there is a menu entry " + std::string(name) + " already");
    auto& item = items[index];
    item.reset(new MenuItem(*this, name, index));
    item->m_action = new QAction(m_bar);
    item->setCaption(caption);
    on(item->m_action, &QAction::triggered, [item = item.get()] {
        item->m_action->setChecked(item->m_checked); // Only the program sets marks.
        item->click();
    });
    return *item;
}

void Menus::add(events::Tasks* tasks, const MenuLines& lines)
{
    for (const MenuLine& line : lines) {
        if (line.depth < 0 || line.depth > int(m_path.size()))
            throw Error(errors::invalidArgument, "the menu entry " + std::string(line.name) + " has no menu above it");
        m_path.resize(std::size_t(line.depth));

        // Separators need no name; "-" and a number is none that a caller would use.
        std::string name(line.name);
        while (name.empty() || (line.name.empty() && m_groups.contains(name)))
            name = "-" + std::to_string(++m_separators);
        MenuItem& item = make(name, 0, line.caption);
        item.setShortcut(line.shortcut);
        if (line.action.waits() && !tasks)
            throw Error(errors::invalidArgument, "the menu entry " + name + " needs its window's tasks");
        group(name).action = line.action;
        group(name).tasks = tasks;
        item.m_state = line.state;
        if (line.state.checked || line.state.enabled || line.state.visible || line.state.caption)
            m_changing.push_back(&item);

        if (m_path.empty()) {
            m_bar->addAction(item.m_action);
            m_poppedUp = line.caption.empty();
            item.setVisible(!m_poppedUp);
        } else {
            openMenu(*m_path.back()).addAction(item.m_action);
            if (m_poppedUp) // The bar hides this menu: its shortcuts work through the window.
                m_bar->parentWidget()->addAction(item.m_action);
        }
        m_path.push_back(&item);
    }
    if (m_bar->isVisible())
        update();
}

void Menus::update()
{
    updateEntriesOf(m_bar);
}

void Menus::updateEntriesOf(const QWidget* menu)
{
    for (MenuItem* item : m_changing)
        if (parentOf(item->m_action) == menu)
            events::guarded([&] { item->update(); });
}

bool Menus::eventFilter(QObject*, QEvent* event)
{
    if (event->type() == QEvent::Show)
        update();
    if (event->type() != QEvent::ShortcutOverride)
        return false;
    // Qt looks for the key's entry next, and passes over hidden and disabled ones, so their state has to be up to date.
    const QKeySequence key(static_cast<QKeyEvent*>(event)->keyCombination());
    auto hasKey = [&](const auto& group) {
        return std::ranges::any_of(group.second.items,
                                   [&](const auto& item) { return item.second->m_action->shortcut() == key; });
    };
    if (std::ranges::any_of(m_groups, hasKey))
        for (MenuItem* item : m_changing)
            events::guarded([&] { item->update(); });
    return false;
}

QMenu& Menus::openMenu(MenuItem& item)
{
    if (!item.m_menu) {
        item.m_menu = new QMenu(m_bar);
        item.m_menu->setToolTipsVisible(false);
        item.m_action->setMenu(item.m_menu);
        connect(item.m_menu, &QMenu::aboutToShow, this, [this, menu = item.m_menu] { updateEntriesOf(menu); });
    }
    return *item.m_menu;
}

MenuItem& Menus::addToGroup(std::string_view name, int index, std::string_view caption)
{
    QAction* last = group(name).items.rbegin()->second->m_action;
    MenuItem& item = make(name, index, caption);
    QWidget* parent = parentOf(last);
    qsizetype place = parent->actions().indexOf(last) + 1;
    parent->insertAction(parent->actions().value(place), item.m_action);
    return item;
}

int Menus::groupSize(std::string_view name) const
{
    auto found = m_groups.find(name);
    return found == m_groups.end() ? 0 : int(found->second.items.size());
}

void Menus::shrinkGroup(std::string_view name)
{
    auto& items = group(name).items;
    while (items.size() > 1) {
        auto last = std::prev(items.end());
        QAction* action = last->second->m_action;
        parentOf(action)->removeAction(action);
        action->deleteLater(); // Its own click may be what rebuilds the group.
        items.erase(last);
    }
}

void Menus::popup(std::string_view name)
{
    QMenu* menu = (*this)(name).m_menu;
    updateEntriesOf(menu);
    if (menu && !menu->isEmpty())
        menu->popup(QCursor::pos());
}

}
