#include "main/formulas/UnitTest.h"

#include "platform/files/Files.h"
#include "platform/programs/Documents.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Scripts.h"

Task<void> RunUnitTest(Suite& suite)
{
    const std::string testFile = suite.config.foxDir() + "SQLTest.txt";
    const std::string resultFile = suite.config.fireDir() + "testu.txt";
    if (!files::exists(testFile)) {
        co_await suite.tell(testFile + "\nFile Not Found");
        co_return;
    }

    std::vector<std::string> results;
    std::string formula, rewritten;
    std::optional<std::string> failure;
    auto note = [&](const Error& error) { failure = formula + " >> " + rewritten + "\n" + error.description(); };
    try {
        Scripts stocks(suite); // of its own, so that no refresh changes the values meanwhile
        stocks.LoadFiles({}, {}, "RELIANCE", true);
        for (const std::string& line : files::lines(testFile, files::EmptyLines::skip)) {
            if (text::trim(line).empty())
                continue;
            formula = line;
            rewritten = stocks.FormatScript(formula);
            results.push_back(formula + "\t\t" + rewritten + "\t" + stocks.Item(1).Eval(rewritten));
            co_await events::nextTurn();
        }
    } catch (const Error& error) {
        note(error);
    }
    try {
        files::replaceLines(resultFile, results);
    } catch (const Error& error) {
        note(error);
    }

    if (failure)
        co_await suite.tell(*failure);
    else if (!co_await programs::openDocument(resultFile))
        co_await suite.tell("No program opens " + resultFile);
}
