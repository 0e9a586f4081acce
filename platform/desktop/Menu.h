#pragma once
// The menus of a window. A line says what it does and how it stands; a task that it returns is started among the
// window's own:
//
//     menus().add(m_tasks, {
//         {0, "mnuFile", "&File"},
//         {1, "mnuNew", "New", "Ctrl+N", [this] { newNote(); }},
//         {1, "mnuSave", "Save", [this] { return save(); }, {.enabled = [this] { return m_changed; }}},
//         {1, "", "-"},                                         // a separator
//         {1, "mnuGrid", "Grid", [this] { m_grid = !m_grid; }, {.checked = [this] { return m_grid; }}},
//         {1, "mnuView", "View 1", [this](MenuItem& item) { view(item.index()); }},
//         {0, "mnuRightClick", ""},                             // no caption: not in the bar, only popped up
//         {1, "mnurClick", "Chart", [this] { chart(); }},
//     });
//     menus().addToGroup("mnuView", 1, "View 2");               // a line is entry 0 of a group that may grow
//     menus().popup("mnuRightClick");
//
// Names ignore letters' case. Every entry of a group runs the group's action, which reads the entry's index and tag.

#include <QAction>
#include <QMenu>
#include <QMenuBar>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>

#include "platform/desktop/MenuLine.h"
#include "platform/text/Text.h"

namespace desktop {

class Menus;

class MenuItem : public std::enable_shared_from_this<MenuItem>
{
public:
    const std::string& name() const { return m_name; }
    int index() const { return m_index; }

    std::string tag;

    // Where the line's `MenuState` has a function, that decides, whatever is set here.
    std::string caption() const;
    void setCaption(std::string_view caption);
    void setShortcut(std::string_view shortcut); // "Ctrl+N"; empty for none
    bool checked() const { return m_state.checked ? m_state.checked() : m_checked; }
    void setChecked(bool checked);
    bool enabled() const { return m_state.enabled ? m_state.enabled() : m_enabled; }
    void setEnabled(bool enabled); // of a sub-menu: all of it
    bool visible() const { return m_state.visible ? m_state.visible() : m_visible; }
    void setVisible(bool visible);

    /// What a click of the user does, also while the entry is hidden or disabled.
    void click();

    MenuItem(const MenuItem&) = delete;
    MenuItem& operator=(const MenuItem&) = delete;

private:
    friend class Menus;
    MenuItem(Menus& menus, std::string_view name, int index) : m_menus(menus), m_name(name), m_index(index) {}

    void update();

    Menus& m_menus;
    MenuState m_state;
    std::string m_name;
    int m_index;
    bool m_checked = false;
    bool m_enabled = true;
    bool m_visible = true;
    QAction* m_action = nullptr; // in its parent's menu
    QMenu* m_menu = nullptr;     // what it opens
};

class Menus : private QObject
{
public:
    /// Owned by its window; `bar` shows the lines of depth 0.
    explicit Menus(QMenuBar* bar);
    ~Menus() override;

    /// Lines of a later call go on where the last one ended. Those that return a task need the window's `tasks`.
    void add(const MenuLines& lines) { add(nullptr, lines); }
    void add(events::Tasks& tasks, const MenuLines& lines) { add(&tasks, lines); }

    /// Brings the lines of the bar itself up to date with their `MenuState`. Happens by itself when the window shows
    /// and after each click.
    void update();

    /// An entry that isn't there is an error.
    MenuItem& operator()(std::string_view name, int index = 0);
    MenuItem* find(std::string_view name, int index = 0);

    /// Adds an entry to a group, below the group's last one. Its number must be free.
    MenuItem& addToGroup(std::string_view name, int index, std::string_view caption);
    int groupSize(std::string_view name) const;
    /// Removes the group's entries but the first.
    void shrinkGroup(std::string_view name);

    /// Opens the entry's sub-menu at the mouse and returns at once.
    void popup(std::string_view name);

private:
    friend class MenuItem;
    struct Group {
        std::map<int, std::shared_ptr<MenuItem>> items;
        MenuAction action;
        events::Tasks* tasks = nullptr;
    };
    void add(events::Tasks* tasks, const MenuLines& lines);
    void updateEntriesOf(const QWidget* menu);
    bool eventFilter(QObject* object, QEvent* event) override;
    Group& group(std::string_view name);
    MenuItem& make(std::string_view name, int index, std::string_view caption);
    QMenu& openMenu(MenuItem& item);

    QMenuBar* m_bar;
    std::vector<MenuItem*> m_path;     // the entries that the next line may belong to
    std::vector<MenuItem*> m_changing; // those with a function for their state
    int m_separators = 0;
    bool m_poppedUp = false; // the path is in a menu that the bar never shows
    std::unordered_map<std::string, Group, text::NoCaseHash, text::NoCaseEqual> m_groups;
};

}
