#include "server/pages/Control.h"

#include "platform/text/Error.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "server/SampleServer.h"

namespace server {

namespace {

std::string escaped(std::string_view text)
{
    return text::replace(text::replace(text::replace(text, "&", "&amp;"), "<", "&lt;"), "\"", "&quot;");
}

Fault fault(const Call& call)
{
    const std::string kind = call.value("kind");
    if (kind == "status")
        return Fault::status(call.number("number"));
    if (kind == "stall")
        return Fault::stall(std::chrono::milliseconds(call.number("number")));
    if (kind == "cut")
        return Fault::cut();
    if (kind == "error-page")
        return Fault::errorPage();
    if (kind == "empty")
        return Fault::empty();
    throw Error(errors::invalidArgument, "No such fault: " + kind);
}

std::string overview(const SampleServer& server)
{
    const auto link = [](std::string_view to, std::string_view text) {
        return "<a href=\"/control/" + std::string(to) + "\">" + std::string(text) + "</a> &nbsp; ";
    };
    std::string page = "<!doctype html><meta charset=utf-8><title>Sample server</title>"
                       "<style>body{font:15px sans-serif;margin:2em;max-width:70em}td{padding:0 1em 0 0;"
                       "font:13px monospace;white-space:nowrap}</style><h1>Sample server</h1><p>Its clock says <b>" +
                       text::format(server.now(), "dddd dd-MMM-YYYY hh:nn:ss") + "</b>.</p><p>Clock: ";
    for (const char* time : {"09:05", "09:14", "10:30", "15:29", "15:45"})
        page += link("time?at=" + std::string(time), time);
    page += link("next-day", "next trading day") + "</p><p>Speed: ";
    for (const char* times : {"0", "1", "10", "60"})
        page += link("speed?times=" + std::string(times), std::string("×") + times);
    page += "</p><p>The live feed: " + link("fail?page=/190/feed1.php&kind=status&number=500", "fails") +
            link("fail?page=/190/feed1.php&kind=stall&number=30000", "stalls") +
            link("fail?page=/190/feed1.php&kind=error-page", "sends an error page") +
            " Every page: " + link("fail?page=*&kind=status&number=503", "fails") + link("heal", "all is well again") +
            "</p><p>" + link("new-version", "Publish a corrected edition of the data files") +
            "</p><h2>Last requests</h2><table>";
    const std::vector<Request> requests = server.requests();
    for (std::size_t i = requests.size(); i-- > 0 && i + 40 >= requests.size();)
        page += "<tr><td>" + text::fromNumber(requests[i].status) + "<td>" + escaped(requests[i].method) + "<td>" +
                escaped(requests[i].path) + "<td>" + escaped(requests[i].query.substr(0, 100));
    return page + "</table>";
}

/// What the page does; an error says what is wrong with it.
void act(SampleServer& server, std::string_view action, const Call& call)
{
    if (action == "time")
        server.setTime(call.value("at"));
    else if (action == "speed")
        server.speed(text::strictNumber(call.value("times")));
    else if (action == "next-day")
        server.nextDay();
    else if (action == "new-version")
        server.newFilesVersion();
    else if (action == "fail")
        server.fail(call.value("page"), fault(call), call.number("times"));
    else if (action == "heal")
        server.heal();
    else if (action == "message")
        server.sendMessage(call.number("to"), call.value("text"));
    else if (!action.empty())
        throw Error(errors::invalidArgument, "No such page");
}

}

Reply control(SampleServer& server, Site& site, std::string_view path, std::string_view query)
{
    const std::string_view action = path.substr(std::string_view("/control/").size());
    if (action == "package-key")
        return {site.signer.publicKey()};
    try {
        act(server, action, Call{site, path, action, query, {}});
    } catch (const Error& error) {
        return {error.description() + "\r\n", 400};
    }
    return {overview(server), 200, "text/html; charset=utf-8"};
}

}
