// What users report and write to each other, and the links that they share.

#include <charconv>

#include "platform/text/Dates.h"
#include "server/pages/Pages.h"
#include "server/pages/Statement.h"

namespace server {

namespace {

std::int64_t id(const Call& call, std::string_view key)
{
    const std::string_view digits = call.raw(key);
    std::int64_t id = 0;
    std::from_chars(digits.data(), digits.data() + digits.size(), id);
    return id;
}

using Kind = Links::Change::Kind;

constexpr std::pair<std::string_view, Kind> linkStatements[] = {
    {"insert into links (link, text) values(?, ?)", Kind::insert},
    {"update links set text = ?, link = ? where id = #", Kind::update},
    {"delete from links where id = #", Kind::remove},
    {"truncate table links", Kind::clear},
};

std::optional<Links::Change> takeChange(std::string_view& statements)
{
    for (const auto [form, kind] : linkStatements) {
        if (std::optional<Values> values = takeStatement(statements, form)) {
            values->texts.resize(2);
            const bool linkFirst = kind == Kind::insert;
            return Links::Change{kind, values->number, values->texts[linkFirst ? 0 : 1],
                                 values->texts[linkFirst ? 1 : 0]};
        }
    }
    return {};
}

}

Reply logPage(const Call& call)
{
    call.site.log(std::string(call.data()));
    return {"OK"};
}

Reply newMessagesPage(const Call& call)
{
    return call.user.is(id(call, "uid")) ? Reply{call.site.messages.news(call.user)} : forbidden();
}

Reply messagesPage(const Call& call)
{
    if (!call.user.is(id(call, "uid")))
        return forbidden();
    return {call.site.messages.read(call.user, id(call, "id"), id(call, "hisuid"))};
}

Reply sendMessagePage(const Call& call)
{
    const std::int64_t to = id(call, "uid2");
    if (!call.user.is(id(call, "uid")) || to < allUsers || (to != author && !call.user.administrator))
        return {"Only an administrator may do that"};
    const std::string data = decoded(call.data());
    std::string_view rest = data;
    const std::optional<Values> message = takeStatement(rest, "?");
    if (!message || !rest.empty())
        return {"Not a message"};
    call.site.messages.post(call.user.mailbox(), to, message->texts[0], text::seconds(call.site.clock.now()));
    return {"OK"};
}

Reply linksPage(const Call& call)
{
    return {call.site.links.lines()};
}

std::optional<Reply> executeOnLinksOrMessages(const Call& call)
{
    const std::string data = decoded(call.data());
    std::string_view rest = data;
    if (const std::optional<Values> message = takeStatement(rest, "delete from messages where id = #")) {
        if (!rest.empty())
            return {};
        return Reply{call.site.messages.remove(call.user, message->number) ? "OK" : "That message is not yours"};
    }

    std::vector<Links::Change> changes;
    while (std::optional<Links::Change> change = takeChange(rest))
        changes.push_back(std::move(*change));
    if (changes.empty() || !rest.empty())
        return {};
    if (!call.user.administrator)
        return Reply{"Only an administrator may do that"};
    return Reply{call.site.links.apply(changes) ? "OK" : "That link is no longer there"};
}

}
