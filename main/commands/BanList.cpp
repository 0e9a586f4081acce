#include "main/commands/BanList.h"

#include "main/commands/Lines.h"
#include "platform/files/Files.h"
#include "shared/stock/Scripts.h"

std::optional<std::vector<std::string>> bannedStocks(std::string_view list)
{
    // A heading with the day, which ends in "NIL" on a day without bans; then "1,ACC" and so on.
    const std::vector<std::string_view> lines = files::linesIn(list, files::EmptyLines::skip);
    if (lines.empty() || !Common::ContainsText(lines[0], "in Ban") || Common::ContainsText(list, "<html"))
        return {};
    std::vector<std::string> names;
    for (std::string_view line : lines)
        if (std::string_view name = text::trim(text::piece(line, ',', 1)); !name.empty())
            names.emplace_back(name);
    return names;
}

Task<void> showBanList(Program& program)
{
    constexpr int secondsShown = 30;
    Suite& suite = program.suite;
    const std::string day = text::format(Configuration::GetDate(suite.config.NewFilesDate), "DDMMYYYY");
    const std::string list = co_await suite.request.GetText(
        joined(suite.config.nseUrl, "archives/fo/sec_ban/fo_secban_" + day + ".csv"), "", 3);
    const auto names = bannedStocks(list);
    if (!names)
        co_return co_await suite.tell("Failed to retrieve data", secondsShown);

    for (const std::string& name : *names) {
        if (!program.scripts.Exists(name))
            continue;
        Script& stock = program.scripts.Item(name);
        stock.inBan = true; // which makes its name red
        program.watch().setRowToolTip(stock, name + " in Ban For F&O Trade");
    }
    program.watch().refreshRows();
    co_await suite.tell(text::replace(list, ",", ". "), secondsShown);
}
