#include "standins/notifier/Notifier.h"

#include <QGuiApplication>
#include <QScreen>
#include <algorithm>

#include "platform/desktop/StatusBar.h"
#include "platform/files/Files.h"
#include "platform/programs/Programs.h"
#include "shared/alerts/CallFile.h"
#include "shared/settings/Suite.h"

using namespace std::chrono_literals;

namespace {

constexpr std::size_t mostCards = 4;
constexpr int gap = 8; // pixels
constexpr auto lookingInterval = 200ms;

}

std::string Notifier::callFile() const
{
    return m_suite.config.fireDir() + "Call.txt";
}

Task<void> Notifier::run(std::string command)
{
    try {
        if (!command.empty())
            AppendCall(callFile(), text::split(command, "|"));
    } catch (const Error&) {
        m_fileFailed = true;
        m_waiting.emplace_back(command); // A full disk hides no alert.
    }
    if (m_fileFailed)
        co_await showAll();

    // A later start adds its line before it asks whether it is the first, and this process looks for lines after it has
    // left: so whichever of the two comes last finds the line.
    while (!m_fileFailed && files::exists(callFile())) {
        programs::Programs siblings(m_suite.clock, m_suite.root, "quistel");
        if (!siblings.first())
            co_return;
        co_await showAll();
    }
}

Task<void> Notifier::showAll()
{
    for (;;) {
        takeCalls();
        arrange();
        if (m_cards.empty())
            co_return;
        co_await events::pause(m_suite.clock, lookingInterval);
    }
}

void Notifier::takeCalls()
{
    if (m_fileFailed)
        return;
    try {
        for (const std::string& line : TakeCalls(callFile())) {
            Notice notice(line);
            notice.arrival = m_suite.clock.elapsed();
            enqueue(std::move(notice));
        }
    } catch (const Error& error) {
        m_fileFailed = true; // The next start tries again.
        m_suite.common.WriteLog("Notifier: " + error.description());
    }
}

/// A code alert fires again every ten minutes for each stock that matches, which may be faster than cards go. So a
/// firing takes the place of one that still waits: the queue stays bounded, and an alert that fired once is still
/// shown.
void Notifier::enqueue(Notice notice)
{
    const auto earlier =
        std::ranges::find_if(m_waiting, [&](const Notice& waiting) { return notice.repeats(waiting); });
    if (earlier != m_waiting.end()) {
        notice.time = earlier->time; // The time decides the order, so the place stays right.
        *earlier = std::move(notice);
        return;
    }
    const auto place = std::ranges::upper_bound(m_waiting, notice, &Notice::goesBefore);
    m_waiting.insert(place, std::move(notice));
}

void Notifier::arrange()
{
    std::erase_if(m_cards, [](const auto& card) { return !card; });
    std::erase_if(m_waiting, [now = m_suite.clock.elapsed()](const Notice& notice) { return notice.lapsed(now); });
    for (; m_cards.size() < mostCards && !m_waiting.empty(); m_waiting.pop_front())
        m_cards.push_back(desktop::makeWindow<frmCard>(m_suite, m_waiting.front()));

    const QRect space = QGuiApplication::primaryScreen()->availableGeometry();
    int top = space.bottom() - desktop::StatusBar().sizeHint().height(); // clear of a maximised window's
    for (const auto& card : m_cards) {
        card->load();
        card->showWaiting(&card == &m_cards.back() ? m_waiting.size() : 0);
        top -= card->height() + gap;
        card->move(space.right() - gap - card->width(), top);
        card->show();
    }
}
