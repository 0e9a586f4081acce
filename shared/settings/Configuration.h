#pragma once
// The settings object: the values of the day that the maker's server gives, the user's options, and where everything
// lies. The values of the day reach the other programs through the settings file: `FlushIni` before a program is
// started, `GetIniSettings` in the started one.
//
// Date numbers count from 1970-01-01 00:00 of the market's clock; `GetDate` tells their unit by their size.
//
// StartExchange.cpp takes the values of the day from the server, HandOver.cpp passes them from program to program, and
// ServerClock.cpp reads the server's clock. DateNumbers.cpp has the dates, Diagnostics.cpp the diagnostics,
// Launching.cpp the outside pages and the checks that tell the user, and Configuration.cpp the rest.

#include <cstdint>
#include <fstream>
#include <string>
#include <string_view>

#include "platform/events/Task.h"
#include "platform/text/Dates.h"
#include "shared/settings/Defaults.h"

class Suite;

/// The public fields, with the values before anything was read.
struct ConfigurationFields {
    // The maker, the program's newest version, and what the main window shows of them.
    std::string Author, Email, Phone;
    std::string LiveVersion, LiveVersionMessage;
    std::string PannelText;
    bool ShowStartPage = false;

    // Addresses. `StartUrl` is address, width and height joined by "|"; `ChatUrl` a web window's argument with "&&".
    std::string HelpUrl, StartUrl, ChatUrl, SetupUrl, MiTupkaHelpUrl, HoliDayUrl;
    std::string CNBCTV18Url, CNBCAwaajUrl;
    std::string GlobalPricesUrl;
    std::string nseUrl; // without "/" at its end
    std::string YahooChartUrl;
    std::string tradigViewUrl; // "@@SYMBOL" stands for the stock's name there
    std::string backUrl;       // where downloads fall back to, when `useBackUrl` is not 0
    int useBackUrl = 0;
    std::string notifyEmail;

    // The user.
    std::string UID = "2888";
    std::string userEmail, userCity, userPhone, UserName, ComputerName;
    bool AdminUser = false;
    int LogLevel = 8; // messages up to this level go to the server's log
    std::string trackIDs, trackIDsLogLevel;
    std::string RequestHeader; // a secret, as are `encrKey11` and `YahooCrumb`

    // The clock and the market. Times are minute numbers, dates day numbers, MARKET_* minutes of the day.
    bool NetStarted = false; // a start exchange has succeeded in this process
    /// Why the last start exchange failed.
    std::string NetFault = "The server doesn't answer.";
    std::int64_t ServerDate = 0;
    std::int64_t ServerTime = 0;
    std::int64_t MarketStartTime = 0;
    std::int64_t MarketCloseTime = 0;
    std::int64_t NewFilesUpdateTime = 0;
    int MARKET_OPEN_MINUTE = 555;
    int MARKET_CLOSE_MINUTE = 930;
    int TIMEZONE_OFFSET = 330;
    std::int64_t LastFriday = 0; // before today
    std::string NextHoliday, HolidayDesc;

    // The data files: day numbers and versions.
    std::int64_t Files123Date = 0; // the trading day of the files in use
    std::int64_t LocalFilesDate = 0;
    std::string LocalFilesVersion = "0000";
    std::int64_t NewFilesDate = 0; // on the server
    std::string NewFilesVersion;
    std::int64_t EODFilesDate = 0;
    std::string EODFilesVersion;
    std::int64_t DOxa123Date1 = 0, DOxa123Date2 = 0; // the newest daily row on the server, and where updates begin
    std::int64_t WOxa123Date1 = 0, WOxa123Date2 = 0; // the same for weekly rows
    int Updating = 0;

    // Feeds and quotes.
    std::string Source1, Source2, Source3; // pages of the live feed; the third is for the hours without a market
    std::string encrKey11;                 // unscrambles the live feed
    std::string YahooCrumb;
    int tickSource = 1;
    bool useYahoo = false;
    bool useWorldTime = false;
    int BackFillingInterval = 10;
    int NumberOfRows = 500; // of a chart table
    int NumberOfDays2 = 3, NumberOfDays5 = 10, NumberOfDays15 = 30;
    std::string GlobalWindowHeight = "6800";

    // What the windows of a program share while it runs.
    bool RefreshON = false;  // the market's prices are being refreshed
    bool Simulating = false; // the main window replays a past day
    bool tradebookLoaded = false;
    bool NotifyLoaded = false;
    bool FilterLoaded = false;
    bool FilterFormLoaded = false;
    bool XPMode = false;
    int mvarMaxAlerts = 100;
};

