#include "extension/messenger/Conversation.h"

#include <algorithm>

#include "extension/common/Server.h"
#include "extension/messenger/MessageText.h"
#include "platform/files/Files.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "shared/settings/Suite.h"

using namespace std::chrono_literals;

namespace extension {

namespace {

constexpr int messagesPerMinute = 10;

std::int64_t idIn(std::string_view text)
{
    return text::whole(std::clamp(text::leadingNumber(text), 0.0, 1e15));
}

}

Conversation::Conversation(Suite& suite, std::int64_t partner)
    : MyUid(suite.config.AdminUser ? author : idIn(suite.config.UID)),
      HisUid(suite.config.AdminUser ? std::max(partner, allUsers) : author), m_suite(suite),
      Timer1(suite.clock, [this] { m_polling.startIfIdle(poll()); })
{
}

// --- Reading

std::optional<Message> Conversation::read(std::string_view line) const
{
    const std::vector<std::string_view> fields = text::split(line, fieldSeparator);
    if (fields.size() < 8 || idIn(fields[0]) == 0)
        return {};
    const auto person = [this](std::string_view idText, std::string_view name) {
        const std::int64_t id = idIn(idText);
        return Person{id, id == MyUid                ? "You"
                          : id == allUsers           ? "All Users"
                          : text::trim(name).empty() ? std::to_string(id)
                                                     : std::string(name)};
    };
    Message message{idIn(fields[0]), person(fields[1], fields[2]), person(fields[3], fields[4]),
                    decodeMessage(fields[5], m_suite.config)};
    if (const std::int64_t time = idIn(fields[6]); time > 0 && time < 100'000'000'000)
        message.time = Configuration::GetDate(time);
    message.isNew = fields[7] == "1" && message.from.id != MyUid;
    return message;
}

Task<void> Conversation::LoadMessages()
{
    const std::string query =
        "uid=" + std::to_string(MyUid) + "&id=" + std::to_string(m_lastId) + "&hisuid=" + std::to_string(HisUid);
    const std::string reply = co_await fetchPage(m_suite, "gm.php", query, 20);

    std::vector<Message> messages;
    bool hasLines = false;
    for (const std::string_view line : files::linesIn(reply, files::EmptyLines::skip)) {
        hasLines |= line.size() >= 3;
        if (std::optional<Message> message = read(line))
            messages.push_back(std::move(*message));
    }
    if (hasLines && messages.empty())
        throw unreadableReply();
    keepCopy(m_suite, "messages.txt", reply);

    // Another load may have brought some of these messages meanwhile.
    std::erase_if(messages, [this](const Message& message) { return message.id <= m_lastId; });
    for (const Message& message : messages)
        m_lastId = std::max(m_lastId, message.id);
    const bool isFirst = !std::exchange(m_loadedOnce, true);
    const auto news = std::ranges::count(messages, true, &Message::isNew);
    if (!messages.empty())
        onMessages(messages);
    if (news > 0)
        onStatus(std::to_string(news) + " New Messages...");
    else if (!isFirst || messages.empty())
        onStatus("No New Messages...");
    if (news > 0 && !isFirst)
        onNews();
}

Task<void> Conversation::loadQuietly()
{
    try {
        co_await LoadMessages();
        m_isBehind = false;
    } catch (const Error&) {
        m_isBehind = true;
    }
}

void Conversation::loadSoon()
{
    m_tasks.start(loadQuietly());
}

void Conversation::startPolling()
{
    Timer1.start(30s);
}

Task<void> Conversation::poll()
{
    const Configuration& config = m_suite.config;
    if (!m_suite.common.IsConnected())
        co_return onStatus("Internet not connected...");
    if (EmptyChecks > 30 && EmptyChecks % 3 != 0) {
        ++EmptyChecks;
        co_return;
    }
    m_suite.common.WriteIniValue("cm", "0", "Settings"); // The main program leaves the looking to us.
    onStatus("Checking Messages...");
    std::string reply;
    try {
        reply = co_await m_suite.request.GetText(config.aspUrl() + "cm.php", "uid=" + config.UID, 10);
    } catch (const Error&) {
        // Without an answer, the list itself is asked for.
    }
    if (reply != "0,0" || m_isBehind) {
        onStatus("Loading New Messages...");
        co_await loadQuietly();
        if (m_isBehind)
            onStatus("Error Loading Messages...");
        Timer1.setInterval(15s);
        EmptyChecks = 0;
        co_return;
    }
    onStatus("No New Messages...");
    if (++EmptyChecks > 5 && !config.AdminUser)
        Timer1.setInterval(EmptyChecks > 10 ? 60s : 30s);
}

// --- Writing

Task<void> Conversation::takeTurn()
{
    if (m_suite.config.AdminUser)
        co_return;
    if (SentCount >= messagesPerMinute) {
        if (const events::milliseconds left = FirstSentTime + 1min - m_suite.clock.elapsed(); left > 0s) {
            onStatus("It allows only 10 messages per minute. Please wait...");
            co_await events::pause(m_suite.clock, left);
        }
        SentCount = 0;
    }
    if (++SentCount == 1)
        FirstSentTime = m_suite.clock.elapsed();
}

Task<void> Conversation::SendMessage(std::string text, std::int64_t to)
{
    const std::string data = Common::URLEncode(quoted(encodeMessage(text, m_suite.config)));
    needOK(co_await m_suite.request.PostMessage(text::wholeInt(double(MyUid)), text::wholeInt(double(to)), data));
    co_await loadQuietly(); // A failure here is no error: the message is sent, even if it doesn't show yet.
}

Task<void> Conversation::remove(std::int64_t id)
{
    return execute(m_suite, "delete from messages where id = " + std::to_string(id));
}

}
