#include "server/pages/Community.h"

#include <algorithm>

#include "platform/text/Dates.h"
#include "platform/text/Text.h"

namespace server {

namespace {

constexpr std::int64_t welcomeId = 1;

/// Whatever a client sent, it stays one field of one line.
std::string asField(std::string_view sent)
{
    std::string field;
    for (const char c : text::decode(sent))
        if (c != '~' || !field.ends_with("~~"))
            field += c == '\r' || c == '\n' ? ' ' : c;
    return field.ends_with('~') ? field + " " : field;
}

std::string nameOf(std::int64_t user)
{
    return user == allUsers ? "" : user == author ? "Brackmoor" : "User " + std::to_string(user);
}

std::string line(const std::vector<std::string>& fields)
{
    return text::join(fields, "~~~") + "\r\n";
}

}

// --- Messages

Messages::Messages()
{
    post(author, allUsers, "Welcome to Brackmoor. Write to us here with any question about the program.",
         text::seconds(text::moment(2020, 1, 1, 9, 15)));
}

bool Messages::Message::isNewTo(std::int64_t reader) const
{
    return id != welcomeId && from != reader && (to == reader || to == allUsers) && !readBy.contains(reader);
}

void Messages::post(std::int64_t from, std::int64_t to, std::string_view text, std::int64_t seconds)
{
    const std::lock_guard lock(m_mutex);
    m_messages.push_back({++m_lastId, from, to, asField(text), seconds});
}

std::string Messages::read(const User& reader, std::int64_t after, std::int64_t partner)
{
    const std::int64_t me = reader.mailbox();
    const auto isShown = [&](const Message& message) {
        if (!reader.administrator)
            return message.from == me || message.to == me || message.to == allUsers;
        return partner == allUsers || message.from == partner || message.to == partner;
    };
    const std::lock_guard lock(m_mutex);
    std::string lines;
    for (Message& message : m_messages) {
        if (message.id <= after || !isShown(message))
            continue;
        lines += line({std::to_string(message.id), std::to_string(message.from), nameOf(message.from),
                       std::to_string(message.to), nameOf(message.to), message.text, std::to_string(message.seconds),
                       message.isNewTo(me) ? "1" : "0"});
        message.readBy.insert(me);
    }
    return lines;
}

std::string Messages::news(const User& reader) const
{
    const std::lock_guard lock(m_mutex);
    int count = 0, toAll = 0;
    for (const Message& message : m_messages) {
        if (message.isNewTo(reader.mailbox())) {
            ++count;
            toAll += message.to == allUsers;
        }
    }
    return std::to_string(count) + "," + std::to_string(toAll);
}

bool Messages::remove(const User& user, std::int64_t id)
{
    const std::lock_guard lock(m_mutex);
    const auto message = std::ranges::find(m_messages, id, &Message::id);
    if (message == m_messages.end())
        return true; // The other side has deleted it already.
    if (!user.administrator && message->from != user.id && message->to != user.id)
        return false;
    m_messages.erase(message);
    return true;
}

// --- Links

Links::Links()
{
    using enum Change::Kind;
    apply({
        {insert, 0, "https://www.nseindia.com/", "NSE: the National Stock Exchange"},
        {insert, 0, "https://www.bseindia.com/", "BSE: the Bombay Stock Exchange"},
        {insert, 0, "https://investor.sebi.gov.in/", "SEBI: what an investor should know"},
        {insert, 0, "https://en.wikipedia.org/wiki/Pivot_point_(technical_analysis)", "Pivots, supports, resistances"},
        {insert, 0, "https://en.wikipedia.org/wiki/MACD", "MACD: where the call comes from"},
        {insert, 0, "https://en.wikipedia.org/wiki/Relative_strength_index", "RSI: relative strength"},
    });
}

bool Links::apply(const std::vector<Change>& changes)
{
    const std::lock_guard lock(m_mutex);
    std::vector<Link> links = m_links;
    for (const Change& change : changes) {
        const auto link = std::ranges::find(links, change.id, &Link::id);
        switch (change.kind) {
        case Change::Kind::insert:
            links.push_back({++m_lastId, asField(change.link), asField(change.text)});
            break;
        case Change::Kind::update:
            if (link == links.end())
                return false;
            *link = {change.id, asField(change.link), asField(change.text)};
            break;
        case Change::Kind::remove:
            if (link != links.end())
                links.erase(link);
            break;
        case Change::Kind::clear:
            links.clear();
            break;
        }
    }
    m_links = std::move(links);
    return true;
}

std::string Links::lines() const
{
    const std::lock_guard lock(m_mutex);
    std::string lines;
    for (const Link& link : m_links)
        lines += line({std::to_string(link.id), link.link, link.text});
    return lines;
}

}
