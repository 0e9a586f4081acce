#include "chartfeed/broker/Broker.h"

#include <filesystem>

#include "platform/files/Files.h"
#include "platform/programs/Launch.h"
#include "platform/programs/Sockets.h"
#include "platform/text/Error.h"
#include "platform/text/Text.h"

using namespace std::chrono_literals;

namespace chartfeed {

namespace {

constexpr int unreachable = 462;
constexpr auto answerLimit = 3min; // A question may stand behind the import of a whole exchange.
constexpr auto startLimit = 20s;
constexpr int restartTries = 4;
constexpr int mostQuotations = 2 * 1440;

Error notStarted()
{
    return Error(unreachable, "AmiBroker doesn't start");
}

}

Broker::Broker(std::string root)
    : m_root(std::filesystem::canonical(root)), m_meetingFolder(programs::meetingFolder(m_root))
{
}

// --- Asking

Task<std::string> Broker::send(Question question)
{
    for (const std::string& path : programs::listeners(m_meetingFolder, "charting")) {
        programs::Question asked(path, question);
        if (std::string answer = co_await asked.answer(m_clock, answerLimit); !answer.empty())
            co_return answer;
    }
    co_return "";
}

Task<std::string> Broker::put(Question question)
{
    if (!m_set)
        throw Error(unreachable, "AmiBroker is not connected");
    const std::string answer = co_await send(std::move(question));
    if (answer.empty())
        throw Error(unreachable, "AmiBroker is closed or doesn't answer");
    if (!answer.starts_with('+'))
        throw Error(errors::invalidArgument, answer.substr(1));
    co_return answer.substr(1);
}

// --- The process

Task<bool> Broker::runs()
{
    co_return !(co_await send(Question(1, "visible"))).empty();
}

Task<bool> Broker::until(bool running, events::milliseconds limit)
{
    for (const auto end = m_clock.elapsed() + limit; m_clock.elapsed() < end;) {
        if (co_await runs() == running)
            co_return true;
        co_await events::pause(m_clock, 15ms);
    }
    co_return false;
}

Task<void> Broker::create()
{
    if (!co_await runs()) {
        programs::start(m_root + "/fox/broker", "", programs::WindowStyle::hidden);
        if (!co_await until(true, startLimit))
            throw notStarted();
    }
    m_set = true;
}

Task<void> Broker::restart(std::string path)
{
    if (co_await ask("end") != "1")
        co_return;
    release();
    co_await until(false, startLimit);
    for (int tries = 0; tries < restartTries && !m_set; ++tries) {
        programs::start(path, "maximised");
        m_set = co_await until(true, startLimit / restartTries);
    }
    if (!m_set)
        throw notStarted();
}

Task<bool> Broker::Visible()
{
    co_return co_await ask("visible") == "1";
}

Task<void> Broker::show()
{
    co_await ask("show");
}

Task<std::string> Broker::GetBrokerPath()
{
    return ask("path");
}

// --- Its database

Task<void> Broker::Import(std::string file, std::string formatFile)
{
    co_await ask("import", file, formatFile);
}

Task<void> Broker::RefreshAll()
{
    co_await ask("refresh");
}

Task<std::vector<std::string>> Broker::GetTickerList()
{
    const std::string list = co_await ask("tickers");
    const std::vector<std::string_view> tickers = text::split(list, ",");
    co_return std::vector<std::string>(tickers.begin(), tickers.end());
}

Task<bool> Broker::Remove(std::string ticker)
{
    co_return co_await ask("remove", ticker) == "1";
}

Task<std::vector<Quotation>> Broker::newest(std::string ticker, int count, std::int64_t firstMinute)
{
    const std::string lines = co_await ask("quotations", ticker, std::to_string(count), std::to_string(firstMinute));
    std::vector<Quotation> quotations;
    for (const std::string_view line : files::linesIn(lines, files::EmptyLines::skip))
        quotations.push_back(dRow::strict(line));
    co_return quotations;
}

Task<std::optional<Quotation>> Broker::LastQuotation(std::string ticker)
{
    const std::vector<Quotation> last = co_await newest(ticker, 1);
    co_return last.empty() ? std::optional<Quotation>() : last.back();
}

Task<std::vector<Quotation>> Broker::Quotations(std::string ticker, std::int64_t firstDay)
{
    return newest(std::move(ticker), mostQuotations, firstDay * 1440);
}

Task<void> Broker::ChangeQuotation(std::string ticker, Quotation quotation)
{
    if (co_await ask("change", ticker, quotation.Record()) != "1")
        throw Error(errors::outOfRange, "The quotation of " + ticker + " is gone");
}

Task<void> Broker::RemoveQuotation(std::string ticker, Quotation quotation)
{
    co_await ask("removeQuotation", ticker, std::to_string(quotation.idate));
}

// --- Its charts

Task<std::string> Broker::ActiveDocument()
{
    return ask("active");
}

Task<void> Broker::Open(std::string ticker)
{
    co_await ask("open", ticker);
}

}
