// A theme is a whole colours file on the maker's server: one of the maker's, or the one that a user saved there.

#include <algorithm>

#include "main/commands/Lines.h"
#include "main/commands/Menus.h"
#include "platform/desktop/Dialogs.h"
#include "platform/files/Files.h"
#include "platform/text/Text.h"

namespace {

/// Whether the text has nothing but sections, keys and comments, with a colour among them. No error page is like that.
bool isColorsFile(std::string_view content)
{
    auto fits = [](std::string_view line) {
        line = text::trim(line);
        return line.empty() || line.starts_with(';') || (line.starts_with('[') && line.ends_with(']')) ||
               (!line.starts_with('<') && line.find('=') != std::string_view::npos);
    };
    return std::ranges::all_of(files::linesIn(content, files::EmptyLines::skip), fits) &&
           content.find('[') != std::string_view::npos && Common::ContainsText(content, "Color=");
}

std::string themeFile(const std::string& name)
{
    return Common::URLEncode(files::safeName(name)) + ".txt";
}

Task<std::string> fetchTheme(Suite& suite, std::string name)
{
    co_return text::decode(
        co_await suite.request.GetFile(joined(suite.config.WebUrl(), "theme/" + themeFile(name)), ""));
}

Task<void> ApplyTheme(Program& program, std::string shownName, std::string name)
{
    Suite& suite = program.suite;
    program.watch().ShowMessage("Applying " + shownName + " Theme...");
    if (!co_await suite.confirm("Applying " + shownName +
                                " Theme would change Font, Size and Color for all Windows in Brackmoor.\n"
                                "Are you sure you want to apply " +
                                shownName + " Theme?"))
        co_return;
    const std::string theme = co_await fetchTheme(suite, name);
    if (!isColorsFile(theme))
        throw Error(errors::server, "The server sent something else than a theme.");
    files::save(suite.config.ColorsIniFile(), theme);
    program.watch().applyColors();
    program.watch().ShowMessage("Theme applied successfully...");
}

/// The user's id; an administrator may name another. Empty when none was given.
Task<std::string> ownTheme(Program& program, std::string question)
{
    const Configuration& config = program.suite.config;
    if (!config.AdminUser)
        co_return config.UID;
    co_return (co_await desktop::inputBox(program.watch().asWindow(), {question, question, config.UID})).value_or("");
}

Task<void> applyOwnTheme(Program& program)
{
    const std::string name = co_await ownTheme(program, "My Theme");
    if (!name.empty())
        co_await ApplyTheme(program, "My Theme", name);
}

Task<void> saveOwnTheme(Program& program)
{
    Suite& suite = program.suite;
    const std::string name = co_await ownTheme(program, "File Name");
    if (name.empty())
        co_return;
    const std::string colors = files::read(suite.config.ColorsIniFile());
    co_await suite.request.PostText2(joined(suite.config.WebUrl(), "theme/post.php"), "id=" + themeFile(name),
                                     "data=" + Common::URLEncode(colors));
    // The page's reply has no fixed form. That the theme comes back is the server's word for it.
    const std::string stored = co_await fetchTheme(suite, name);
    if (files::linesIn(stored, files::EmptyLines::skip) != files::linesIn(colors, files::EmptyLines::skip))
        throw Error(errors::server, "The server has not stored the theme.");
    co_await suite.tell("Theme has been saved successfully. You can restore it anytime using Apply - My Theme");
}

}

desktop::MenuLines themeMenu(Program& program)
{
    desktop::MenuLines lines{{1, "mnuTheme", "Theme"}};
    auto add = [&](const std::string& name, const std::string& caption, auto command) {
        lines.push_back({2, name, caption,
                         [&program, command] { return tellingErrors(program.suite, "Error: ", command(program)); }});
    };
    for (const std::string name : {"Black", "Gray", "White"})
        add("mnuTheme" + name, "Apply - " + name, [name](Program& program) { return ApplyTheme(program, name, name); });
    lines.push_back(separator(2));
    add("mnuMyTheme", "Apply - My Theme", applyOwnTheme);
    add("mnuSaveAsMyTheme", "Save As - My Theme", saveOwnTheme);
    return lines;
}
