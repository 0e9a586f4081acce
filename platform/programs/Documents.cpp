#include "platform/programs/Documents.h"

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QTimer>
#include <filesystem>
#include <sys/wait.h>

#include "platform/events/Spawn.h"
#include "platform/http/Address.h"
#include "platform/text/Error.h"

namespace programs {

namespace {

/// How long an opener may take to fail. Some end at once and say how it went; others stay as long as the program that
/// they started, and count as successful after this time.
constexpr int patience = 10'000; // milliseconds

Task<bool> open(std::string place)
{
    const pid_t child = events::spawn({"xdg-open", std::move(place)});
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

Task<bool> openDocument(std::string path)
{
    return open(std::filesystem::absolute(path).string());
}

Task<bool> openInBrowser(std::string address)
{
    if (!http::isWebAddress(address))
        throw Error(errors::invalidArgument, "Not a web address");
    return open(http::encodeAddress(address));
}

}
