#pragma once
// Brings the charting program's history up to the files' day: of all listed stocks in a pass, or of one. A stock that
// is written anew is removed only when all its rows are in the import files, right before their import.

#include <functional>

#include "chartfeed/OneAtATime.h"
#include "chartfeed/bars/Writers.h"

namespace chartfeed {

class Backfill
{
public:
    explicit Backfill(Session& session) : m_session(session) {}

    /// One pass over the stocks, as long as `wanted` says so; what was written until then is imported. It waits for a
    /// pass that still runs. False after an error, which stands in the status bar.
    Task<bool> BackFill2(std::vector<std::string> names, std::function<bool()> wanted = {});
    /// The same for the listed stocks that the snapshots don't carry yet.
    Task<void> fillNewStocks();
    bool Backfilling() const { return m_pass.busy(); }
    /// Waits until no import is under way. One that is cut off leaves a stock removed, or without its older bars.
    Task<void> importDone() { co_await m_import.enter(); }
    /// Since the minute window's last pass that imported something.
    std::int64_t minutesSinceLastPass() const;

    /// Fills what one stock lacks. Returns why its bars could not be had, or nothing.
    Task<std::string> CheckActiveStock(std::string name);

private:
    class Pass;
    Task<bool> runPass(std::vector<std::string> names, std::function<bool()> wanted);
    Task<std::string> FillStock(std::string name, std::int64_t fillValue);
    Task<void> importAlone(std::string name, Written written, bool anew);

    Session& m_session;
    OneAtATime m_pass;
    OneAtATime m_import;
};

}
