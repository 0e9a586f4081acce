#include "platform/http/Transfers.h"

#include <utility>
#include <vector>

#include "platform/text/Error.h"

namespace http {

Transfers::Transfers()
{
    static const CURLcode ready = curl_global_init(CURL_GLOBAL_DEFAULT);
    if (ready != CURLE_OK)
        throw Error(errors::network, curl_easy_strerror(ready));

    m_cookies = curl_share_init();
    curl_share_setopt(m_cookies, CURLSHOPT_SHARE, CURL_LOCK_DATA_COOKIE);
    m_multi = curl_multi_init();
    curl_multi_setopt(m_multi, CURLMOPT_SOCKETFUNCTION, &Transfers::watchSocket);
    curl_multi_setopt(m_multi, CURLMOPT_SOCKETDATA, this);
    curl_multi_setopt(m_multi, CURLMOPT_TIMERFUNCTION, &Transfers::setTimer);
    curl_multi_setopt(m_multi, CURLMOPT_TIMERDATA, this);
    m_timer.setSingleShot(true);
    QObject::connect(&m_timer, &QTimer::timeout, [this] { proceed(CURL_SOCKET_TIMEOUT, 0); });
}

Transfers::~Transfers()
{
    curl_multi_cleanup(m_multi);
    curl_share_cleanup(m_cookies);
}

void Transfers::add(CURL* handle, events::Answer<CURLcode> done)
{
    m_running.emplace(handle, std::move(done));
    curl_multi_add_handle(m_multi, handle);
}

void Transfers::remove(CURL* handle)
{
    m_running.erase(handle);
    curl_multi_remove_handle(m_multi, handle);
}

int Transfers::watchSocket(CURL*, curl_socket_t socket, int what, void* self, void*)
{
    auto* transfers = static_cast<Transfers*>(self);
    transfers->watch(socket, QSocketNotifier::Read, what == CURL_POLL_IN || what == CURL_POLL_INOUT);
    transfers->watch(socket, QSocketNotifier::Write, what == CURL_POLL_OUT || what == CURL_POLL_INOUT);
    return 0;
}

void Transfers::watch(curl_socket_t socket, QSocketNotifier::Type type, bool on)
{
    auto& notifiers = type == QSocketNotifier::Read ? m_readers : m_writers;
    auto found = notifiers.find(socket);
    if (on == (found != notifiers.end()))
        return;
    if (!on) {
        found->second->setEnabled(false);
        found->second->deleteLater(); // We may be inside its own signal.
        notifiers.erase(found);
        return;
    }
    auto* notifier = new QSocketNotifier(socket, type, &m_notifiers);
    int events = type == QSocketNotifier::Read ? CURL_CSELECT_IN : CURL_CSELECT_OUT;
    QObject::connect(notifier, &QSocketNotifier::activated, [this, socket, events] { proceed(socket, events); });
    notifiers.emplace(socket, notifier);
}

int Transfers::setTimer(CURLM*, long milliseconds, void* self)
{
    auto& timer = static_cast<Transfers*>(self)->m_timer;
    if (milliseconds < 0)
        timer.stop();
    else
        timer.start(static_cast<int>(milliseconds));
    return 0;
}

void Transfers::proceed(curl_socket_t socket, int events)
{
    int running = 0;
    curl_multi_socket_action(m_multi, socket, events, &running);

    std::vector<std::pair<events::Answer<CURLcode>, CURLcode>> ended;
    int left = 0;
    while (CURLMsg* message = curl_multi_info_read(m_multi, &left))
        if (auto found = m_running.find(message->easy_handle); found != m_running.end())
            ended.emplace_back(found->second, message->data.result);
    for (auto& [done, result] : ended)
        done.give(result); // The task that goes on may end this very object.
}

}
