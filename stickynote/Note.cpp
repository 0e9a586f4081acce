#include "stickynote/Note.h"

#include "platform/files/IniFile.h"
#include "platform/http/Client.h"
#include "platform/text/IsFlag.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "shared/settings/Defaults.h"
#include "shared/settings/Suite.h"

namespace {

constexpr std::chrono::seconds patience(10);
constexpr int secondsADay = 86400;

/// Empty when no good reply came.
Task<std::string> WebGet(http::Client& client, std::string address)
{
    http::Request request(std::move(address));
    request.limit = patience;
    try {
        const http::Reply reply = co_await client.send(request);
        co_return reply.status == 200 ? reply.text() : "";
    } catch (const Error&) {
        co_return "";
    }
}

bool isQuoteOf(const quotes::Day& day, std::string_view symbol)
{
    const std::string plain = text::replace(symbol, "%26", "&");
    // Without a bar the price is that of some earlier day.
    const bool traded = day.open != 0 || day.high != 0 || day.low != 0;
    return (day.symbol == plain || day.symbol == plain + ".NS") && traded && day.price > 0;
}

}

std::optional<Note> Note::fromCommand(std::string_view command, const std::string& iniFile)
{
    const std::vector<std::string_view> fields = text::split(command, "|");
    if (fields.size() < 7 || !text::isNumeric(fields[2]) || !text::isNumeric(fields[3]) || !text::isFlag(fields[4]))
        return {};
    Note note{.SName = std::string(fields[0]),
              .symbol = std::string(fields[1]),
              .Price = text::strictNumber(fields[2]),
              .dClose = text::strictNumber(fields[3]),
              .refreshON = text::flag(fields[4]),
              .chartAddress = std::string(fields[5]),
              .joinFile = fields[6].empty() ? iniFile : std::string(fields[6]),
              .opening = fields.size() > 7 ? text::number(fields[7]).value_or(0) : 0};
    if (note.chartAddress.empty()) {
        const auto& [section, key, builtIn] = defaults::YahooChart;
        note.chartAddress = files::readIni(iniFile, section, key, builtIn);
    }
    return note;
}

Task<std::optional<quotes::Day>> latestQuote(Note note, Suite& suite, http::Client& client)
{
    const events::Clock& clock = suite.clock;
    if (const auto shared = quotes::readShared(note.joinFile, note.SName, clock.now(), note.quotedAt);
        shared && note.dClose > 0)
        co_return shared;

    const std::string againstCaches = "&rnd=" + text::fromNumber(text::seconds(clock.now()) % secondsADay);
    const std::string page = note.chartAddress + text::replace(note.symbol, "&", "%26");
    const quotes::Day day = quotes::readDay(co_await WebGet(client, page + "?" + quotes::dayQuery + againstCaches));
    if (!isQuoteOf(day, note.symbol) || suite.marketTime.inDoubt())
        co_return std::nullopt;
    quotes::writeShared(note.joinFile, note.SName, clock.now(), day);
    co_return day;
}
