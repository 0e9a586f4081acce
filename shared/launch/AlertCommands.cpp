#include "shared/launch/AlertCommands.h"

#include <algorithm>

#include "platform/programs/Programs.h"
#include "platform/text/Error.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "shared/settings/Suite.h"

using namespace std::chrono_literals;

namespace {

constexpr std::string_view answerKey = "cAlert"; // "0" asked, "1" added, "-1" not added
constexpr std::string_view section = "Settings";

void send(const Suite& suite, const std::vector<std::string_view>& fields)
{
    // Without a running main program the command would only start one: a first start carries out no command.
    if (suite.siblings) {
        const std::vector<programs::Running> running = suite.siblings->running();
        if (std::ranges::find(running, "Brackmoor", &programs::Running::name) == running.end())
            throw Error(programs::nobodyAnswered, "Brackmoor isn't running. Please start it and try again.");
    }
    programs::start(suite.config.BrackmoorExe(), Common::command(fields), programs::WindowStyle::hidden);
}

}

void sendAlert(const Suite& suite, std::string_view name, double price, std::string message, std::int64_t expiry)
{
    message = text::onOneLine(text::replace(message, "|", " "));
    // Not through WriteIniValue, which hides a failure: an old "1" would then pass for the answer.
    files::writeIni(suite.common.DefaultIniFile(), section, answerKey, "0");
    send(suite, {"ADDALERT", name, text::fromNumber(price), message, text::fromNumber(expiry)});
}

Task<bool> isAlertTaken(Suite& suite, std::function<bool()> isStored)
{
    std::string answer;
    const auto answered = [&] {
        answer = suite.common.ReadIniValue(answerKey, section);
        return answer == "-1" || (answer == "1" && isStored());
    };
    if (!co_await events::until(suite.clock, answered, 200ms, 30s))
        co_return false;
    suite.common.WriteIniValue(answerKey, "0", section);
    co_return answer == "1";
}

void deleteAlert(const Suite& suite, std::string_view name, double price)
{
    if (!(price > 0)) // The main program takes 0 for every price.
        throw Error(errors::invalidArgument, "An alert without a price can't be deleted from a chart.");
    send(suite, {"DELETEALERT", name, text::fromNumber(price), "0", "0"});
}

void deleteAllAlerts(const Suite& suite, std::string_view name)
{
    send(suite, {"DELETEALLALERT", name, "0", "0", "0"});
}
