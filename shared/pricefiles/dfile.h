#pragma once
// One stock's price files in the price database, kept up to date from the maker's server (daily, weekly) and from the
// public chart service (minutes):
//
//     dfile file(suite, "M&M");
//     co_await file.Update(15);
//     drows rows(suite);
//     rows.LoadFileForChart(file.FilePath(15), 5);
//
// An update that fails leaves every file as it was, but for those of another data version, and throws an UpdateError.

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "platform/events/Task.h"
#include "platform/text/Error.h"
#include "shared/pricefiles/drows.h"
#include "shared/stock/Interval.h"

class Suite;

/// Always error 10001; the text says that nothing was changed.
class UpdateError : public Error
{
public:
    enum class Cause {
        network, // no answer: the next stock will fail as well, so a loop over all stocks stops here
        busy,    // an answer that may be another one later; several stocks in a row that fail so are a dead network
        stock,   // only this one
    };
    UpdateError(Cause cause, const std::string& description) : Error(errors::network, description), m_cause(cause) {}
    Cause cause() const { return m_cause; }

private:
    Cause m_cause;
};

/// Tells from the last stocks' updates whether updating more stocks is in vain: each would cost the time of all its
/// tries.
class DeadNetwork
{
public:
    using Cause = UpdateError::Cause;
    bool isSeenAfter(std::optional<Cause> failure); // of a stock's update; none when it went well

private:
    int m_busy = 0; // in a row
};

class dfile
{
public:
    explicit dfile(Suite& suite) : m_suite(suite) {}
    dfile(Suite& suite, const std::string& name) : dfile(suite) { iname(name); }

    /// Binds this object to a stock, which the stock collection need not know, and makes the stock's folder. A name
    /// that would lead out of the price database is an error.
    void iname(const std::string& name);
    const std::string& iname() const { return m_name; }

    /// Off for a stock that may trade at other hours: its minute files never count as complete.
    bool hasMarketHours = true;

    // The stock at the older quote pages: "NSE" and "M%26M".
    std::string gExchange;
    std::string gName;

    std::string FilePathDOxa() const { return path(".doxa"); }
    std::string FilePathWOxa() const { return path(".woxa"); }
    std::string FilePath15() const { return path(".15"); }
    std::string FilePath5() const { return path(".5"); }
    std::string FilePath2() const { return path(".2"); }
    std::string FilePath1() const { return path(".1"); }
    std::string FilePath(int interval) const; // 1, 2, 5, 15, interval::daily or interval::weekly

    /// The date number of a price file's newest row, or of a chart table's cache; 0 when there is none.
    static std::int64_t LastUpdated(const std::string& path);

    /// Deletes all of the stock's files but its single minutes, and what was computed from them.
    void DeleteDB() const;
    /// The maker raises a stock's data version when its past prices have changed, as after a split. New prices don't
    /// fit on old ones, so this deletes the stock's files if their version isn't that of the day's files. True when it
    /// did. Where the user has drawn lines on a chart, one of the deleted file's rows stays in the database's ini
    /// file, in section `oldPrices` under that file's name, until the chart has adapted the lines by it.
    bool dropOtherVersion() const;
    static constexpr const char* oldPrices = "OldPrices";

    // --- Updates. Those of the daily and the weekly file ask the server only when it has newer rows than the file.
    // Each drops the files of another version first. While it waits, another program may update the same file or delete
    // it: then it begins anew.

    /// Updates the file of that interval, without a row of the caller's.
    Task<void> Update(int interval) { return update(interval, Stored::keep); }
    /// Fetches the file of that interval as if there were none; one of minutes reaches back as many days as the
    /// settings now say. Only when rows came does it take the old file's place, whose chart-table cache is deleted
    /// then; no rows are an error.
    Task<void> FetchAnew(int interval);

    /// `row` is a newer row that the caller has, or empty. It is taken when the file ends with `priorDate`; the file
    /// stays as it is when it ends later than that.
    Task<void> UpdateDOxa(std::string row, std::int64_t priorDate)
    {
        return update(daily, std::move(row), priorDate, Stored::keep);
    }
    Task<void> UpdateWOxa(std::string row, std::int64_t priorDate)
    {
        return update(weekly, std::move(row), priorDate, Stored::keep);
    }
    Task<void> Update15() { return updateMinutes(15, Stored::keep); }
    Task<void> Update5() { return updateMinutes(5, Stored::keep); }
    Task<void> Update2() { return updateMinutes(2, Stored::keep); }
    Task<void> Update1() { return updateMinutes(1, Stored::keep); }
    /// Like Update. Gives the running bar of minutes if it was kept out of the file, and the file has another bar of
    /// that day.
    Task<std::optional<dRow>> UpdateLive(int interval);

    // --- Daily and weekly rows. `row` is a live row, taken when it is newer than the file; it may be empty.

    drows GetDOxaRows(std::string_view row) const { return rowsWith(daily, row); } // newest first
    drows GetWOxaRows(std::string_view row) const { return rowsWith(weekly, row); }
    drows GetDOxaRowsFromDate(std::int64_t firstDay, std::int64_t lastDay) const; // newest first
    drows GetDOxaRowsWithKey(std::int64_t firstDay) const;                        // the same, keyed "K" + day number

    // --- The chart service. Failures are UpdateErrors too.

    /// Adds the bars of the last `days` days to rows that run oldest first; what they already hold is brought up to
    /// date. `minutes` is a bar's length, or interval::daily. `rows` must outlive the task.
    Task<void> RefreshGRows(drows& rows, int minutes, int days);
    /// Single minutes; the day's last one only when it is over, as in the files.
    Task<drows> GetOneMinRows(double days);

    /// The price of the moment from a public quote page; 0 when it has none.
    Task<double> GetGPrice();

    /// Like RefreshGRows, from an older price list that counts minutes from the year 2000.
    Task<void> RefreshGRows_OLD(drows& rows, int minutes, int days);

private:
    enum class Stored { keep, replace }; // the rows that a file has
    struct Table;
    static const Table daily;
    static const Table weekly;

    std::string path(std::string_view extension) const;
    bool isIndex() const { return m_name.starts_with('^'); }
    drows rowsWith(const Table& table, std::string_view row) const;

    Task<void> update(int interval, Stored stored);
    Task<void> update(const Table& table, std::string row, std::int64_t priorDate, Stored stored);
    Task<void> updateMinutes(int minutes, Stored stored, std::optional<dRow>* running = nullptr);
    Task<std::string> rowsSince(std::int64_t date, const Table& table) const;
    Task<std::string> chartReply(int minutes, int days) const;
    void addChart(drows& rows, std::string_view reply, int minutes) const;
    [[noreturn]] void failed(const std::string& member, const std::string& place, const Error& error) const;

    Suite& m_suite;
    std::string m_name;
    std::string m_folder; // of the stock's files, with "/" at its end
    std::string m_symbol; // at the chart service
};
