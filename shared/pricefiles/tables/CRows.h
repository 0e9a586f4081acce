#pragma once
// The chart table of one stock and interval: bars with their indicators, counted from 1, the newest.
//
//     CRows table(scripts.market());
//     table.tp = parameters;
//     table.Load(file.FilePath(interval::daily), 500);
//
// A row is computed from the ones before it, so rows are added at the top, oldest first.

#include <deque>
#include <string>
#include <string_view>
#include <vector>

#include "platform/text/Perc.h"
#include "shared/pricefiles/tables/CRow.h"
#include "shared/pricefiles/tables/ScanCodes.h"
#include "shared/pricefiles/tables/ScanScript.h"
#include "shared/pricefiles/tables/TechParams.h"
#include "shared/stock/Market.h"

class Script;

class CRows
{
public:
    explicit CRows(const Market& market) : tp(market.suite), m_market(&market) {}

    TechParams tp;              // set it before any row is computed
    const Script* os = nullptr; // the stock's record, for scans that ask for it

    // --- Rows. One that isn't there is an error with the number errors::outOfRange.

    /// A new row: the newest for position 1, else the oldest. References to other rows stay good.
    ::CRow& Add(int position) { return position == 1 ? m_rows.emplace_front() : m_rows.emplace_back(); }
    int Count() const { return static_cast<int>(m_rows.size()); }
    const ::CRow& Item(int position) const;
    ::CRow& Item(int position) { return const_cast<::CRow&>(std::as_const(*this).Item(position)); }
    const ::CRow& CRow(int position) const { return Item(position); }
    ::CRow& CRow(int position) { return Item(position); }
    void Remove(int position);
    std::deque<::CRow>::const_iterator begin() const { return m_rows.begin(); }
    std::deque<::CRow>::const_iterator end() const { return m_rows.end(); }

    // --- Computing. `row` is the newest one, just added or changed by a live price.

    enum class Profile {
        full,
        averages, // the moving-average tracker's, and no other indicator
        calls,    // the call tracker's
    };
    /// `bNotify` also brings the row's notifications up to date. `cpFactor` changes nothing.
    void UpdateCRow(::CRow& row, bool bNotify = false, double cpFactor = 0);
    void UpdateCRow2(::CRow& row); // Profile::averages
    void UpdateCRow3(::CRow& row); // Profile::calls
    /// A copy of a row with those of the tracker's averages for which the table reaches far enough back.
    ::CRow withLongAverages(int position) const;

    // --- Loading

    /// Fills an empty table with the newest `rows` rows of a price file; or with up to `cachedRows` rows of the cache
    /// beside it and what is newer in the file. No caller has to ask whether the cache fits: one that is missing,
    /// damaged, far behind, of other periods than `tp` or of prices that have changed since is passed over.
    void Load(const std::string& priceFile, int rows, int cachedRows = 0, Profile profile = Profile::full);

    // These add the rows of a price file that are newer than the table's, at most the newest `rows`: where there are
    // more, the table gets a hole. A missing file is an error.
    void LoadFile(const std::string& path, int rows, bool bNotify = false)
    {
        loadNewer(path, rows, Profile::full, bNotify);
    }
    void LoadFile2(const std::string& path, int rows) { loadNewer(path, rows, Profile::averages, false); }
    void LoadFile3(const std::string& path, int rows) { loadNewer(path, rows, Profile::calls, false); }

    /// Adds a bar as the newest row, whatever its date, and computes it.
    void add(const dRow& bar, Profile profile = Profile::full, bool bNotify = false);
    // The same with a line of a price file: today's live row.
    void LoadRow(std::string_view line) { add(dRow::strict(line)); }
    void LoadRow2(std::string_view line) { add(dRow::strict(line), Profile::averages); }
    void LoadRow3(std::string_view line) { add(dRow::strict(line), Profile::calls); }

    /// Adds the newest rows of a cache file as they stand there. A damaged cache, or one of another data version, is
    /// deleted and gives none; nor does a missing one.
    void LoadFileC(const std::string& path, int rows);
    /// Replaces a cache file with the newest `rows` rows (0: all) that have every indicator.
    void WriteFileC(const std::string& path, int rows) const;

    // --- How many rows the newest states have lasted, at most 99. CalcP counts them.

    void CalcP();
    int call_ = 0;
    int sk = 0; // these two: on the same side of 50
    int RSI = 0;
    int EMA = 0; // these three: on the same side of 0
    int macd = 0;
    int signal = 0;

    // --- The user's call-price variance for this stock and interval. No computation uses it.

    void SetCPVar(std::string_view ScriptName);
    double GetCPFactor() const { return 0; }
    double buyCPVariance() const { return m_buyCPVariance; }
    double sellCPVariance() const { return m_sellCPVariance; }

    // --- Notifications: codes for what crossed what between a row and the one before it.

    /// Notes which of the codes `first` to `last` are chosen in tp.Notifications; before that, none is.
    void SetArrN(int first = 1, int last = lastScanCode);
    /// Recomputes the notifications of the newest `rows` rows. True when any of them has one.
    bool UpdateNotifications(int rows);

    // --- Scans: see ScanScript.h.

    static std::string FormatScript(std::string_view text);
    /// A row or an indicator that this table hasn't got is an error with the number errors::outOfRange: the next stock
    /// may have it.
    bool ExecuteScanScript(const ScanScript& script) const { return script.holds(*this); }
    /// A formula over the stock's record, as users type it.
    bool ExecuteSQL(const std::string& formula) const;

    /// By how many percent the first stands above the second, to two decimals; 0 where either isn't positive.
    static double Perc(double value, double level) { return text::Perc(value, level); }

private:
    int partsOfRow(int rows) const;
    void loadNewer(const std::string& path, int rows, Profile profile, bool notify);
    bool takeCache(const std::string& priceFile, int rows, int cachedRows);
    bool keepRowsOf(const std::string& priceFile, int mostNewer);
    bool followsFromPeriods() const;

    const Market* m_market;
    std::deque<::CRow> m_rows;  // the newest first
    std::vector<bool> m_chosen; // notification codes, by their number
    double m_buyCPVariance = 0;
    double m_sellCPVariance = 0;
};
