#include "platform/programs/Launch.h"

#include <algorithm>
#include <array>
#include <filesystem>
#include <fstream>
#include <iterator>

#include <unistd.h>

#include <QProcess>
#include <QProcessEnvironment>

#include "platform/files/Files.h"
#include "platform/http/Address.h"
#include "platform/programs/Arguments.h"
#include "platform/text/Error.h"

namespace programs {

namespace {

/// Hands the window style to the started program.
constexpr const char* styleVariable = "BRACKMOOR_WINDOW";
constexpr const char* noteVariable = "BRACKMOOR_NOTE";

constexpr std::pair<WindowStyle, const char*> styleNames[] = {
    {WindowStyle::normal, ""}, {WindowStyle::minimised, "minimised"}, {WindowStyle::hidden, "hidden"}};

}

void start(const std::string& program, const std::string& command, WindowStyle style)
{
    startWith(program, command.empty() ? std::vector<std::string>() : std::vector{command}, style);
}

void startWith(const std::string& program, const std::vector<std::string>& arguments, WindowStyle style,
               const std::string& note)
{
    QProcess process;
    process.setProgram(QString::fromStdString(program));
    QStringList texts;
    for (const std::string& argument : arguments)
        texts << QString::fromStdString(argument);
    process.setArguments(texts);

    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    for (auto [value, name] : styleNames)
        if (value == style)
            environment.insert(QLatin1String(styleVariable), QLatin1String(name));
    environment.insert(QLatin1String(noteVariable), QString::fromStdString(note));
    process.setProcessEnvironment(environment);

    // With our terminal or pipe, the program would die of its first message after we have ended. It gets none of our
    // sockets and locks either: whoever waits until we release them must not have to wait for that program.
    process.setStandardInputFile(QProcess::nullDevice());
    process.setStandardOutputFile(QProcess::nullDevice());
    process.setStandardErrorFile(QProcess::nullDevice());
    close_range(3, ~0U, CLOSE_RANGE_CLOEXEC); // That is: closed in programs that we start.

    if (!process.startDetached())
        throw Error(errors::fileNotFound, "Can't start " + program);
}

WindowStyle startStyle()
{
    for (auto [style, name] : styleNames)
        if (qgetenv(styleVariable) == name)
            return style;
    return WindowStyle::normal;
}

std::string takeStartNote()
{
    const std::string note = qgetenv(noteVariable).toStdString();
    qunsetenv(noteVariable);
    return note;
}

std::string commandText()
{
    std::ifstream file("/proc/self/cmdline", std::ios::binary);
    std::string text{std::istreambuf_iterator<char>(file), {}};
    text.erase(0, text.find('\0') + 1); // the program itself
    if (!text.empty())
        text.pop_back();
    std::ranges::replace(text, '\0', ' ');
    return text;
}

bool hasDisplay()
{
    return !std::ranges::all_of(std::array{"DISPLAY", "WAYLAND_DISPLAY", "QT_QPA_PLATFORM"},
                                qEnvironmentVariableIsEmpty);
}

std::string installationFolder()
{
    auto folder = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    return (folder.filename() == "fox" ? folder.parent_path() : folder).string();
}

void openPage(const std::string& address)
{
    if (!http::isWebAddress(address))
        throw Error(errors::invalidArgument, "Not a web address");
    start("xdg-open", http::encodeAddress(address));
}

void openFolder(const std::string& path)
{
    if (!files::folderExists(path))
        throw Error(errors::fileNotFound, "Folder not found: " + path);
    start("xdg-open", std::filesystem::absolute(path).string());
}

void openTextFile(const std::string& path)
{
    if (!files::exists(path))
        throw Error(errors::fileNotFound, "File not found: " + path);
    start("xdg-open", std::filesystem::absolute(files::find(path)).string());
}

}
