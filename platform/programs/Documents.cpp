#include "platform/programs/Documents.h"

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QTimer>
#include <fcntl.h>
#include <filesystem>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

namespace programs {

namespace {

/// Some desktops' openers end at once and say how it went; others stay as long as the program that they started.
constexpr int patience = 10'000; // milliseconds

/// Not by QProcess: that ends its child with us, or else can't tell how it ended. 0 when it didn't start.
pid_t startOpener(std::string path)
{
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    for (int standard : {STDIN_FILENO, STDOUT_FILENO, STDERR_FILENO})
        posix_spawn_file_actions_addopen(&files, standard, "/dev/null", O_RDWR, 0);
    posix_spawn_file_actions_addclosefrom_np(&files, STDERR_FILENO + 1);
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSID);

    char opener[] = "xdg-open";
    char* arguments[] = {opener, path.data(), nullptr};
    pid_t child = 0;
    const bool started = posix_spawnp(&child, opener, &files, &attributes, arguments, environ) == 0;
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&files);
    return started ? child : 0;
}

}

Task<bool> openDocument(std::string path)
{
    const pid_t child = startOpener(std::filesystem::absolute(path).string());
    if (!child)
        co_return false;

    // The watch outlasts this task, so that the opener's end is collected whenever it comes.
    const events::Answer<bool> opened;
    auto* watch = new QTimer(QCoreApplication::instance());
    QElapsedTimer waited;
    waited.start();
    QObject::connect(watch, &QTimer::timeout, watch, [=] {
        int status = 0;
        if (waitpid(child, &status, WNOHANG) != 0) {
            watch->stop();
            watch->deleteLater();
            opened.give(status == 0);
        } else if (waited.hasExpired(patience)) {
            watch->setInterval(patience);
            opened.give(true);
        }
    });
    watch->start(50);
    co_return co_await opened;
}

}
