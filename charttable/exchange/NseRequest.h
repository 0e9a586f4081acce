#pragma once
// The clients for the exchange's main site and for its archive server.

#include <string>

#include "shared/exchange/SiteClient.h"

namespace charttable {

/// The main site says "not found" to who lacks the cookies of its home page.
class NseRequest
{
public:
    explicit NseRequest(Suite& suite) : m_suite(suite), m_client(suite) {}

    /// Two tries, with a visit to the home page between them if need be; then NoPage "Network Error".
    Task<std::string> GetText(std::string address, std::string query = {});
    /// Two tries a second apart; then NoPage "Service Error".
    Task<void> GetTextInFile(std::string address, std::string query, std::string path);
    /// A file of the fire folder.
    std::string GetFileData(const std::string& name) const;

private:
    Task<http::Reply> TryGetText(std::string page);

    Suite& m_suite;
    SiteClient m_client;
};

class nseRequest2
{
public:
    explicit nseRequest2(Suite& suite) : m_client(suite) {}

    /// One try; whether the file was saved.
    Task<bool> GetDataFile(std::string address, std::string query, std::string path, int seconds);
    /// The HTTP status of the last try; 0 without an answer.
    int status() const { return m_status; }

private:
    SiteClient m_client;
    int m_status = 0;
};

}
