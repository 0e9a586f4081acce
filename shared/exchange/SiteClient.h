#pragma once
// Requests to outside sites, each tried once: the clients for these sites are built on them. Keeps the cookies that the
// sites set.

#include <string>

#include "platform/http/Client.h"

class Suite;

class SiteClient
{
public:
    explicit SiteClient(Suite& suite);

    static constexpr int patience = 20; // seconds, where the caller names no limit

    /// The address, with "?" and the query if there is one.
    static std::string page(const std::string& address, const std::string& query);
    /// A request without a login.
    static http::Request plain(std::string page, int seconds = patience);
    /// A request for a file: a query gets a number against caches, and the maker's hosts get the login.
    http::Request forFile(const std::string& address, const std::string& query, int seconds = patience) const;

    /// When no whole reply came, its status is 0.
    Task<http::Reply> send(http::Request request);
    /// The same; a reply with status 200 replaces the file.
    Task<http::Reply> save(http::Request request, std::string path);

    /// Logs that a last try was refused. Without a reply nothing is logged.
    void logRefusal(const std::string& address, const std::string& query, const http::Reply& reply);

private:
    Suite& m_suite;
    http::Client m_client;
};
