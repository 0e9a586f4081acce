#pragma once
// Ready-made dialogs. Like all dialogs they are awaited, and everything else goes on meanwhile.

#include <optional>
#include <string>

#include "platform/events/Task.h"

class QLineEdit;

namespace desktop {

class Window;

struct InputQuestion {
    std::string prompt;
    std::string title;
    std::string text; // to begin with; selected
    bool masked = false;
};

/// One line of text; nothing when the user cancels.
Task<std::optional<std::string>> inputBox(Window* owner, InputQuestion question);

enum class FileDialog { open, save };

struct FileQuestion {
    FileDialog kind = FileDialog::open;
    std::string title;
    std::string description;  // of the files that are offered: "Code File (*.us)"
    std::string pattern;      // "*.us", "*.csv;*.xls*"; in any case
    std::string name;         // proposed file or folder
    std::string extension;    // "us": added to a name that was typed without one
    QLineEdit* box = nullptr; // gets the chosen path
};

/// The chosen path, with "/"; empty when the user cancels. A file to open exists. Whether a file may be replaced
/// is for the caller to ask.
Task<std::string> ShowFileDialog(Window* owner, FileQuestion question);

}
