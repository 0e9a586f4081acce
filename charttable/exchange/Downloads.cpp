// GetBhavCopies: fetching the files.

#include <algorithm>

#include "charttable/exchange/DayFiles.h"
#include "charttable/exchange/GetBhavCopies.h"
#include "charttable/exchange/NseRequest.h"
#include "platform/files/Files.h"
#include "platform/files/Zip.h"
#include "platform/text/Text.h"
#include "shared/settings/ExchangePages.h"
#include "shared/settings/Suite.h"

namespace charttable {

namespace {

/// What a download has to be: a file of that kind and name, or an archive that holds it.
struct Expected {
    const DayFile& kind;
    std::string name;
    bool zipped = false;

    void check(const std::string& path) const
    {
        if (zipped)
            unzipped(path);
        else
            kind.rows(files::read(path), name);
    }

    files::ZipEntry unzipped(const std::string& archive) const
    {
        const std::vector<files::ZipEntry> entries = files::readZip(files::readBytes(archive));
        const auto entry = std::ranges::find_if(entries, [&](auto& one) { return text::equalNoCase(one.name, name); });
        if (entry == entries.end())
            throw Error(errors::fileNotFound, "The archive doesn't hold " + name);
        kind.rows(text::decode(entry->bytes), name);
        return *entry;
    }

    bool isAt(const std::string& path) const
    {
        try {
            check(path);
            return true;
        } catch (const Error&) {
            return false;
        }
    }
};

/// Where a download waits for its check.
class Arrival
{
public:
    explicit Arrival(const std::string& target) : path(target + ".part"), m_target(target) {}
    ~Arrival() { Common::DeleteFile(path); }
    Arrival(const Arrival&) = delete;

    void accept(const Expected& expected) const
    {
        expected.check(path);
        files::move(path, m_target);
    }