class Configuration : public ConfigurationFields
{
public:
    /// Reads the user's options from the settings file.
    explicit Configuration(Suite& suite);
    Configuration(const Configuration&) = delete;
    Configuration& operator=(const Configuration&) = delete;

    /// Sets all fields anew, as at a start of the program. Only the market's time goes on.
    void reload();

    static constexpr std::string_view VersionNumber = "23.7";
    static constexpr std::string_view FeederVersion = "2020"; // of the charting program's feed format
    static constexpr double R1FilterNumber = -0.2;

    // --- The user's options; setting one stores it.

    int Interval() const { return m_interval; } // of the live refresh, in seconds
    void Interval(int seconds) { store(defaults::Interval, m_interval, seconds); }
    int FilterWindowsSize() const { return m_filterWindowsSize; }
    void FilterWindowsSize(int size) { store(defaults::FilterWindowsSize, m_filterWindowsSize, size); }
    int FontSize() const { return m_fontSize; }
    void FontSize(int size) { store(defaults::FontSize, m_fontSize, size); }
    int AlertON() const { return m_alertOn; }
    void AlertON(int on) { store(defaults::AlertON, m_alertOn, on); }
    int Favorite() const { return m_favorite; } // 0 at every start
    void Favorite(int on) { store(defaults::Favorite, m_favorite, on); }

    // The options below are read anew each time, since other programs write them too.
    std::string ChartIndicators() const { return setting(defaults::ChartIndicators); }
    void ChartIndicators(std::string_view value) { store(defaults::ChartIndicators, value); }
    std::string ChartEMA() const { return setting(defaults::ChartEMA); }
    void ChartEMA(std::string_view value) { store(defaults::ChartEMA, value); }
    std::string ChartMA() const { return setting(defaults::ChartMA); }
    void ChartMA(std::string_view value) { store(defaults::ChartMA, value); }
    std::string ChartType() const { return setting(defaults::ChartType); }
    void ChartType(std::string_view value) { store(defaults::ChartType, value); }
    std::string GetLastChartView() const { return setting(defaults::LastChartView); }
    void SetLastChartView(std::string_view name) { store(defaults::LastChartView, name); }
    std::string DownLoadUrl() const { return setting(defaults::DownloadUrl); }
    int WeeklyUpdate() const;
    int MaxAlerts();

    /// An address, key or login of Defaults.h: the installation's own value, or the built-in one.
    std::string setting(const Setting& setting) const;
    std::string commandKey() const { return setting(defaults::CommandKey); }

    // The maker's server, its pages and its data files; each ends in "/".
    std::string WebUrl() const { return setting(defaults::WebUrl); }
    std::string aspUrl() const { return WebUrl() + "190/"; }
    std::string FilesUrl() const { return aspUrl() + "in/"; }

    /// The open and the close on the day of the files in use, as minute numbers.
    std::int64_t Files123OpenTime() const { return Files123Date * 1440 + MARKET_OPEN_MINUTE; }
    std::int64_t Files123CloseTime() const { return Files123Date * 1440 + MARKET_CLOSE_MINUTE; }

    // --- Folders (ending in "/", but for DBDir) and files. None is created or checked, but for DBIniDir.

    std::string foxDir() const;  // settings and programs
    std::string fireDir() const; // data
    std::string dataFile() const { return fireDir(); }
    std::string DBDir(); // the price database; decided once per process
    std::string DBIniDir();
    std::string DBIniFile();
    std::string ColIniFile() const { return foxDir() + "Columns.ini"; }
    std::string ColorsIniFile() const { return foxDir() + "Colors.ini"; }
    std::string SQLFile() const { return foxDir() + "SQLScripts.SQL"; }
    std::string CSettingsIni() const { return foxDir() + "CSettings.ini"; }
    std::string FavoriteFile() const { return foxDir() + "favorites.txt"; }
    std::string alMessageFile() const { return foxDir() + "alMessages.txt"; }
    std::string fennickListFile() const { return foxDir() + "fennickList"; }
    std::string DailyFile() const { return fireDir() + "dtessap"; }
    std::string WeeklyFile() const { return fireDir() + "wtessap"; }
    std::string WorldFile() const { return fireDir() + "dworld"; }
    std::string BakDailyFile() const { return fireDir() + "bakdtessap"; }
    std::string BakWeeklyFile() const { return fireDir() + "bakwtessap"; }
    std::string GannFile() const { return fireDir() + "Gann.txt"; }
    std::string FuturesFile() const { return fireDir() + "futures.txt"; }
    std::string PrimesFile() const { return fireDir() + "primes.txt"; }
    std::string VersionsFile() const { return fireDir() + "dbVersion.ini"; }
    std::string JoinFile() const { return fireDir() + "Join.ini"; }

