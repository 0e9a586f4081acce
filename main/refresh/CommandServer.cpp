#include "main/refresh/CommandServer.h"

#include <QScopedValueRollback>
#include <algorithm>

#include "main/hooks/Hooks.h"
#include "platform/programs/Programs.h"
#include "shared/alerts/Alerts.h"
#include "shared/settings/Suite.h"

Task<void> CommandServer::serve()
{
    for (;;)
        m_tasks.start(LinkExecute(co_await m_program.commands.next()));
}

Task<void> CommandServer::LinkExecute(std::string text)
{
    if (text.empty()) {
        m_program.watch().showInFront();
        co_return;
    }
    const CommandFields fields(text);
    auto word = m_program.hooks.words.find(fields.word());
    if (word == m_program.hooks.words.end())
        co_return;
    try {
        co_await word->second.await(fields);
    } catch (const std::exception& error) {
        if (std::ranges::find(m_failures, error.what()) == m_failures.end())
            m_failures.emplace_back(error.what());
    }
    if (!m_telling)
        co_await tellFailures();
}

/// One box at a time: what fails while it is open stands in the next one, together.
Task<void> CommandServer::tellFailures()
{
    constexpr std::size_t mostLines = 8;
    QScopedValueRollback telling(m_telling, true);
    while (!m_failures.empty()) {
        const std::vector<std::string> failures = std::exchange(m_failures, {});
        std::string lines = failures.front();
        for (std::size_t i = 1; i < std::min(failures.size(), mostLines); ++i)
            lines += "\n" + failures[i];
        if (failures.size() > mostLines)
            lines += "\nand " + std::to_string(failures.size() - mostLines) + " more";
        co_await m_program.suite.tell(lines);
    }
}

void plugInAlertWords(Program& program)
{
    Alerts& alerts = program.alerts;
    auto& words = program.hooks.words;
    words["ADDALERT"] = [&](const CommandFields& fields) {
        alerts.AddAlert(fields.text(1), fields.value(2), fields.text(3), fields.day(4));
    };
    words["DELETEALERT"] = [&](const CommandFields& fields) {
        // The price 0 stands for all of the stock's alerts, so what isn't a number must not count as that.
        alerts.DeleteAlert(fields.text(1), fields.value(2) != 0 ? fields.value(2) : fields.number(2));
    };
    words["DELETEALLALERT"] = [&](const CommandFields& fields) { alerts.DeleteAllAlert(fields.text(1)); };
}
