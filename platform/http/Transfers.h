#pragma once
// libcurl's transfers on Qt's event loop: curl says which sockets and which time it waits for.

#include <string>
#include <unordered_map>

#include <QSocketNotifier>
#include <QTimer>
#include <curl/curl.h>

#include "platform/events/Task.h"

namespace http {

class Transfers
{
public:
    Transfers();
    ~Transfers();
    Transfers(const Transfers&) = delete;

    /// Starts what was set on the handle. `done` gets curl's result, unless the handle is removed before.
    void add(CURL* handle, events::Answer<CURLcode> done);
    void remove(CURL* handle);

    CURLSH* cookies() const { return m_cookies; }

private:
    static int watchSocket(CURL*, curl_socket_t socket, int what, void* self, void*);
    static int setTimer(CURLM*, long milliseconds, void* self);
    void watch(curl_socket_t socket, QSocketNotifier::Type type, bool on);
    void proceed(curl_socket_t socket, int events);

    CURLM* m_multi;
    CURLSH* m_cookies;
    QTimer m_timer;
    QObject m_notifiers;
    std::unordered_map<curl_socket_t, QSocketNotifier*> m_readers;
    std::unordered_map<curl_socket_t, QSocketNotifier*> m_writers;
    std::unordered_map<CURL*, events::Answer<CURLcode>> m_running;
};

}
