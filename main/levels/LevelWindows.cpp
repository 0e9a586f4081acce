#include "main/levels/LevelWindows.h"

#include "main/alerts/AlertDesk.h"
#include "main/commands/Lines.h"
#include "main/hooks/Hooks.h"
#include "platform/files/Files.h"
#include "platform/text/Error.h"
#include "shared/stock/Scripts.h"

namespace {

constexpr int inThreeDays = 3; // of the alert dialog's choices
constexpr const char* oops = "Oops, some error occured. ";

}

LevelWindows::LevelWindows(Program& program) : m_program(program)
{
    program.actions.set("EI", [this](std::string name) { return ShowIndicators(std::move(name)); });
    program.actions.set("EG", [this](std::string name) { return ShowGannSquareOf9(std::move(name)); });
    program.hooks.words["IC"] = [this](const CommandFields& fields) { return ShowIndicators(fields.text(1)); };
    program.hooks.words["GANN"] = [this](const CommandFields& fields) { return ShowGannSquareOf9(fields.text(1)); };
    program.hooks.newFiles.add([this] { followTheDay(); });
    program.hooks.opened.add([this] { followTheDay(); });
    program.hooks.clockShown.add([this] { followTheDay(); });

    program.hooks.menus.add({
        {0, "mnuChart", "C&hart"},
        {1, "mnuChartDailyIndicators", "Excel    -     &Indicators", "F3", forSelected(program, "EI")},
        {1, "mnuChartDailyGannSquareOf9", "Excel    -     Gann Square Of 9", "F4", forSelected(program, "EG")},
    });
}

Task<void> LevelWindows::ShowIndicators(std::string name)
{
    return tellingErrors(m_program.suite, oops, open(Kind::indicators, std::move(name)));
}

Task<void> LevelWindows::ShowGannSquareOf9(std::string name)
{
    if (m_gannSeries.empty() && !files::exists(m_program.suite.config.GannFile()))
        return m_program.suite.tell("Gann Square Of 9 Series not found. Please update the files and try again");
    return tellingErrors(m_program.suite, oops, open(Kind::gann, std::move(name)));
}

std::vector<PriceLevel> LevelWindows::levelsOf(Kind kind, const std::string& name) const
{
    const Script& record = m_program.scripts.Item(name);
    return kind == Kind::gann ? gannLevels(record, m_gannSeries) : indicatorLevels(record);
}

Task<void> LevelWindows::open(Kind kind, std::string name)
{
    Program& program = m_program;
    if (kind == Kind::gann && m_gannSeries.empty())
        m_gannSeries = readGannSeries(program.suite.config.GannFile());
    const std::string stock = program.scripts.Item(name).iName;
    const std::string caption = stock + (kind == Kind::gann ? " - Gann Square Of 9" : ": Excel - Indicators");
    if (desktop::raiseByCaption(caption))
        co_return;

    auto window = desktop::makeWindow<frmIndicators>(program.suite, program.scripts, program.actions, kind, stock,
                                                     levelsOf(kind, stock));
    window->setCaption(caption);
    window->addAlert = [&program, stock](double price, std::string message, desktop::Window* owner) {
        return program.alertDesk.AddNew(stock, price, std::move(message), inThreeDays, owner);
    };
    // A trade at a level is one like those that the other programs ask for.
    window->trade = [&program, stock](std::string side, double price) {
        return program.hooks.words.at(side).await(
            CommandFields(Common::command({side, stock, text::fromNumber(price), ""})));
    };
    std::erase_if(m_opened, [](const Opened& opened) { return !opened.window; });
    m_opened.push_back({window, kind, stock, program.suite.config.Files123Date});
    window->toFront();
    program.suite.common.PostServerLog(
        (kind == Kind::gann ? "Alert - GannSeries - " : "Alerts - Indicator Levels - ") + name, 5);
}

/// A window from before the new day's files would show today's price among yesterday's pivots, and one from the morning
/// the morning's high and low.
void LevelWindows::followTheDay()
{
    const std::int64_t today = m_program.suite.config.Files123Date;
    for (Opened& opened : m_opened) {
        if (!opened.window)
            continue;
        const bool newDay = std::exchange(opened.day, today) != today;
        try {
            if (newDay)
                opened.window->takeLevels(levelsOf(opened.kind, opened.stock));
            else
                opened.window->moveLevels(m_program.scripts.Item(opened.stock));
        } catch (const Error&) {
            opened.window->unload(); // The new files have no such stock, or no price of it.
        }
    }
}
