#include "shared/settings/Request.h"

#include <algorithm>

#include "platform/files/Files.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "shared/settings/RequestRules.h"
#include "shared/settings/Suite.h"

using requests::addServerHeader;
using requests::withLogin;

namespace {

constexpr int tries = 2;
constexpr int patience = 60;  // seconds, where the caller names no limit
constexpr int tooLarge = 413; // the status of a reply that was ended for its size: that server did answer

std::string numbered(const std::string& address, const std::string& query, const std::string& number)
{
    if (!query.empty())
        return address + "?" + query + "&rnd=" + number;
    return address + (text::contains(address, "?") ? "&rnd=" : "?rnd=") + number;
}

Task<void> withoutResult(Task<std::string> call)
{
    co_await call;
}

/// Throws when the server's certificate isn't trusted, since it wouldn't be at the next try either. The log names it
/// too: the caller may tell the user only that the page didn't come.
void checkTrust(Suite& suite, const http::NoReply& error)
{
    if (error.why() != http::NoReply::Why::untrusted)
        return;
    suite.common.WriteLog(error.description());
    throw Untrusted(error.description(), 0);
}

[[noreturn]] void failed(std::string_view member, const Error& error)
{
    throw Error(errors::server, std::string(member) + ": " + error.description());
}

}

Request::Request(Suite& suite) : m_suite(suite), m_client(std::make_unique<http::Client>(suite.clock)) {}
Request::~Request() = default;

// --- Pages

Task<std::string> Request::GetText(std::string address, std::string query, int seconds, std::string header)
{
    http::Request request(address);
    request.limit = std::chrono::seconds(seconds);
    addServerHeader(request, m_suite.config, header);
    std::string since = std::exchange(If_Modified_Since, {});
    if (!since.empty())
        request.headers.emplace_back("If-Modified-Since", since);

    int status = 0;
    for (int attempt = 1; attempt <= tries; ++attempt) {
        request.address = numbered(address, query, m_suite.config.GetRandom());
        http::Reply reply;
        try {
            reply = co_await m_client->send(request);
        } catch (const http::NoReply& error) {
            if (error.why() == http::NoReply::Why::tooLarge)
                throw NoPage(error.description(), tooLarge);
            checkTrust(m_suite, error);
            continue;
        } catch (const Error&) {
            continue;
        }
        status = reply.status;
        if (reply.status == 304 && !since.empty())
            co_return "";
        if (reply.status == 200) {
            Last_Modified = reply.header("Last-Modified");
            co_return Common::TrimLeadingLF(reply.text());
        }
    }
    throw NoPage("Network Error", status);
}

/// The status is 0 when no reply came.
Task<http::Reply> Request::download(std::string address, std::string query, int seconds, std::string header,
                                    bool logged)
{
    std::string page = address + "?" + query;
    http::Request request = withLogin(m_suite.config, page + "&rnd=" + m_suite.config.GetRandom(), seconds);
    request.mostBytes = http::largestFile;
    addServerHeader(request, m_suite.config, header);
    http::Reply reply;
    try {
        reply = co_await m_client->send(request);
    } catch (const http::NoReply& error) {
        checkTrust(m_suite, error);
        reply.status = error.why() == http::NoReply::Why::tooLarge ? tooLarge : 0;
        co_return reply;
    } catch (const Error&) {
        co_return reply;
    }
    if (reply.status != 200 && logged)
        requests::logRefusal(m_suite, page, reply);
    co_return reply;
}

Task<std::string> Request::GetFile(std::string address, std::string query, int seconds, std::string header,
                                   bool useBackAddress)
{
    const Configuration& config = m_suite.config;
    int status = 0;
    std::string fault = "Service Error";
    try {
        for (int attempt = 1; attempt <= tries; ++attempt) {
            http::Reply reply = co_await download(address, query, seconds, header, attempt == tries);
            if (reply.status == 200)
                co_return std::move(reply.bytes);
            status = reply.status;
            co_await m_suite.common.WaitSeconds(1);
        }
    } catch (const Untrusted& error) {
        fault = error.description();
    }
    if (useBackAddress && config.useBackUrl != 0 && !config.backUrl.empty()) {
        std::string original = requests::backQuery(address, query);
        http::Reply reply = co_await download(config.backUrl, original, seconds, header, false);
        if (reply.status == 200)
            co_return std::move(reply.bytes);
    }
    throw NoPage(fault, status);
}

Task<void> Request::GetTextInFile(std::string address, std::string query, std::string path, int seconds,
                                  std::string header, bool useBackAddress)
{
    files::replace(path, co_await GetFile(address, query, seconds, header, useBackAddress));
}

Task<void> Request::PostText(std::string address, std::string query)
{
    const Configuration& config = m_suite.config;
    http::Request request =
        withLogin(config, address + "?" + query + "&rnd=" + text::fromNumber(config.GetTime()), patience);
    addServerHeader(request, config, {});
    co_await replyTo(std::move(request));
}

http::Request Request::form(std::string address, std::string body, int seconds) const
{
    http::Request request = withLogin(m_suite.config, std::move(address), seconds);
    request.method = "POST";
    request.headers.emplace_back("Content-Type", "application/x-www-form-urlencoded");
    request.body = std::move(body);
    return request;
}

