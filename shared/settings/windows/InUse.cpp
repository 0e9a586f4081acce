#include "shared/settings/windows/InUse.h"

#include <QApplication>
#include <QEvent>
#include <algorithm>

#include "platform/desktop/Window.h"
#include "platform/text/Numbers.h"
#include "shared/settings/Suite.h"
#include "shared/settings/windows/frmAbout.h"

using namespace std::chrono_literals;

namespace {

constexpr const char* key = "LastUse";

/// Whether the window is a dialog in which the user may have something half typed. A message box holds nothing of his.
bool isEntry(const desktop::Window* window)
{
    return window->isVisible() && window->isModal() && !dynamic_cast<const frmAbout*>(window);
}

}

InUse::InUse(Suite& suite)
    : m_suite(suite), m_dialogs(suite.clock, [this] {
          if (std::ranges::any_of(desktop::loadedWindows(), isEntry))
              note();
      })
{
    m_dialogs.start(1min);
    qApp->installEventFilter(this);
}

bool InUse::eventFilter(QObject*, QEvent* event)
{
    if (event->spontaneous() && (event->type() == QEvent::KeyPress || event->type() == QEvent::MouseButtonPress))
        events::guarded([this] { note(); });
    return false;
}

void InUse::note()
{
    const std::int64_t minute = text::minutes(m_suite.clock.now());
    if (std::exchange(m_noted, minute) != minute)
        m_suite.common.WriteIniValue(key, text::fromNumber(minute), "Settings");
}

bool isInUse(const Suite& suite)
{
    const double last = text::leadingNumber(suite.common.ReadIniValue(key, "Settings"));
    return std::abs(double(text::minutes(suite.clock.now())) - last) <= 60; // The clock may have been set back since.
}
