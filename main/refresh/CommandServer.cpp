#include "main/refresh/CommandServer.h"

#include <algorithm>
#include <vector>

#include "main/MarketWatch.h"
#include "platform/programs/Programs.h"
#include "platform/text/Error.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "shared/alerts/Alerts.h"
#include "shared/settings/Suite.h"

namespace {

class Fields
{
public:
    explicit Fields(std::string_view command) : m_fields(text::split(command, "|")) {}

    std::string_view text(std::size_t index) const
    {
        if (index >= m_fields.size())
            throw Error(errors::outOfRange, "The command " + std::string(m_fields[0]) + " needs more fields");
        return text::trim(m_fields[index]);
    }
    double value(std::size_t index) const { return text::leadingNumber(text(index)); }
    std::int64_t day(std::size_t index) const
    {
        // A larger number is a date in another unit: an alert that never ends would be the result.
        constexpr std::int64_t lastDay = 32767;
        std::int64_t day = text::whole(value(index));
        if (day < -lastDay - 1 || day > lastDay)
            throw Error(errors::overflow, "Overflow: " + std::string(text(index)) + " is no day");
        return day;
    }

private:
    std::vector<std::string_view> m_fields;
};

struct Command {
    std::string_view word;
    void (*run)(Alerts& alerts, const Fields& fields) = nullptr;
};

constexpr Command commands[] = {
    {"SCANWENDLE"},
    {"OPENOXA"},
    {"OPENWENDLE"},
    {"GANN"},
    {"IC"},
    {"ALERT"},
    {"BUY"},
    {"SELL"},
    {"ADDALERT",
     [](Alerts& alerts, const Fields& fields) {
         alerts.AddAlert(fields.text(1), fields.value(2), fields.text(3), fields.day(4));
     }},
    {"SAVE"},
    {"LOADBPSP"},
    {"BACKFILL"},
    {"OPENMESSAGES"},
    {"UpdateDB2"},
    {"LOADSMARTALERTS"},
    {"DELETEALERT", [](Alerts& alerts, const Fields& fields) { alerts.DeleteAlert(fields.text(1), fields.value(2)); }},
    {"DELETEALLALERT", [](Alerts& alerts, const Fields& fields) { alerts.DeleteAllAlert(fields.text(1)); }},
};

}

Task<void> CommandServer::serve()
{
    for (;;) {
        std::string command = co_await m_program.commands.next();
        std::string failure;
        try {
            LinkExecute(command);
        } catch (const std::exception& error) {
            failure = error.what();
        }
        // Beside the loop: the commands behind this one don't wait until the user has read it.
        if (!failure.empty())
            m_tasks.start(tell(std::move(failure)));
    }
}

Task<void> CommandServer::tell(std::string failure)
{
    co_await m_program.suite.common.ShowMsgBox(std::move(failure));
}

void CommandServer::LinkExecute(std::string_view text)
{
    if (text.empty())
        return m_window.showInFront();

    std::string_view word = text.substr(0, text.find('|'));
    auto command = std::ranges::find(commands, word, &Command::word);
    if (command == std::end(commands))
        return;
    if (command->run)
        command->run(m_program.alerts, Fields(text));
    else
        m_window.ShowMessage("This version doesn't know how to carry out " + std::string(word) + ".");
}