Task<void> Request::PostText2(std::string address, std::string query, std::string body)
{
    co_await PostForText(std::move(address), std::move(query), std::move(body));
}

Task<std::string> Request::PostForText(std::string address, std::string query, std::string body)
{
    co_return co_await replyTo(form(address + "?" + query, std::move(body), patience));
}

Task<std::string> Request::replyTo(http::Request request, std::string_view member)
{
    try {
        const http::Reply reply = co_await m_client->send(std::move(request));
        // The server didn't carry out a request that it refused, or redirected to where it may not go, whatever text
        // came with that.
        if (reply.status >= 300)
            throw Error(errors::server, "The server answered " + std::to_string(reply.status));
        co_return reply.text();
    } catch (const Error& error) {
        failed(member, error);
    }
}

// --- Statements for the server's tables

http::Request Request::statement(const std::string& page, const std::string& data, int seconds) const
{
    http::Request request = form(m_suite.config.aspUrl() + page, "data=" + data, seconds);
    request.mostBytes = http::largestFile; // A table may hold all rows of a data file.
    addServerHeader(request, m_suite.config, m_suite.config.setting(defaults::PageHeader));
    return request;
}

Task<std::string> Request::ExecuteSQL(std::string sql, int database, int multi)
{
    if (sql.empty())
        sql = SQL;
    SQL.clear();
    std::string page = "execute.php?db=" + std::to_string(database) + "&multi=" + std::to_string(multi);
    co_return Common::TrimLeadingLF(co_await replyTo(statement(page, Common::URLEncode(sql), patience), "ExecuteSQL"));
}

Task<http::Reply> Request::select(std::string sql, int database, Table table, int seconds)
{
    if (sql.empty())
        sql = SQL;
    std::string page = "select.php?db=" + std::to_string(database) + "&colsep=" + table.columnSeparator +
                       "&rowsep=" + table.rowSeparator + "&colrow=" + std::to_string(table.columnNames);
    try {
        http::Reply reply = co_await m_client->send(statement(page, Common::URLEncode(sql), seconds));
        SQL.clear();
        co_return reply;
    } catch (const http::NoReply& error) {
        if (error.why() != http::NoReply::Why::timeout)
            failed("SelectSQL", error);
    }
    co_return http::Reply{};
}

Task<std::string> Request::SelectSQL(std::string sql, int database, Table table, int seconds)
{
    http::Reply reply = co_await select(std::move(sql), database, std::move(table), seconds);
    co_return reply.status == 200 ? Common::TrimLeadingLF(reply.text()) : "";
}

Task<bool> Request::SelectSQLInFile(std::string sql, std::string path, int database, Table table, int seconds)
{
    http::Reply reply = co_await select(std::move(sql), database, std::move(table), seconds);
    if (reply.status == 200)
        files::replace(path, reply.bytes);
    co_return reply.status == 200;
}

Task<std::string> Request::PostMessage(int sender, int receiver, std::string message)
{
    std::string page = "pm.php?uid=" + std::to_string(sender) + "&uid2=" + std::to_string(receiver);
    co_return Common::TrimLeadingLF(co_await replyTo(statement(page, message, patience), "PostMessage"));
}

// --- In the background

/// Only a few calls run at once. A start with "/log" sends some 60 lines in one moment, and a server that makes a
/// client's many connections wait would also hold up the pages that a window waits for.
void Request::startInBackground(Task<void> call)
{
    m_waiting.push_back(std::move(call));
    auto free = std::ranges::find_if(m_background, &events::Tasks::idle);
    if (free != m_background.end())
        free->start(sendWaiting());
}

Task<void> Request::sendWaiting()
{
    while (!m_waiting.empty()) {
        Task<void> call = std::move(m_waiting.front());
        m_waiting.pop_front();
        try {
            co_await call;
        } catch (const Error&) {
        }
    }
}

void Request::PostTextInBackground(std::string address, std::string query)
{
    startInBackground(PostText(std::move(address), std::move(query)));
}

void Request::PostText2InBackground(std::string address, std::string query, std::string body)
{
    startInBackground(PostText2(std::move(address), std::move(query), std::move(body)));
}

void Request::PostLogLine(const std::string& address, const std::string& query, std::string body)
{
    http::Request request = form(address + "?" + query, std::move(body), patience);
    request.mayRepeat = true;
    startInBackground(withoutResult(replyTo(std::move(request))));
}

void Request::ExecuteSQLInBackground(std::string sql, int database, int multi)
{
    if (sql.empty())
        sql = std::exchange(SQL, {}); // The next statement may be set before this one goes out.
    startInBackground(withoutResult(ExecuteSQL(std::move(sql), database, multi)));
}

Task<void> Request::backgroundDone(int seconds)
{
    std::function<bool()> idle = [this] { return std::ranges::all_of(m_background, &events::Tasks::idle); };
    co_await events::until(m_suite.clock, idle, std::chrono::milliseconds(50), std::chrono::seconds(seconds));
}
