#pragma once
// One messenger window's talk with the server: fetching, polling with its back-off, sending with its limit. No widgets.

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "platform/events/Task.h"

class Suite;

namespace extension {

inline constexpr std::int64_t allUsers = 0;
inline constexpr std::int64_t author = 1; // whom ordinary users write to, and administrators write as

struct Person {
    std::int64_t id = 0;
    std::string name; // as the list shows it: "You", "All Users"
};

struct Message {
    std::int64_t id = 0;
    Person from, to;
    std::string text;
    std::optional<Moment> time;
    bool isNew = false; // to this reader

    /// For an administrator: the other side.
    const Person& user() const { return from.id == author ? to : from; }
};

class Conversation
{
public:
    /// `partner` counts for administrators only; 0 is everybody.
    Conversation(Suite& suite, std::int64_t partner);

    const std::int64_t MyUid;
    const std::int64_t HisUid;

    std::function<void(std::string_view text)> onStatus;
    /// Each message comes once, in the server's order.
    std::function<void(const std::vector<Message>& messages)> onMessages;
    /// New ones have come since the first load.
    std::function<void()> onNews;

    /// Fetches the messages after the last one that came. An error when the server doesn't answer, or answers something
    /// else.
    Task<void> LoadMessages();
    /// The same, but a failure is not told: the next poll makes up for it.
    void loadSoon();
    void startPolling();
    events::milliseconds pollInterval() const { return Timer1.interval(); }

    /// Waits until an ordinary user may send again, and counts the message.
    Task<void> takeTurn();
    /// `text` has to come from `cleanMessage`. An error unless the server took it.
    Task<void> SendMessage(std::string text, std::int64_t to);
    /// An error unless the server deleted it.
    Task<void> remove(std::int64_t id);

private:
    Task<void> poll();
    Task<void> loadQuietly();
    std::optional<Message> read(std::string_view line) const;

    Suite& m_suite;
    std::int64_t m_lastId = 0;
    bool m_loadedOnce = false;
    bool m_isBehind = false; // the last load failed: the server may count as read what never came
    int SentCount = 0;
    events::milliseconds FirstSentTime{};
    int EmptyChecks = 0;
    events::Timer Timer1;
    events::Tasks m_polling;
    events::Tasks m_tasks;
};

}
