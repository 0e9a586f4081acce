#pragma once
// What the windows of this program have in common: a list above a status bar, a database file, and the way their
// commands ask, fail and fetch quotes.

#include "platform/desktop/Window.h"
#include "portfolio/quotes/QuoteService.h"
#include "shared/settings/TellingErrors.h"
#include "shared/windows/list/ListTools.h"
#include "shared/windows/start/Sibling.h"

namespace portfolio {

/// What outlives the windows.
struct Session {
    explicit Session(start::Sibling& program) : sibling(program), quotes(program.suite) {}

    start::Sibling& sibling;
    QuoteService quotes;
};

/// The file that the user chose, else boxDB.mdb in the installation's folder.
std::string chosenDatabase(const Suite& suite);

class ListWindow : public desktop::Window
{
public:
    void StatusText(std::string_view message);
    /// No command and no refresh is under way.
    bool isIdle() const { return m_tasks.idle() && m_refresh.idle(); }

    desktop::ListView* const lv = new desktop::ListView(body());

    /// A window stays with the file that its rows came from, also when another one is chosen meanwhile.
    std::string DatabaseFile;

protected:
    ListWindow(Session& session, std::string section);

    void onUnload() override;
    /// Shows the window and fills it, now and again with each new day's files.
    void showEachDay(desktop::Action fill);
    /// Centres the window, and keeps it within the screen.
    void placeAtFirst(double width, double height);

    box database() const { return box(DatabaseFile); }
    std::int64_t today() const;

    // --- Commands

    /// Runs a command, and tells the user of an error.
    Task<void> run(desktop::Action command);
    /// A member function as the action of a menu line.
    template <class Owner, class Result, class... Parameters, class... Arguments>
    std::function<Task<void>()> does(Result (Owner::*command)(Parameters...), Arguments... arguments)
    {
        return [=, this] { return run([=, this] { return (static_cast<Owner*>(this)->*command)(arguments...); }); };
    }
    /// The same for a command whose errors are told without their number.
    template <class Owner>
    std::function<Task<void>()> doesPlainly(Task<void> (Owner::*command)())
    {
        return [=, this] { return tellingErrors(m_suite, "", (static_cast<Owner*>(this)->*command)()); };
    }
    /// A line that is ticked while a member of the window has this value.
    template <class Member, class Value = bool>
    static desktop::MenuState ticked(const Member& member, Value value = true)
    {
        return {.checked = [&member, value] { return member == value; }};
    }
    /// The same while a timer is on.
    static desktop::MenuState ticked(const events::Timer& timer)
    {
        return {.checked = [&timer] { return timer.enabled(); }};
    }
    /// The stock action with this tag, for the current row.
    std::function<Task<void>()> onStock(std::string_view tag);

    // --- Questions

    /// The user's answer without blanks around it; empty after Cancel.
    Task<std::string> ask(std::string prompt, std::string proposal = {});
    Task<bool> Confirm(std::string prompt);
    /// Asks for a track point from 1 to 5. Returns nothing, after a message, for any other answer.
    Task<std::optional<int>> askTrackPoint();

    // --- Quotes

    /// Starts the refresh unless another one is under way.
    void startRefresh(desktop::Action refresh);
    /// Whether a refresh that repeats itself may go on now. Before the bell and the day's files it waits; once it has
    /// the closing prices, its timer stops. The status bar says so under the name of the refresh.
    Task<bool> isMarketOpen(events::Timer& timer, std::string refresh);
    /// Returns nothing when no quotes came. The status bar says that they are on their way, or why none came.
    Task<std::optional<Quotes>> fetchQuotes(Names names, QuoteCache cache);
    /// Shows why no prices came, and in a window of a past day also that its prices are old.
    void showNoPrices(std::string reason);
    /// Shows the time of the prices, if it is known.
    void showTime(std::string_view pattern, std::optional<Moment> ofPrices);
    /// The time of the prices that the portfolio has stored last: of its quotes, or of the broker's file.
    std::optional<Moment> storedAt() const;
    static constexpr const char* holdingsTimeKey = "holdingsTime"; // empty once quotes have come
    /// Whether the stored prices can be of that time. Those of another database, or of a restored one, may be older.
    bool holdsPricesOf(const std::optional<Moment>& time);
    Task<void> registerUrl(Names names, std::string file);
    /// As `box::SaveInTracker`. The status bar says when some names have no price of a known day.
    void saveInTracker(int point, Names names, Tracker tracker);

    /// The pop-up menu, the double click and the space bar of a window that follows stocks.
    void addStockHandling(desktop::Action refresh);
    Names listedNames() const;
    Names selectedNames() const;

    Session& m_session;
    Suite& m_suite;
    ListTools m_tools;
    events::Tasks m_refresh;
    events::Tasks m_tasks;

private:
    Task<bool> takeNewDay(desktop::Action fill);
    /// Says when the window has become one of a past day.
    Task<void> minutePassed();

    bool m_lacksClose = false; // A repeated refresh saw the market open, and no quotes have come since the close.
    events::Timer m_minute;
    events::Tasks m_day;
};

}
