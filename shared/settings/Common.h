#pragma once
// Small procedures that every program calls: the settings files, the logs, other programs and web pages, the scramble
// routines, and text helpers. Those without state are static.
//
// Launching.cpp has the messages, the other programs and the web, HandOver.cpp `StartProgram`, Scramble.cpp the
// scramble routines, and Common.cpp the rest.

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/events/Task.h"
#include "platform/files/IniFile.h"
#include "platform/programs/Launch.h"
#include "shared/settings/Screen.h"

class Suite;

class Common
{
public:
    explicit Common(Suite& suite) : m_suite(suite) {}

    // --- Settings files. An empty `file` is fox/Brackmoor.ini. What can't be read has the value `missing`.

    std::string ReadIniValue(std::string_view key, std::string_view section, std::string_view file = {},
                             std::string_view missing = {}) const;
    /// For what programs note by themselves, often every minute: what can't be written is lost without a word.
    void WriteIniValue(std::string_view key, std::string_view value, std::string_view section,
                       std::string_view file = {}) const;
    /// Several keys at once.
    void WriteIniValues(const files::IniEntries& entries, std::string_view section, std::string_view file = {}) const;
    /// For a switch or a choice of the user's: he is told when it can't be stored, once until storing works again.
    void StoreChoice(std::string_view key, std::string_view value, std::string_view section,
                     std::string_view file = {});
    void StoreChoices(const files::IniEntries& entries, std::string_view section, std::string_view file = {});
    std::string DefaultIniFile() const;

    // --- Messages

    /// For `ShowMsgBox`. Enter presses the first of two buttons, or the second where a mistake would cost something.
    enum Style { oneButton = 0, twoButtons = 4, secondIsDefault = 260 };

    /// The suite's message box with buttons or a title of the caller's own; `Suite::tell` and `Suite::confirm` are the
    /// plain ways to it. A text with "Are you sure" gets "&Yes" and "&No". "\n", written as two characters, breaks the
    /// line as well. True for the first button, also when `seconds` ran out.
    Task<bool> ShowMsgBox(std::string text, int style = oneButton, std::string first = "&OK",
                          std::string second = "&Cancel", std::string title = messageTitle, int seconds = 0);

    /// Shows the small window of a long task until the result is destroyed. Positions are in twips; 0 leaves them to
    /// the window.
    std::unique_ptr<LoadingWindow> ShowLoading(std::string_view message, int left = 0, int top = 0);

    // --- Logs. What can't be written or sent is lost without an error.

    /// One usage or error line for the maker's server, if `level` is at most `Configuration::LogLevel`. It goes out in
    /// the background. `message` must hold no secret.
    void PostServerLog(std::string message, int level);
    /// One line in fire/log.txt, which starts again beyond 10,000,000 bytes.
    void WriteLog(std::string_view text);

    // --- Other programs and the web.

    /// Starts a program of the suite, after writing the values for it to the settings file (`Configuration::FlushIni`).
    /// The command text reaches it as one argument. An error when there is no such program.
    void StartProgram(const std::string& program, const std::string& commandLine,
                      programs::WindowStyle style = programs::WindowStyle::normal);
    /// The same with the command text scrambled, as most programs expect it.
    void StartScrambled(const std::string& program, const std::string& command,
                        programs::WindowStyle style = programs::WindowStyle::normal);
    /// A command's fields joined by "|". A "|" inside a field becomes "/".
    static std::string command(const std::vector<std::string_view>& fields);
    /// The command form of the extension program and the outside tools: the time and the administrator's right stand
    /// before the word.
    std::string stampedCommand(std::string_view word, std::string_view argument, std::string_view kind = "WEB") const;
    /// Opens a page in the extension program's web window, or brings the window of that caption to the front.
    Task<void> ShowWebPage(std::string address, std::string caption, int width, int height);
    /// Opens an address (up to the first "&&") in the user's browser; http and https only, else nothing happens.
    void OpenInBrowser(std::string_view page);
    /// Brings the window with exactly this caption to the front, whichever program of the installation has it.
    Task<bool> ActivateWindow(std::string caption);

    /// A notice of the outside notifier.
    struct AlertPopup {
        std::string name; // of the stock, or empty
        std::string title;
        std::string text;
        std::string details; // a further line
        int seconds = 6;     // how long it stays
        int kind = 0;
        int flag = 0;
    };
    void ShowAlertPopup(const AlertPopup& alert);

    /// Plays a wave file of the fox folder; silent when it isn't there.
    void PlaySound(std::string_view name);
    /// Whether the program is on line: the server is on this machine, or the system has a route to the internet. Sends
    /// nothing.
    bool IsConnected() const;

    // --- Stocks at the outside services, from the join file.

    std::string GetGoogleSymbol(std::string_view name) const; // "NSE:ACC"
    std::string GetYahooSymbol(std::string_view name) const;  // "ACC.NS", with "&" written "%26"

    // --- Scrambling. The command key is `Configuration::commandKey()`.

    /// Three letters of the key for each byte, so any text survives and no separator appears.
    static std::string ScrambleText(std::string_view text, std::string_view key);
    /// An error when `text` was not scrambled with this key.
    static std::string UnscrambleText(std::string_view text, std::string_view key);
    /// One line of the smart-alert file as the scanner encoded it.
    std::string DecodeText(std::string_view line) const;
    /// The live feed's text, with the key that the server gave (`Configuration::encrKey11`).
    static std::string UnscrambleQuotes(std::string text, std::string_view key);

    // --- Texts, time, files.

    /// The minute of the trading day that ends at a clock time written as a number: 916 is 1, 1530 is 375; 0 for times
    /// outside the market's hours.
    static int MinuteIndex(int clockTime);
    static std::string TrimLeadingLF(std::string text); // one only
    static std::string URLEncode(std::string_view text);
    static std::string SQLQuote(std::string_view text);                     // with its apostrophes
    static bool ContainsText(std::string_view text, std::string_view part); // in any case
    static int GetAlignment(std::string_view word);                         // LEFT 0, CENTER 2, else right: 1
    Task<void> WaitSeconds(int seconds);
    double ElapsedMinutes(Moment since) const; // minutes.seconds: 125 seconds are 2.05
    /// Deletes a file, or all that match: the name, but not the folders, may hold `*` and `?`. What can't be deleted
    /// stays.
    static void DeleteFile(const std::string& path);

private:
    bool write(const files::IniEntries& entries, std::string_view section, std::string_view file) const;

    Suite& m_suite;
    bool m_choiceLost = false; // the last choice couldn't be stored, and the user was told
    events::Tasks m_tasks;
};
