#include "main/world/WorldList.h"

#include <algorithm>

#include "platform/files/Files.h"
#include "shared/settings/Suite.h"
#include "shared/stock/DataFiles.h"
#include "shared/stock/Scripts.h"

namespace {

/// Servers in trouble send nothing, or an error page as if it were what was asked for.
bool isWorldFile(std::string_view content)
{
    return datafiles::isText(content) && text::contains(content, ",") && !text::contains(content, "<");
}

WorldList::Quote quoteOf(const Script& index)
{
    return {index.Price, index.dChange, index.dChangePerc, index.dOpen, index.dHigh, index.dLow, index.dClose};
}

}

bool WorldList::hasFile() const
{
    return isWorldFile(files::readOrEmpty(m_suite.config.WorldFile()));
}

Task<void> WorldList::download()
{
    const std::string fresh =
        text::decode(co_await m_suite.request.GetFile(m_suite.config.FilesUrl() + "dWorld.txt", "a=b"));
    if (isWorldFile(fresh))
        files::replace(m_suite.config.WorldFile(), fresh);
}

void WorldList::read()
{
    m_rows.clear();
    for (const std::string& line : files::lines(m_suite.config.WorldFile(), files::EmptyLines::skip)) {
        const std::vector<std::string_view> fields = text::split(line, ",");
        const auto isIt = [&](const Row& row) { return text::equalNoCase(row.symbol, fields[0]); };
        if (fields[0].empty())
            m_rows.emplace_back();
        else if (std::ranges::none_of(m_rows, isIt))
            m_rows.push_back({std::string(fields[0]), {fields.begin() + 1, fields.end()}});
    }
}

struct WorldList::Round {
    int awaited = 0;
    Outcome outcome;
    events::Answer<Outcome> over;
    events::Tasks tasks;
};

Task<WorldList::Outcome> WorldList::refresh()
{
    std::vector<Row*> abroad;
    for (Row& row : m_rows) {
        if (m_scripts.Exists(row.symbol))
            row.quote = quoteOf(m_scripts.Item(row.symbol));
        else if (!row.symbol.empty())
            abroad.push_back(&row);
    }
    if (abroad.empty())
        co_return Outcome{};
    Round round{int(abroad.size())};
    for (Row* row : abroad)
        round.tasks.start(ask(*row, round));
    co_return co_await round.over;
}

Task<void> WorldList::ask(Row& row, Round& round)
{
    Script index(m_scripts.market());
    index.iName = row.symbol;
    m_scripts.SetGoogleNameExchange(index);
    if (co_await index.UpdateFromGoogleFinanceWI()) {
        row.quote = quoteOf(index);
        ++round.outcome.quoted;
    } else {
        ++round.outcome.failed;
    }
    if (--round.awaited == 0)
        round.over.give(round.outcome);
}
