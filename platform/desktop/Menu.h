#pragma once
// The menus of a window: named entries, and numbered groups of entries that grow while the program runs.
//
//     menus().add({
//         {0, "mnuFile", "&File"},
//         {1, "mnuNew", "New", "Ctrl+N"},
//         {1, "", "-"},                       // a separator
//         {1, "mnuView", "View 1"},           // the group's entry 0
//         {0, "mnuRightClick", ""},           // no caption: not in the bar, only popped up
//         {1, "mnurClick", "Chart"},
//     });
//     menus().onClick("mnuNew", [this](MenuItem&) { newNote(); });
//     menus().addToGroup("mnuView", 1, "View 2");
//     menus()("mnuView", 1).setChecked(true);
//     menus().popup("mnuRightClick");
//
// Names ignore letters' case. Every entry of a group runs the group's handler, which reads the entry's index and tag.

#include <QAction>
#include <QMenu>
#include <QMenuBar>
#include <functional>
#include <initializer_list>
#include <map>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>

#include "platform/text/Text.h"

namespace desktop {

class Menus;

struct MenuLine {
    int depth; // 0 is the bar; one more than the line above: its sub-menu
    std::string_view name;
    std::string_view caption; // "&" marks the letter; "-" is a separator
    std::string_view shortcut = "";
};

class MenuItem : public std::enable_shared_from_this<MenuItem>
{
public:
    const std::string& name() const { return m_name; }
    int index() const { return m_index; }

    std::string tag;

    std::string caption() const;
    void setCaption(std::string_view caption);
    void setShortcut(std::string_view shortcut); // "Ctrl+N"; empty for none
    bool checked() const { return m_checked; }
    void setChecked(bool checked);
    bool enabled() const { return m_enabled; }
    void setEnabled(bool enabled); // of a sub-menu: all of it
    bool visible() const { return m_visible; }
    void setVisible(bool visible);

    /// What a click of the user does, also while the entry is hidden or disabled.
    void click();

    MenuItem(const MenuItem&) = delete;
    MenuItem& operator=(const MenuItem&) = delete;

private:
    friend class Menus;
    MenuItem(Menus& menus, std::string_view name, int index) : m_menus(menus), m_name(name), m_index(index) {}

    Menus& m_menus;
    std::string m_name;
    int m_index;
    bool m_checked = false;
    bool m_enabled = true;
    bool m_visible = true;
    QAction* m_action = nullptr; // in its parent's menu
    QMenu* m_menu = nullptr;     // what it opens
};

class Menus
{
public:
    /// Owned by its window; `bar` shows the lines of depth 0.
    explicit Menus(QMenuBar* bar);
    ~Menus();

    void add(std::initializer_list<MenuLine> lines) { add(std::span(lines.begin(), lines.size())); }
    void add(std::span<const MenuLine> lines);

    /// An entry that isn't there is an error.
    MenuItem& operator()(std::string_view name, int index = 0);
    MenuItem* find(std::string_view name, int index = 0);

    /// Adds an entry to a group, below the group's last one. Its number must be free.
    MenuItem& addToGroup(std::string_view name, int index, std::string_view caption);
    int groupSize(std::string_view name) const;
    /// Removes the group's entries but the first.
    void shrinkGroup(std::string_view name);

    void onClick(std::string_view name, std::function<void(MenuItem&)> handler);

    /// Opens the entry's sub-menu at the mouse and returns at once.
    void popup(std::string_view name);

private:
    friend class MenuItem;
    struct Group {
        std::map<int, std::shared_ptr<MenuItem>> items;
        std::function<void(MenuItem&)> onClick;
    };
    Group& group(std::string_view name);
    MenuItem& make(std::string_view name, int index, std::string_view caption);
    QMenu& openMenu(MenuItem& item);

    QMenuBar* m_bar;
    std::unordered_map<std::string, Group, text::NoCaseHash, text::NoCaseEqual> m_groups;
};

}
