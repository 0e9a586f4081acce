#include "platform/desktop/Sound.h"

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QFileInfo>
#include <QTimer>
#include <csignal>
#include <sys/wait.h>

#include "platform/desktop/Strings.h"
#include "platform/events/Spawn.h"

namespace desktop {

namespace {

/// More sounds at once are never heard apart. So many players run only when the sound server hangs, and they with it.
constexpr int mostPlayers = 20;
constexpr int patience = 10'000; // milliseconds; when the server answers again, nobody wants to hear the last hour

int players = 0;

}

/// Each sound is played by a process of its own, which keeps any trouble with the sound server out of this program.
void playSound(const std::string& path)
{
    const QFileInfo file(qt(path));
    if (!file.isFile() || players == mostPlayers)
        return;
    const pid_t player = events::spawn({"paplay", utf8(file.absoluteFilePath())});
    if (!player)
        return;

    ++players;
    auto* watch = new QTimer(QCoreApplication::instance());
    const QDeadlineTimer end(patience);
    QObject::connect(watch, &QTimer::timeout, watch, [=] {
        if (end.hasExpired())
            kill(player, SIGKILL);
        if (waitpid(player, nullptr, WNOHANG) == 0)
            return;
        --players;
        watch->stop();
        watch->deleteLater();
    });
    watch->start(100);
}

}
