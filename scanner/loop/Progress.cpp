#include "scanner/loop/Progress.h"

#include <QGuiApplication>
#include <QScreen>
#include <QTimer>

#include "shared/settings/Suite.h"
#include "shared/settings/windows/frmLoading.h"

namespace scanner {

namespace {

Task<void> report(Task<void> work, events::Answer<Outcome> answer)
{
    Outcome outcome;
    try {
        co_await work;
        outcome.done = true;
    } catch (const std::exception& error) {
        outcome.error = error.what();
    }
    answer.give(outcome);
}

}

Task<Outcome> withProgress(std::string message, std::function<Task<void>(Show)> work, int aboveBottom)
{
    const events::Answer<Outcome> answer;
    const int bottom = int(desktop::twips(QGuiApplication::primaryScreen()->availableGeometry().bottom() + 1));
    // The answer ends the window, so it must not come while the window still handles the click.
    frmLoading window(message, 0, std::max(1, bottom - aboveBottom),
                      [answer] { QTimer::singleShot(0, [answer] { answer.give({}); }); });
    events::Tasks running;
    running.start(report(work([&window](const std::string& text) { window.text(text); }), answer));
    co_return co_await answer;
}

Task<void> tellFailures(Suite& suite, std::string done, Failures failures)
{
    if (failures.count() > 0)
        co_await suite.tell(done + ", but " + failures.summary());
}

}
