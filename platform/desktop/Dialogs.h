#pragma once
// Ready-made dialogs. Like all dialogs they are awaited, and everything else goes on meanwhile.

#include <optional>
#include <string>

#include "platform/events/Task.h"

namespace desktop {

class Window;

struct InputQuestion {
    InputQuestion(std::string prompt, std::string title, std::string text = {});

    std::string prompt;
    std::string title;
    std::string text; // to begin with; selected
    bool masked = false;
    int longest = 0; // characters; 0 is any number
};

/// One line of text; nothing when the user cancels.
Task<std::optional<std::string>> inputBox(Window* owner, InputQuestion question);

struct FileQuestion {
    FileQuestion(std::string title, std::string filter, std::string name = {}, std::string extension = {});

    std::string title;
    std::string filter;    // "Code File (*.us)"; several are separated by ";;"
    std::string name;      // proposed file or folder
    std::string extension; // "us": added to a name without one when saving
};

/// The chosen path, with "/"; empty when the user cancels. A file to open exists; to replace one, the user was asked.
Task<std::string> openFile(Window* owner, FileQuestion question);
Task<std::string> saveFile(Window* owner, FileQuestion question);

}
