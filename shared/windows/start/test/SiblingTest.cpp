#include <QTimer>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "platform/desktop/Window.h"
#include "platform/programs/Programs.h"
#include "shared/stock/Scripts.h"
#include "shared/windows/start/Sibling.h"
#include "testing/Installation.h"
#include "testing/Recorder.h"

namespace {

using namespace start;
using testing::ElementsAre;
using testing::IsEmpty;

/// Tells its word and the stocks that it found.
Task<void> report(Sibling& sibling, Command command)
{
    std::string found = command.text(0);
    for (const Script& record : sibling.scripts)
        found += " " + record.iName;
    co_await sibling.suite.tell(found);
}

Task<void> reportNumber(Sibling& sibling, Command command)
{
    co_await sibling.suite.tell(std::to_string(command.number(2)));
}

std::vector<std::string> chartCaptions(const Command& command)
{
    return {command.text(1) + " - LIVE", command.text(1)};
}

constexpr Word words[] = {
    {.word = "NONE", .run = report},
    {.word = "ONE", .stocks = Stocks::named, .run = report, .captions = chartCaptions},
    {.word = "NAMES", .stocks = Stocks::names, .run = report, .loading = "Opening..."},
    {.word = "ALL", .stocks = Stocks::all, .run = report},
    {.word = "NUMBER", .run = reportNumber},
};

constexpr Program plain{.name = "plain", .form = Form::plain, .words = words, .alreadyRunning = "Already opened"};
constexpr Program scrambled{.name = "scrambled", .form = Form::scrambled, .words = words, .errorHasStep = true};
constexpr Program stamped{.name = "stamped", .form = Form::stamped, .words = words, .errorPrefix = "1."};

struct Starting : testing::Test, Installation {
    Starting() { writeStocks(sender.config.DailyFile(), {"ACC", "M&M"}); }

    static void writeStocks(const std::string& path, std::vector<std::string> names)
    {
        for (std::string& name : names)
            name += ",100,110,90,105,1";
        files::replaceLines(path, names);
    }

    /// One run of a program: the texts of its boxes, behind a "!" when it failed.
    std::string boxesOf(const Program& program, std::string command)
    {
        Suite suite(root(), realClock);
        programs::Programs siblings(realClock, root(), std::string(program.name));
        suite.siblings = &siblings;
        NotingScreen& screen = NotingScreen::install(suite);
        Scripts scripts(suite);
        Sibling sibling(suite, scripts);
        if (program.form != Form::plain)
            command = Common::ScrambleText(command, suite.config.commandKey());

        std::string result = events::runToEnd(serve(sibling, program, command)) ? "" : "!";
        for (const MessageBox& box : screen.boxes)
            result += box.text;
        userId = suite.config.UID;
        return result;
    }

