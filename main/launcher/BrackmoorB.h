#pragma once
// The launcher: every task that the main program hands to another program, one row each. A row is called:
//
//     co_await BrackmoorB::EQTable(program, "ACC");
//
// The call tells the user when the program isn't installed or the machine is off line, writes the day's settings,
// starts the program, and waits for nothing. A program that can't be started is an error.

#include <string>
#include <string_view>

#include "platform/events/Task.h"

class Program;

namespace BrackmoorB {

enum class To { zorv, oxa, ostryn, fennick, tupka, harnock, vantry };

enum class Online {
    notNeeded,
    told,   // off line the user is told
    silent, // off line nothing starts, but the old reply is gone
};

struct Launch {
    /// `argument` stands for "@" in the command and in the log line.
    Task<void> operator()(Program& program, std::string argument = {}) const;

    To program;
    std::string_view name; // heads the message that the program is missing; empty: the program's own
    Online online;
    /// The extension program and the outside tools get word, argument and kind behind a time stamp. All is scrambled,
    /// but a command that begins with "#".
    std::string_view command;
    std::string_view log = {};
    int level = 5;
    std::string_view replyFile = {};                                // in the fire folder; the old one is deleted
    Task<bool> (*goesOn)(Program&, std::string argument) = nullptr; // asked when the program is there
};

Task<bool> userWantsDeleting(Program& program, std::string name);
Task<bool> futuresAreNotOpen(Program& program, std::string);
/// "Futures - EOD - 10-JUN-2025"
std::string futuresCaption(const Program& program);
/// Starts nothing: a test of the message box.
Task<void> ShowMessage(Program& program);

using enum To;
using enum Online;

// clang-format off
inline constexpr Launch
    ScanOxa               {zorv, "Scanner - Indicators", notNeeded, "SCANOXA|NULL", "Scan - OXA"},
    CallTracker           {zorv, "Scanner - CallTracker", notNeeded, "CT|NULL", "Scan - CT"},
    ScanPercTracker       {zorv, "Scanner - Tracker", notNeeded, "%TRACKER|NULL", "Scan - Perc Tracker"},
    ScanPercTrackerDaily  {zorv, "Scanner - % Tracker", notNeeded, "%TRACKER2|NULL", "Scan - Perc Tracker - Daily"},
    ScanPercTrackerWeekly {zorv, "Scanner - % Tracker", notNeeded, "%TRACKER3|NULL", "Scan - Perc Tracker - Weekly"},
    ScanWendle            {zorv, "Scanner - Intraday Trend", notNeeded, "SCANWENDLE|NULL", "Scan - WENDLE"},
    DBSettings            {zorv, "DB - Settings", told, "DBSETTINGS|NULL", "DB - Settings"},
    UpdateDB              {zorv, "DB - Settings", told, "UPDATEDB|NULL", "DB - Update"},
    BuildOxa              {zorv, "Scan - Build OXA", told, "BUILDOXA|NULL", "DB - Build Excel"},
    DeleteDB              {zorv, "Delete DB", notNeeded, "DELETEDB|@", "BrackmoorB - DELETEDB - @", 5, "", userWantsDeleting},
    UpdateDB2             {zorv, "Refresh 2MIN", silent, "UPDATEDB2|NULL", "Refresh - UPDATEDB2"},
    BPSP                  {zorv, "Load - BP&SP", silent, "BPSP|@", "Refresh - BPSP", 5, "bpsp.txt"},
    IntraBackFill         {zorv, "Backfill", silent, "BACKFILL|0", "Intra - BackFill", 5, "back1.txt"},
    GetSENSEXFile         {zorv, "", silent, "^SENSEX|@", "", 5, "^SENSEX.txt"},
    LoadSmartAlerts       {zorv, "", notNeeded, "LOADSMART|NULL", "Alerts - Load Smart"},

    BhavCopy              {oxa, "Downoad - Bhavcopy", notNeeded, "BHAVCOPY|NULL|0|0", "File - BhavCopy", 6},

    Messenger             {ostryn, "Brackmoor - Messenger", told, "MESSENGER|ABCD|WEB", "Help - Brackmoor - Messenger"},
    Links                 {ostryn, "Links - Knowledge - Links", told, "LINKS|ABCD|WEB", "Links - Knowledge - Links"},
    FilesStatus           {ostryn, "Brackmoor - Files Status", told, "FILESSTATUS|^NIFTY|WEB", "Help - Brackmoor - Files Status"},
    Futures               {ostryn, "Files - Futures", notNeeded, "FUTURES|123|WEB", "BrackmoorB - Futures", 5, "", futuresAreNotOpen},

    FeedAmibroker         {fennick, "Feed - AmiBroker", told, "#Feeding", "Feed - Amibroker", 2},
    FeedAmibrokerSnapShot {fennick, "Feed - AmiBroker", told, "#Feeding2", "Feed - Amibroker SnapShot", 2},

    FeedExcel             {tupka, "Feed - Excel", told, "#EXCELFEED", "Feed - Excel", 2},
    Portfolio             {tupka, "TUPKA - Portfolio", told, "#PORT", "TUPKA - Portfolio", 2},
    PortfolioTracker      {tupka, "Tracker - Portfolio", told, "#TRACKER1", "TUPKA - Tracker", 2},
    BrackmoorTracker      {tupka, "Tracker - Brackmoor", told, "#TRACKER2", "TUPKA - Tracker", 2},

    SettingsTable         {harnock, "Admin2 - Settings", told, "SETTINGS|ABCD|WEB", "Admin - Brackmoor - Settings Table"},
    UsersTable            {harnock, "", told, "USERS|ABCD|WEB", "Admin - Brackmoor - Users Table"},
    Log                   {harnock, "", told, "LOG|@|0", "Admin - Brackmoor - Log"},
    DailyUpdate           {harnock, "", told, "ADMINUPDATE|0|0", "Admin - Brackmoor - Daily Update"},
    EmailCompanion        {harnock, "", told, "COMPANION|^NIFTY|WEB", "Admin - Email - Companion"},
    QueryAnalyzer         {harnock, "", notNeeded, "QUERY|^NIFTY|WEB", "BrackmoorB - QueryAnalyzer", 3},
    NewFiles              {harnock, "", notNeeded, "NEWFILES|123|WEB", "BrackmoorB - NewFiles"},
    EQTable               {harnock, "", notNeeded, "EQTABLE|@|WEB", "BrackmoorB - EQTable - @", 3},
    EQ3Table              {harnock, "", notNeeded, "EQ3TABLE|@|WEB", "BrackmoorB - EQ3Table - @", 3},
    EQDaily               {harnock, "", notNeeded, "EQTABLE|@|WEB"},
    EQ2Weekly             {harnock, "", notNeeded, "EQ2|@|W"},
    EQ2Monthly            {harnock, "", notNeeded, "EQ2|@|M"},
    EQ2Yearly             {harnock, "", notNeeded, "EQ2|@|Y"},

    ServerFeed            {vantry, "", told, "SERVERFEED|ABCD|WEB", "Admin - Brackmoor - ServerFeed", 1},
    ServerFeed2           {vantry, "", told, "SERVERFEED2|ABCD|WEB", "Admin - Brackmoor - ServerFeed 2", 1};
// clang-format on

}
