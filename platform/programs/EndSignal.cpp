#include "platform/programs/EndSignal.h"

#include <csignal>

#include <sys/eventfd.h>
#include <unistd.h>

namespace programs {

namespace {

volatile std::sig_atomic_t event = -1;

/// The session's end, Ctrl+C in the terminal, and the terminal's end.
constexpr int signals[] = {SIGTERM, SIGINT, SIGHUP};

/// A signal that the program was started to ignore stays ignored, as `nohup` wants it.
void handle(void (*handler)(int))
{
    for (const int signal : signals) {
        struct sigaction now {
        };
        sigaction(signal, nullptr, &now);
        if (now.sa_handler != SIG_IGN)
            std::signal(signal, handler);
    }
}

/// Only writes: a signal handler may do hardly anything else.
void endAsked(int)
{
    eventfd_write(event, 1);
}

}

EndSignal::EndSignal(std::function<void()> callback)
    : m_event(eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC), [this, callback = std::move(callback)] {
          eventfd_t times = 0;
          eventfd_read(m_event.descriptor(), &times);
          callback();
      })
{
    event = m_event.descriptor();
    handle(endAsked);
}

EndSignal::~EndSignal()
{
    handle(SIG_DFL);
}

}