    const std::string path;

private:
    const std::string m_target;
};

template <class Client>
Task<void> fetch(Client& request, std::string address, std::string path, Expected expected, int seconds)
{
    const Arrival arrival(path);
    co_await request.GetTextInFile(std::move(address), {}, arrival.path, seconds);
    arrival.accept(expected);
}

/// Unpacks only the day's file, and not as a program: nobody signed the archive, and the folder may be one whose files
/// are run.
void extract(const std::string& archive, const Expected& expected, const std::string& folder)
{
    files::unpack({{expected.name, expected.unzipped(archive).bytes}}, folder);
}

[[noreturn]] void notAvailable(const Error& cause)
{
    const auto* noPage = dynamic_cast<const NoPage*>(&cause);
    throw NoPage("File not available (0)\r\n" + cause.description(), noPage ? noPage->status() : 200);
}

std::string dayText(std::int64_t day, std::string_view pattern)
{
    return text::upper(text::format(text::fromDays(day), pattern));
}

}

Task<void> GetBhavCopies::GetCashCopy(std::int64_t day, std::string folder, Delivery delivery)
{
    const Expected expected{cashFile, cashFile.name(day)};
    try {
        if (!expected.isAt(folder + expected.name)) {
            const std::string address =
                m_suite.config.setting(defaults::NseArchives) + "/products/content/" + expected.name;
            m_suite.common.WriteLog(address);
            nseRequest2 client(m_suite);
            const Arrival arrival(folder + expected.name);
            if (!co_await client.GetDataFile(address, {}, arrival.path, SiteClient::patience))
                throw NoPage(client.status() ? "The exchange answered " + std::to_string(client.status())
                                             : "The exchange did not answer",
                             client.status());
            arrival.accept(expected);
        }
    } catch (const Error& error) {
        notAvailable(error);
    }
    if (delivery == Delivery::with)
        co_await GetDeliveryCopy(day, folder);
}

Task<void> GetBhavCopies::GetDeliveryCopy(std::int64_t day, std::string folder)
{
    const Expected expected{deliveryFile, deliveryFile.name(day)};
    const std::string address =
        m_suite.config.nseUrl + "/archives/equities/mto/MTO_" + dayText(day, "DDMMYYYY") + ".DAT";
    try {
        if (!expected.isAt(folder + expected.name))
            co_await fetch(m_suite.request, address, folder + expected.name, expected, 120);
    } catch (const Error&) {
    }
}

Task<bool> GetBhavCopies::DownloadIndexFile(std::string name)
{
    const std::string address = m_suite.config.setting(defaults::NseArchives) + "/content/indices/" + name;
    m_suite.common.WriteLog(address);
    try {
        co_await fetch(m_suite.request, address, m_suite.config.fireDir() + name, {indexFile, name}, 60);
    } catch (const NoPage& error) {
        co_return error.status() != 0;
    } catch (const Error&) {
    }
    co_return true;
}

Task<void> GetBhavCopies::GetFnOCopy(std::int64_t day, std::string folder)
{
    constexpr int seconds = 120;
    const Expected expected{fnoFile, fnoFile.name(day), true};
    const std::string archive = expected.name + ".zip", path = folder + archive;
    const std::string mirror = m_suite.config.WebUrl() + "bhavcopy/" + archive;

    bool there = expected.isAt(path);
    if (!there && co_await m_request.FileExists(mirror)) {
        m_suite.common.WriteLog(mirror);
        try {
            co_await fetch(m_request, mirror, path, expected, seconds);
            there = true;
        } catch (const Error& error) { // `FileExists` takes an error page for the file.
            m_suite.common.WriteLog(error.description());
        }
    }
    if (!there) {
        const std::string address = m_suite.config.nseUrl + "/content/historical/DERIVATIVES/" + dayText(day, "YYYY") +
                                    "/" + dayText(day, "MMM") + "/" + archive;
        m_suite.common.WriteLog(address);
        co_await fetch(m_request, address, path, expected, seconds);
    }
    extract(path, expected, folder);
}

Task<bool> GetBhavCopies::GetBSECashCopy(std::int64_t day, std::string folder)
{
    const bool old = text::year(text::fromDays(day)) < 2017;
    const DayFile& kind = old ? oldBseFile : bseFile;
    const Expected plain{kind, kind.name(day)}, zipped{kind, kind.name(day), true};
    const std::string archive = text::replace(plain.name, ".CSV", old ? "_CSV.ZIP" : ".ZIP");
    const std::string address = m_suite.config.setting(defaults::Bse) + "/download/BhavCopy/Equity/" + archive;

    if (plain.isAt(folder + plain.name) || zipped.isAt(folder + archive) || !co_await m_request.FileExists(address))
        co_return false;
    try {
        co_await fetch(m_request, address, folder + archive, zipped, 5);
        extract(folder + archive, zipped, folder);
        files::remove(folder + archive);
    } catch (const Error& error) {
        notAvailable(error);
    }
    co_return true;
}

Task<void> GetBhavCopies::GetBanFile(std::int64_t day)
{
    constexpr std::string_view title = "Securities in Ban For Trade Date ";
    std::string list;
    try {
        list =
            co_await m_suite.request.GetText(m_suite.config.setting(defaults::NseOldArchives) +
                                                 "/archives/fo/sec_ban/fo_secban_" + dayText(day, "DDMMYYYY") + ".csv",
                                             {}, 3);
    } catch (const Error&) {
    }
    list = list.starts_with(title) ? text::replace(list, title, "") : "";
    for (const std::string_view separator : {"\r", "\n", ":", ",,"})
        list = text::replace(list, separator, ",");
    if (const std::optional<Moment> date = text::date(text::piece(list, ',', 0)))
        list = std::to_string(Configuration::GetDays(*date)) + "," + list;
    try {
        files::replaceLines(m_suite.config.fireDir() + "ban.txt", {list});
    } catch (const Error&) {
    }
}

}
