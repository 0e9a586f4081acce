#pragma once
// Starting programs, and what a program knows of its own start. Nothing here goes through a shell.

#include <string>

namespace programs {

/// How the first window of a started program shows. `hidden` leaves it to the program, which opens its own windows.
enum class WindowStyle { normal, minimised, hidden };

/// Starts a program with the command text as its one argument, or without any when the text is empty. It runs on its
/// own: it outlives this program, and nothing here waits for it. A missing program is an error.
void start(const std::string& program, const std::string& command, WindowStyle style = WindowStyle::normal);

/// The style that this program was started with.
WindowStyle startStyle();

/// This program's whole command text: its arguments as they were given, joined by blanks.
std::string commandText();

/// Whether this program was told where it can show windows.
bool hasDisplay();

/// The installation folder that this program runs from, without "/" at its end: the folder of its file, or the parent
/// of that when it lies in `fox`.
std::string installationFolder();

// The desktop's own program shows these. An error without `xdg-open`, for what is no web address, and for a missing
// folder or file.
void openPage(const std::string& address); // http and https only, since addresses come from pages and replies
void openFolder(const std::string& path);
void openTextFile(const std::string& path);

}
