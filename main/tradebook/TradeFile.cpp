#include "main/tradebook/TradeFile.h"

#include <unordered_set>

#include "platform/files/Files.h"
#include "platform/files/Replacement.h"
#include "platform/text/Error.h"
#include "platform/text/Text.h"
#include "shared/settings/Common.h"
#include "shared/settings/Configuration.h"

namespace {

std::optional<TradeBookLine> tradeIn(const std::string& stored, const std::string& key)
{
    if (stored.size() % 3 != 0) // cut off within a letter
        return std::nullopt;
    try {
        return TradeBookLine::read(Common::UnscrambleText(stored, key));
    } catch (const Error&) {
        return std::nullopt;
    }
}

void commit(files::Replacement& file, const std::vector<std::string>& lines)
{
    file.commit(lines.empty() ? "" : text::join(lines, "\r\n") + "\r\n", files::Replacement::Flush::yes);
}

}

TradeFile::TradeFile(const Configuration& config, Trades which)
    : m_path(config.foxDir() + (which == Trades::open ? "otradebook.db" : "ctradebook.db")),
      m_key(config.setting(defaults::TradeBookKey))
{
}

std::vector<std::string> TradeFile::storedLines() const
{
    try {
        const std::string bytes = files::readBytes(m_path);
        const auto lines = files::linesIn(bytes, files::EmptyLines::skip);
        return {lines.begin(), lines.end()};
    } catch (const Error& error) {
        if (error.number() != errors::fileNotFound)
            throw;
        return {};
    }
}

std::vector<TradeBookLine> TradeFile::load()
{
    m_handedOut.clear();
    m_unreadable = 0;
    std::vector<TradeBookLine> trades;
    for (const std::string& stored : storedLines()) {
        if (auto trade = tradeIn(stored, m_key)) {
            trades.push_back(std::move(*trade));
            m_handedOut.push_back(stored);
        } else {
            ++m_unreadable;
        }
    }
    return trades;
}

void TradeFile::save(const std::vector<TradeBookLine>& trades)
{
    std::vector<std::string> ours;
    for (const TradeBookLine& trade : trades)
        ours.push_back(Common::ScrambleText(trade.plain(TradeBookLine::Notifications), m_key));

    files::Replacement file(m_path);
    std::vector<std::string> lines = ours;
    std::unordered_multiset<std::string_view> replaced(m_handedOut.begin(), m_handedOut.end());
    for (const std::string& stored : storedLines()) {
        if (const auto known = replaced.find(stored); known != replaced.end())
            replaced.erase(known); // one for one: the same trade may have been made again
        else
            lines.push_back(stored);
    }
    commit(file, lines);
    m_handedOut = std::move(ours);
}

void TradeFile::append(const TradeBookLine& trade) const
{
    files::Replacement file(m_path);
    std::vector<std::string> lines = storedLines();
    lines.push_back(Common::ScrambleText(trade.plain(TradeBookLine::Date), m_key));
    commit(file, lines);
}
