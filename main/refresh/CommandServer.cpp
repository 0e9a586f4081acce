#include "main/refresh/CommandServer.h"

#include <QScopedValueRollback>
#include <algorithm>

#include "main/hooks/Hooks.h"
#include "platform/programs/Programs.h"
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