    std::string ConnectionString() const; // of the end-of-day database
    std::string DBVersion() const;        // a chart-table cache with another one is stale

    // --- Programs: the main one in the root folder, the others in fox.

    std::string BrackmoorExe() const;
    std::string ZorvExe() const { return foxDir() + "zorv"; }       // scanner
    std::string OxaExe() const { return foxDir() + "oxa"; }         // chart tables
    std::string WendleExe() const { return foxDir() + "wendle"; }   // bar charts
    std::string TupkaExe() const { return foxDir() + "tupka"; }     // portfolio
    std::string fennickExe() const { return foxDir() + "fennick"; } // feed for charting programs
    std::string OstrynExe() const { return foxDir() + "ostryn"; }   // extension
    std::string CallExe() const { return foxDir() + "quistel"; }    // the outside programs: alert notifier,
    std::string PelmarExe() const { return foxDir() + "pelmar"; }   // technical charts,
    std::string HarnockExe() const { return foxDir() + "harnock"; } // admin tool,
    std::string VantryExe() const { return foxDir() + "vantry"; }   // server feeder

    /// Whether the file is there; if not, the user is told that `name` is missing.
    Task<bool> AppExists(std::string path, std::string name);
    /// Whether the machine is on line; if not, the user is told.
    Task<bool> InternetCheck();

    // --- Date numbers.

    /// From the size of the number: seconds, minutes, days, weeks or months since 1970-01-01 00:00.
    static Moment GetDate(std::int64_t number);
    static std::int64_t GetMonths(Moment when) { return text::months(when); }
    static std::int64_t GetWeeks(Moment when); // weeks begin on Sunday
    static std::int64_t GetDays(Moment when) { return text::days(when); }
    static std::int64_t GetMinutes(Moment when) { return text::minutes(when); }
    static std::int64_t GetSeconds(Moment when) { return text::seconds(when); }
    static int GetYear(Moment when) { return text::year(when) - 2000; }
    std::int64_t GetTime() const;  // seconds since midnight
    std::string GetRandom() const; // grows during the day and differs between users: requests add it against caches
    Moment GetLastFriday() const;  // before today

    // --- The server.

    /// Asks the server for the values of the day. False when it can't be reached or answers something else: then
    /// nothing has changed.
    Task<bool> Start();
    /// Asks only for the dates of the data files; tells the user when the reply can't be read.
    Task<bool> LoadSettings();
    /// Brings the market's time up to date: from the server, or from the last reading of any program if that is younger
    /// than ten minutes and the computer's clock has not jumped since. False when the clock can't be read: then the
    /// market's time stays as it was.
    Task<bool> SyncServerTime();
    /// India's time from the public service, in seconds; empty when the reply holds none.
    Task<std::string> GetIndiaTime();

    // --- The hand-over to a started program.

    /// Writes the values for a program that is about to be started. A program that was itself started writes only those
    /// that identify the user: the day's values in the file are the main program's, and its own may be of a past day.
    void FlushIni();
    /// Writes the day's values alone, for the programs that are open already. To be called whenever a value changes.
    void StoreDaysValues() const;
    /// In a started program: takes the values from the settings file, and blanks there those that identify the user, so
    /// that no later program finds them.
    void GetIniSettings();
    bool isHandedOver() const { return m_handedOver; }
    /// In a started program: takes over the day's values again once the main program has the files of a later day;
    /// false until then.
    bool TakeNewDay();
    /// Takes the live feed's pages and key from the settings file again: the server gives new ones each evening.
    void TakeFeedSettings();

    // --- Diagnostics.

    /// A numbered line in the server's log, only in a program that was started with "/log".
    void PostLog(std::string_view message);
    std::ofstream GetPostFile(); // a scratch file that one part of a program writes
    std::string GetPostText();   // and another reads

    // --- A stock's page at the outside services, in the user's browser.

    void OpenInTradingView(std::string_view name);
    void OpenInYahooFinance(std::string_view name);
    void OpenInScreener(std::string_view name);
    void OpenInGoogleFinance(std::string_view name);
    static std::string GetTradingViewName(std::string_view name);
    std::string GetYahooName(std::string_view name) const; // with "&" written "%26"

private:
    void store(const Setting& setting, std::string_view value);
    void store(const Setting& setting, int& option, int value);

    Suite& m_suite;
    int m_interval = 0;
    int m_filterWindowsSize = 0;
    int m_fontSize = 0;
    int m_alertOn = 0;
    int m_favorite = 0;
    int m_postLogCount = 0;
    bool m_handedOver = false; // The day's values were taken over from another program.
    std::string m_dbDir;
};
