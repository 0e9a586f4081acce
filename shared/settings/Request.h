#pragma once
// The one HTTP client of a program: the maker's server pages and the public quote services. It adds the number that
// defeats caches, the suite's headers and its login, tries again, falls back to the second server for downloads, and
// turns what still fails into an Error.

#include <array>
#include <deque>
#include <memory>
#include <string>

#include "platform/events/Task.h"
#include "platform/text/Error.h"

namespace http {
class Client;
struct Reply;
struct Request;
}
class Suite;

/// No page came: always error 10001.
class NoPage : public Error
{
public:
    NoPage(const std::string& description, int status) : Error(errors::network, description), m_status(status) {}
    /// The HTTP status that came in place of the page; 0 when no answer came at all.
    int status() const { return m_status; }

private:
    int m_status;
};

/// The server's certificate doesn't prove who it is. The description names the server and what is wrong.
class Untrusted : public NoPage
{
public:
    using NoPage::NoPage;
};

class Request
{
public:
    explicit Request(Suite& suite);
    ~Request();
    Request(const Request&) = delete;
    Request& operator=(const Request&) = delete;

    /// When set, the next `GetText` asks for the page only if it changed since, and gives an empty text if it didn't.
    std::string If_Modified_Since;
    /// The "Last-Modified" header of the last page that `GetText` brought.
    std::string Last_Modified;
    /// The statement of the next `ExecuteSQL` or `SelectSQL` that is given an empty one.
    std::string SQL;

    /// The page's text. Two tries of `seconds` each; then NoPage "Network Error". An empty `header` is
    /// `Configuration::RequestHeader`.
    Task<std::string> GetText(std::string address, std::string query = {}, int seconds = 10, std::string header = {});

    /// A file of the server, byte for byte. Two tries a second apart, then the back address if that is allowed and set;
    /// then NoPage "Service Error". It may be empty: the caller judges what it got.
    Task<std::string> GetFile(std::string address, std::string query, int seconds = 60, std::string header = {},
                              bool useBackAddress = true);
    /// The same into a file, which is replaced only when the reply arrived whole.
    Task<void> GetTextInFile(std::string address, std::string query, std::string path, int seconds = 60,
                             std::string header = {}, bool useBackAddress = true);

    /// Calls a page for its effect. Error 10002 when the server can't be reached or refuses.
    Task<void> PostText(std::string address, std::string query);
    /// The same with a form body, which the caller has encoded.
    Task<void> PostText2(std::string address, std::string query, std::string body);
    /// The same for a page whose reply says whether it worked.
    Task<std::string> PostForText(std::string address, std::string query, std::string body);

    /// Runs a statement on the server's tables; the reply's text ("OK" when it worked). Error 10002 when it was
    /// refused, or without a reply.
    Task<std::string> ExecuteSQL(std::string statement, int database, int multi = 0);

    struct Table {
        std::string columnSeparator = "~~~";
        std::string rowSeparator = "0"; // "0" is CR LF
        int columnNames = 0;            // 1: the first row holds the columns' names
    };
    /// Rows of the server's tables as text; empty when the server refused or took longer than `seconds`, error 10002
    /// when it can't be reached.
    Task<std::string> SelectSQL(std::string statement, int database, Table table, int seconds = 60);
    /// The same into a file, replaced only when the reply arrived whole. False in place of the empty text.
    Task<bool> SelectSQLInFile(std::string statement, std::string path, int database, Table table, int seconds = 60);

    /// A message from one user to another; the reply's text, or an error as above. The caller has encoded the message.
    Task<std::string> PostMessage(int sender, int receiver, std::string message);

    // The same calls without waiting for them; a failure is told to nobody. A few are on their way at once, the others
    // follow in order.
    void PostTextInBackground(std::string address, std::string query);
    void PostText2InBackground(std::string address, std::string query, std::string body);
    /// For a line of the log. It may arrive twice without harm, so it can take a connection that is open already.
    void PostLogLine(const std::string& address, const std::string& query, std::string body);
    void ExecuteSQLInBackground(std::string statement, int database, int multi = 0);

    /// Waits for the calls in the background, at most `seconds`: for a program that is about to end.
    Task<void> backgroundDone(int seconds = 5);

private:
    http::Request form(std::string address, std::string body, int seconds) const;
    http::Request statement(const std::string& page, const std::string& data, int seconds) const;
    Task<http::Reply> download(std::string address, std::string query, int seconds, std::string header, bool logged);
    /// The reply's text. The description of an error begins with `member`.
    Task<std::string> replyTo(http::Request request, std::string_view member = "PostText");
    Task<http::Reply> select(std::string statement, int database, Table table, int seconds);
    void startInBackground(Task<void> call);
    Task<void> sendWaiting();

    Suite& m_suite;
    const std::unique_ptr<http::Client> m_client;
    std::deque<Task<void>> m_waiting;
    std::array<events::Tasks, 6> m_background; // each sends one after the other
};
