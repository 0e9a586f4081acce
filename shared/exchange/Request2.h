#pragma once
// The HTTP client for sites that are not the maker's: the exchanges' and the quote service's. A program that needs it
// keeps one beside its `Suite`.

#include <string>

#include "shared/exchange/SiteClient.h"

class Request2
{
public:
    explicit Request2(Suite& suite) : m_suite(suite), m_client(suite) {}

    /// When set, the next `GetText` asks for the page only if it changed since, and gives an empty text if it didn't.
    std::string If_Modified_Since;
    /// The "Last-Modified" header of the last page that `GetText` brought.
    std::string Last_Modified;

    /// The page's text. Two tries, and a third at `backAddress` if there is one; then NoPage "Network Error".
    Task<std::string> GetText(std::string address, std::string query, int seconds, std::string backAddress = {});

    /// These call a page for its effect. A failure is told to nobody. To go on without waiting, start the task.
    Task<void> PostText(std::string address, std::string query);
    Task<void> PostText2(std::string address, std::string query, std::string body);

    /// Brings a page into a file, asking the exchange as a browser would. Two tries a second apart, then the back
    /// address if that is allowed and set; then NoPage "Service Error". An empty `header` is
    /// `Configuration::RequestHeader`.
    Task<void> GetTextInFile(std::string address, std::string query, std::string path, int seconds,
                             std::string header = {}, bool useBackAddress = true);

    /// Whether the address answers with status 200 within 20 seconds.
    Task<bool> FileExists(std::string address);

    /// A new crumb of the quote service; NoPage when it gives none.
    Task<std::string> GetYahooCrumb();
    /// A page of the quote service, whose address has a query already; empty when it doesn't come. Fetches the crumb
    /// first, unless `Configuration::YahooCrumb` holds one.
    Task<std::string> GetYahooData(std::string address);

private:
    Task<http::Reply> TryGetTextInFile(std::string address, std::string query, std::string path, int seconds,
                                       std::string header);

    Suite& m_suite;
    SiteClient m_client;
};
