#pragma once
// One line of a menu, as data: see Menu.h.

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/desktop/Action.h"

namespace desktop {

class MenuItem;

/// What a line does. The function may take the entry that was clicked, to read its index or tag.
using MenuAction = ActionOf<MenuItem&>;

/// Functions for what changes about a line. They are asked when its menu opens or its shortcut is pressed.
struct MenuState {
    std::function<bool()> checked;
    std::function<bool()> enabled;
    std::function<bool()> visible;
    std::function<std::string()> caption;
};

struct MenuLine {
    MenuLine(int depth, std::string_view name, std::string_view caption, std::string_view shortcut = {},
             MenuAction action = {}, MenuState state = {});
    MenuLine(int depth, std::string_view name, std::string_view caption, MenuAction action, MenuState state = {});
    MenuLine(int depth, std::string_view name, std::string_view caption, MenuState state);
    MenuLine(const MenuLine& other);
    MenuLine& operator=(const MenuLine& other);
    ~MenuLine();

    int depth; // 0 is the bar; one more than the line above: its sub-menu
    std::string name;
    std::string caption; // "&" marks the letter; "-" is a separator
    std::string shortcut;
    MenuAction action;
    MenuState state;
};

using MenuLines = std::vector<MenuLine>;

}