    events::SystemClock realClock;
    Suite sender{root(), clock};
    std::string userId;
};

TEST_F(Starting, AWordGetsItsArgumentsAndTheStocksThatItReads)
{
    const struct {
        const Program& program;
        const char* command;
        const char* boxes;
    } cases[] = {
        {scrambled, "NONE|NULL", "NONE"},
        {scrambled, "ONE|M&M|5", "ONE M&M"},
        {scrambled, "ALL", "ALL ACC M&M"},
        {scrambled, "NUMBER|ACC|14.6", "15"},
        {scrambled, "all|NULL", ""},
        {scrambled, "ONE", "!The command is incomplete.(3)"},
        {scrambled, "NUMBER|ACC", "!The command is incomplete.(5)"},
        {plain, "NAMES", "NAMES ACC M&M"},
        {plain, "NAMES|0", ""},
        {plain, "NAMES ", ""},
        {stamped, "2412261030|0|NUMBER|ABCD|30|0", "30"},
        {stamped, "2412261030|0|ALL|https://a.example/|WEB", "ALL ACC M&M"},
        {stamped, "2412261030|0|NONE|ABCD", "!1.The command is incomplete."},
    };
    for (const auto& row : cases)
        EXPECT_EQ(boxesOf(row.program, row.command), row.boxes) << row.command;
    EXPECT_THAT(boxesOf(scrambled, "NUMBER|ACC|five"), testing::StartsWith("!"));
}

TEST_F(Starting, WithoutDataFilesNoWorkIsDoneOnNoStocks)
{
    files::remove(sender.config.DailyFile());
    EXPECT_THAT(boxesOf(scrambled, "ALL|NULL"), testing::StartsWith("!The data files"));
    EXPECT_EQ(boxesOf(plain, "NAMES"), "NAMES");
}

TEST_F(Starting, FilesThatCameWithTheCommandAreUsedOnceAndOnlyFromTheDataFolder)
{
    writeStocks(folder / "fire/30.d.in", {"TCS"});
    files::replace(folder / "fire/30.w.in", "");
    EXPECT_EQ(boxesOf(stamped, "2412261030|0|ALL|30|WEB|0"), "ALL TCS");
    EXPECT_THAT(files::list(folder / "fire", "*.in"), IsEmpty());

    writeStocks(folder / "fox/own.d.in", {"TCS"});
    EXPECT_EQ(boxesOf(stamped, "2412261030|0|ALL|../fox/own|WEB|0"), "ALL ACC M&M");
    EXPECT_TRUE(files::exists(folder / "fox/own.d.in"));
}

TEST_F(Starting, AWindowThatIsOpenComesToTheFrontInstead)
{
    programs::Programs other(realClock, root(), "scrambled");
    other.onRaise = [](const std::string& caption) { return caption == "ACC"; };
    EXPECT_EQ(boxesOf(scrambled, "ONE|ACC|5"), "");
    EXPECT_EQ(boxesOf(scrambled, "ONE|M&M|5"), "ONE M&M");
}

TEST_F(Starting, AWindowOfAPastDayDoesNotTakeTheNewOnesPlace)
{
    sender.config.Files123Date = 20250;
    sender.config.ServerTime = 20250 * 1440 + 600;
    Scripts scripts(sender);
    const Sibling sibling(sender, scripts);
    const auto window = desktop::makeWindow<desktop::Window>();
    window->load();
    window->setCaption("ACC");
    const auto nextDay = [&] { sender.config.ServerTime += 1440; };

    EXPECT_TRUE(sibling.raise("ACC"));
    nextDay();
    EXPECT_TRUE(sibling.raise("ACC")) << "It shows no prices";
    scripts.Add("ACC", "ACC");
    EXPECT_FALSE(sibling.raise("ACC"));

    sender.config.ServerTime -= 1440;
    EXPECT_TRUE(sibling.raise("ACC"));
    clock.set(clock.now() + std::chrono::hours(20));
    EXPECT_FALSE(sibling.raise("ACC")) << "Asleep over night, and the server hasn't told the day yet";
    window->unload();
}

TEST_F(Starting, OnlyTheFirstStartOfASingleProgramTakesTheValuesOfTheDay)
{
    sender.config.UID = "4711";
    sender.config.FlushIni();
    {
        programs::Programs first(realClock, root(), "plain");
        ASSERT_TRUE(first.first());
        EXPECT_EQ(boxesOf(plain, "NONE"), "Already opened");
        EXPECT_EQ(boxesOf(plain, ""), "");
    }
    EXPECT_EQ(boxesOf(plain, "NONE"), "NONE");
    EXPECT_EQ(userId, "4711");
}

TEST_F(Starting, ASingleProgramOfAPastDayMakesWay)
{
    struct Leaving : desktop::Window {
        explicit Leaving(programs::Programs& program) : m_program(program) {}
        void onUnload() override
        {
            QTimer::singleShot(0, [this] { m_program.leave(); });
        }
        programs::Programs& m_program;
    };
    programs::Programs first(realClock, root(), "plain");
    ASSERT_TRUE(first.first());
    sender.config.Files123Date = 20250;
    sender.config.ServerTime = 20250 * 1440 + 600;
    Scripts scripts(sender);
    scripts.Add("ACC", "ACC");
    Sibling sibling(sender, scripts);
    first.onRaise = [&](const std::string& caption) { return caption == placeOf(plain) && sibling.makeWay(); };
    Leaving window(first);
    window.load();

    EXPECT_EQ(boxesOf(plain, "NONE"), "Already opened");
    sender.config.ServerTime += 1440;
    EXPECT_EQ(boxesOf(plain, "NONE"), "NONE");
    EXPECT_TRUE(window.isUnloaded());
}

TEST_F(Starting, AProgramThatFollowsGoesOnWithTheNextDaysFiles)
{
    using namespace std::chrono_literals;
    const auto announce = [&](std::int64_t day) {
        files::writeIni(iniFile(), "Settings",
                        {{"Files123Date", std::to_string(day)}, {"DOxa123Date1", std::to_string(day - 1)}});
    };
    announce(20250);
    Suite suite(root(), clock);
    suite.config.GetIniSettings();
    suite.config.ServerTime = 20250 * 1440 + 600;
    Scripts scripts(suite);
    scripts.LoadFiles();
    Sibling sibling(suite, scripts);
    int filled = 0;
    bool fails = true;
    const auto fill = [](int& count, const bool& isFailing) -> Task<bool> {
        if (++count == 1)
            throw Error(errors::network, "");
        co_return !isFailing;
    };
    events::Tasks tasks;
    tasks.start(sibling.fillEachDay([&] { return fill(filled, fails); }));
    clock.advance(10min);
    EXPECT_EQ(filled, 0);

    announce(20251);
    writeStocks(suite.config.DailyFile(), {"ACC", "M&M", "SBIN"});
    clock.advance(10s);
    EXPECT_EQ(filled, 1);
    EXPECT_EQ(suite.config.DOxa123Date1, 20250);
    EXPECT_EQ(scripts.Count(), 3);
    clock.advance(59s);
    EXPECT_EQ(filled, 1);
    clock.advance(1min);
    EXPECT_EQ(filled, 2);
    fails = false;
    clock.advance(10min);
    EXPECT_EQ(filled, 3);
}

TEST_F(Starting, NoCommandStartsTheMainProgram)
{
    EXPECT_EQ(boxesOf(scrambled, ""), ""); // The main program isn't there to be started.
    Recorder recorder(sender, {sender.config.BrackmoorExe()});
    for (const Program* program : {&plain, &scrambled, &stamped})
        EXPECT_EQ(boxesOf(*program, ""), "");
    EXPECT_THAT(recorder.rest(), ElementsAre("Brackmoor", "Brackmoor"));
}

}
