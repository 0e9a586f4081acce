#pragma once
// Connecting the events of ordinary Qt controls. An error that leaves a handler reaches the fault handler, never Qt's
// event loop, which could not go on after it.

#include <QObject>
#include <type_traits>
#include <utility>

#include "platform/events/Faults.h"

namespace desktop {

namespace detail {
/// A handler need not take the signal's arguments.
template <class Handler, class... Arguments>
void call(Handler& handler, Arguments&... arguments)
{
    if constexpr (std::is_invocable_v<Handler&, Arguments&...>)
        handler(arguments...);
    else
        handler();
}
}

/// on(cmdOK, &QPushButton::clicked, [this] { accept(); });
template <class Sender, class Signal, class Handler>
QMetaObject::Connection on(Sender* sender, Signal signal, Handler handler)
{
    return QObject::connect(sender, signal, sender, [handler = std::move(handler)](auto... arguments) mutable {
        events::guarded([&] { detail::call(handler, arguments...); });
    });
}

}
