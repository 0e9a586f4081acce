// The server's tables. Only the statements that the suite sends are known, each with a function of its own: what comes
// in is compared with them, and never run.

#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "server/market/Calendar.h"
#include "server/pages/Pages.h"
#include "server/pages/Statement.h"

namespace server {

namespace {

std::string settingsTable(const Site& site, std::string_view columns, std::string_view rows, bool names)
{
    std::string table;
    int id = 0;
    const auto row = [&](std::string_view first, std::string_view key, std::string_view value) {
        table.append(first).append(columns).append(key).append(columns).append(value).append(rows);
    };
    const auto number = [&](std::string_view key, std::int64_t value) {
        row(text::fromNumber(++id), key, text::fromNumber(value));
    };
    if (names)
        row("id", "name", "value");
    number("NewFilesDate", site.filesDay());
    number("NewFilesVersion", site.filesVersion());
    number("EODFilesDate", site.lastDay());
    number("EODFilesVersion", site.filesVersion());
    number("DOxa123Date1", site.lastDay());
    number("DOxa123Date2", tradingDayUpTo(site.lastDay() - 1));
    number("WOxa123Date1", site.lastWeek());
    number("WOxa123Date2", site.lastWeek() - 1);
    number("UPDATING", 0);
    return table;
}

constexpr std::string_view fileTables[] = {"newfiles", "eodfiles", "bakfiles"};

}

Reply selectPage(const Call& call)
{
    if (!text::equalNoCase(text::trim(decoded(call.data())), "select * from settings order by id"))
        return {"Unknown statement", 400};
    const std::string rows = call.value("rowsep");
    return {settingsTable(call.site, call.value("colsep"), rows == "0" ? "\r\n" : rows, call.number("colrow") != 0)};
}

Reply executePage(const Call& call)
{
    if (std::optional<Reply> reply = executeOnLinksOrMessages(call))
        return *reply;
    // The pattern arrives encoded once more inside the statement.
    const std::string statement = decoded(decoded(call.data()));
    for (const std::string_view table : fileTables) {
        std::string_view rest = statement;
        const std::optional<Values> values =
            takeStatement(rest, "delete from " + std::string(table) + " where row like ?");
        if (!values || !rest.empty() || !values->texts[0].ends_with('%'))
            continue;
        if (!call.user.administrator)
            return {"Only an administrator may do that"};
        call.site.deleteRows(table, values->texts[0].substr(0, values->texts[0].size() - 1));
        return {"OK"};
    }
    return {"Unknown statement"};
}

}
