// The local server as a program: `brackmoor-server --help` says how to start it.

#include <csignal>
#include <ctime>
#include <functional>
#include <httplib.h>
#include <iostream>
#include <map>
#include <string>

#include "platform/text/Error.h"
#include "platform/text/Numbers.h"
#include "server/Installation.h"
#include "server/SampleServer.h"
#include "server/market/Calendar.h"
#include "server/market/Market.h"

namespace {

constexpr const char* usage =
    "brackmoor-server: the maker's server, the public price sources and a sample market on this computer.\n"
    "\n"
    "  --port N                    listen there; 0, or nothing, takes a free port. The port is printed\n"
    "  --at HH:MM                  where in the trading day its clock starts (10:30)\n"
    "  --day YYYY-MM-DD            the trading day (the latest one)\n"
    "  --speed N                   the clock runs N times as fast\n"
    "  --new-day HH:MM             from then on the next trading day's files are announced (20:00)\n"
    "  --administrator             the user is an administrator\n"
    "  --make-installation FOLDER  lay out a folder for the suite that uses this server\n"
    "  --url ADDRESS               only lay out that folder, for the server that runs at the address\n";

struct Wishes {
    server::Options options;
    std::string installation;
    std::string url; // of another server: then none starts here
};

int port(const std::string& text)
{
    const double number = text::strictNumber(text);
    if (number < 0 || number > 65535)
        throw Error(errors::invalidArgument, "Not a port: " + text);
    return text::wholeInt(number);
}

std::int64_t day(const std::string& text)
{
    const std::optional<Moment> when = text::date(text, "YYYY-MM-DD");
    if (!when || text::year(*when) < 2020 || text::year(*when) > 2050)
        throw Error(errors::invalidArgument, "Not a day that the sample market knows: " + text);
    return text::days(*when);
}

/// The public key of the packages there; empty unless a server like this one answers at the address, on this machine.
std::string packageKeyAt(const std::string& url)
{
    constexpr std::string_view local = "http://127.0.0.1:";
    if (!url.starts_with(local))
        return {};
    httplib::Client client("127.0.0.1", text::wholeInt(text::leadingNumber(url.substr(local.size()))));
    const httplib::Result reply = client.Get("/control/package-key");
    return reply && reply->status == 200 ? reply->body : std::string();
}

Wishes read(int count, char** arguments)
{
    Wishes wishes;
    server::Options& options = wishes.options;
    options.speed = 1;
    const std::time_t now = std::time(nullptr);
    const std::tm today = *std::localtime(&now);
    options.day =
        server::tradingDayUpTo(text::days(text::moment(today.tm_year + 1900, today.tm_mon + 1, today.tm_mday)));

    const std::map<std::string, std::function<void(const std::string&)>> readers = {
        {"--port", [&](const std::string& text) { options.port = port(text); }},
        {"--at", [&](const std::string& text) { options.at = text; }},
        {"--day", [&](const std::string& text) { options.day = day(text); }},
        {"--speed", [&](const std::string& text) { options.speed = text::strictNumber(text); }},
        {"--new-day", [&](const std::string& text) { options.newDay = text; }},
        {"--make-installation", [&](const std::string& text) { wishes.installation = text; }},
        {"--url", [&](const std::string& text) { wishes.url = text.ends_with('/') ? text : text + "/"; }},
    };
    for (int i = 1; i < count; ++i) {
        const std::string option = arguments[i];
        if (option == "--administrator") {
            options.administrator = true;
            continue;
        }
        const auto reader = readers.find(option);
        if (reader == readers.end())
            throw Error(errors::invalidArgument, "Unknown option: " + option + "\n\n" + usage);
        if (++i == count)
            throw Error(errors::invalidArgument, option + " needs a value");
        reader->second(arguments[i]);
    }
    if (!wishes.url.empty() && wishes.installation.empty())
        throw Error(errors::invalidArgument, "--url goes with --make-installation");
    return wishes;
}

}

int main(int count, char** arguments)
{
    if (count == 2 && std::string_view(arguments[1]) == "--help") {
        std::cout << usage;
        return 0;
    }
    // Blocked before any thread starts, so that only the wait below takes them.
    sigset_t ends;
    sigemptyset(&ends);
    for (const int signal : {SIGINT, SIGTERM, SIGHUP})
        sigaddset(&ends, signal);
    pthread_sigmask(SIG_BLOCK, &ends, nullptr);

    try {
        const Wishes wishes = read(count, arguments);
        const std::int64_t day = wishes.options.day;
        if (!wishes.url.empty()) {
            server::makeInstallation(wishes.installation, wishes.url, server::Market(day), day);
            server::trustPackages(wishes.installation + "/fox/Brackmoor.ini", packageKeyAt(wishes.url));
            return 0;
        }
        server::SampleServer server(wishes.options);
        if (!wishes.installation.empty()) {
            server::makeInstallation(wishes.installation, server.url(), server.market(), day);
            server.writeSettings(wishes.installation + "/fox/Brackmoor.ini");
        }
        std::cout << server.port() << std::endl;
        int signal = 0;
        sigwait(&ends, &signal);
    } catch (const Error& error) {
        std::cerr << error.description() << "\n";
        return 1;
    }
    return 0;
}
