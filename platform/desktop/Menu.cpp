#include "platform/desktop/Menu.h"

#include <QCursor>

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

std::string MenuItem::caption() const
{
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

void MenuItem::click()
{
    // The handler may rebuild the group.
    auto self = shared_from_this();
    auto handler = m_menus.group(m_name).onClick;
    if (handler)
        handler(*self);
}

Menus::Menus(QMenuBar* bar) : m_bar(bar) {}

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

void Menus::add(std::span<const MenuLine> lines)
{
    std::vector<MenuItem*> path; // the entries that the next line may belong to
    int separators = 0;
    bool poppedUp = false; // in a menu that the bar never shows
    for (const MenuLine& line : lines) {
        if (line.depth < 0 || line.depth > int(path.size()))
            throw Error(errors::invalidArgument, "the menu entry " + std::string(line.name) + " has no menu above it");
        path.resize(std::size_t(line.depth));

        // Separators need no name; "-" and a number is none that a caller would use.
        std::string name(line.name);
        while (name.empty() || (line.name.empty() && m_groups.contains(name)))
            name = "-" + std::to_string(++separators);
        MenuItem& item = make(name, 0, line.caption);
        item.setShortcut(line.shortcut);

        if (path.empty()) {
            m_bar->addAction(item.m_action);
            poppedUp = line.caption.empty();
            item.setVisible(!poppedUp);
        } else {
            openMenu(*path.back()).addAction(item.m_action);
            if (poppedUp) // Its shortcuts work through the window.
                m_bar->parentWidget()->addAction(item.m_action);
        }
        path.push_back(&item);
    }
}

QMenu& Menus::openMenu(MenuItem& item)
{
    if (!item.m_menu) {
        item.m_menu = new QMenu(m_bar);
        item.m_menu->setToolTipsVisible(false);
        item.m_action->setMenu(item.m_menu);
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

void Menus::onClick(std::string_view name, std::function<void(MenuItem&)> handler)
{
    group(name).onClick = std::move(handler);
}

void Menus::popup(std::string_view name)
{
    QMenu* menu = (*this)(name).m_menu;
    if (menu && !menu->isEmpty())
        menu->popup(QCursor::pos());
}

}
