#include "platform/programs/EndSignal.h"

#include <csignal>

#include <sys/eventfd.h>
#include <unistd.h>

namespace programs {

namespace {

volatile std::sig_atomic_t event = -1;

/// A signal handler may do next to nothing, but write.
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
    std::signal(SIGTERM, endAsked);
}

EndSignal::~EndSignal()
{
    std::signal(SIGTERM, SIG_DFL);
}

}
