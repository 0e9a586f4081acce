#include "scanner/Words.h"

#include "scanner/database/Commands.h"
#include "scanner/replies/Replies.h"
#include "scanner/replies/SmartAlerts.h"
#include "scanner/scans/Scans.h"
#include "scanner/trackers/frmCallTracker.h"
#include "scanner/trackers/frmPercTracker.h"
#include "scanner/trackers/frmPercTracker2.h"
#include "shared/pricefiles/SensexFile.h"

namespace scanner {

namespace {

using start::Command;
using start::Sibling;
using enum start::Stocks;

template <class Tracker, auto... arguments>
Task<void> openTracker(Sibling& sibling, Command)
{
    desktop::makeWindow<Tracker>(sibling, arguments...)->toFront();
    co_return;
}

// clang-format off
constexpr start::Word words[] = {
    {"DBSETTINGS", none,  [](Sibling& s, Command)   { return DBSETTINGS(s.suite); }},
    {"UPDATEDB",   names, [](Sibling& s, Command)   { return UpdateDB(s.suite, s.scripts); }},
    {"DELETEDB",   none,  [](Sibling& s, Command c) { return DeleteDBAndTell(s.suite, c.text(1)); }},
    {"BUILDOXA",   names, [](Sibling& s, Command)   { return BuildOxa(s.suite, s.scripts); }},
    {"BUILDOXA2",  names, [](Sibling& s, Command c) { return BuildOxa2(s.suite, s.scripts, c.number(1)); }},

    {"BACKFILL",   all,   [](Sibling& s, Command)   { return BackFillBrackmoor(s.suite, s.scripts); }},
    {"BPSP",       all,   [](Sibling& s, Command c) { return BPSP(s.suite, s.scripts, c.number(1)); }},
    {"UPDATEDB2",  all,   [](Sibling& s, Command)   { return UpdateDB2(s.suite, s.scripts); }},
    {"^SENSEX",    none,  [](Sibling& s, Command c) { return CreateSENSEXFile(s.suite, c.number(1)); }},
    {"LOADSMART",  all,   [](Sibling& s, Command)   { return SmartAlerts(s.suite, s.scripts); }},

    {"SCANOXA",    all,   [](Sibling& s, Command)   { return s.keep<Scans>(s).ScanOxa(); }},
    {"SCANWENDLE", all,   [](Sibling& s, Command)   { return s.keep<Scans>(s).ScanWendle(); }},
    {"%TRACKER",   all,   openTracker<frmPercTracker>},
    {"%TRACKER2",  all,   openTracker<frmPercTracker2, Period::daily>},
    {"%TRACKER3",  all,   openTracker<frmPercTracker2, Period::weekly>},
    {"CT",         all,   openTracker<frmCallTracker>},
};
// clang-format on

}

const start::Program zorv{.name = "zorv", .words = words, .errorHasStep = true};

}
