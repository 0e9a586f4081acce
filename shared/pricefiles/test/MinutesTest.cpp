// The minute files, and how bars of the chart service join what is there.

#include <QCoreApplication>
#include <gmock/gmock.h>

#include "platform/text/Text.h"
#include "shared/pricefiles/ChartBars.h"
#include "shared/pricefiles/test/PriceFolder.h"
#include "shared/stock/BarFrame.h"
#include "testing/Waiting.h"

namespace {

using events::runToEnd;
using server::Fault;

constexpr std::int64_t open = 20250 * 1440 + 555; // 09:15

/// Rows as "minute of the day,open,high,low,close,volume", joined by blanks; minute 1 ends at 09:16.
std::vector<dRow> rowsOf(std::string_view text)
{
    std::vector<dRow> rows;
    for (std::string_view line : text::split(text, " ")) {
        rows.push_back(dRow::strict(line));
        rows.back().idate += open;
    }
    return rows;
}

std::string textOf(const drows& rows)
{
    std::string text;
    for (dRow row : rows) {
        row.idate -= open;
        text += (text.empty() ? "" : " ") + row.Record();
    }
    return text;
}

struct Minutes : testing::Test, PriceFolder {
    drows filled(std::string_view text)
    {
        drows rows(suite);
        for (const dRow& row : rowsOf(text))
            rows.Add(row);
        return rows;
    }
};

TEST_F(Minutes, RepliesBecomeBarsStampedAtTheirEnd)
{
    const std::string reply =
        R"({"meta":{"x":1},"timestamp":[1749613500,1749614400,1749615300],"indicators":{"quote":[)"
        R"({"open":[10.005,null,12],"high":[11,null,null],"low":[9,null,null],)"
        R"("close":[10.5,null,13],"volume":[100,null,5000000000]}]}})";
    const auto row = [&](int minutes, std::size_t i) {
        dRow result = readChart(reply, minutes, suite.config).at(i);
        result.idate -= open;
        return result.Record();
    };
    EXPECT_EQ(readChart(reply, 15, suite.config).size(), 2U);
    EXPECT_EQ(row(15, 0), "15,10.01,11,9,10.5,100");
    EXPECT_EQ(row(15, 1), "45,12,13,12,13,5000000000");
    const std::pair<int, std::string> stamps[] = {{1, "1,"}, {2, "1,"}, {5, "5,"}, {interval::daily, "0,"}};
    for (const auto& [minutes, stamp] : stamps)
        EXPECT_THAT(row(minutes, 0), testing::StartsWith(stamp));

    EXPECT_TRUE(readChart(text::replace(reply, "10", "null"), 15, suite.config).size() == 1);
    EXPECT_THROW(readChart(text::replace(reply, "\"low\"", "\"lows\""), 15, suite.config), Error);
    EXPECT_THROW(readChart(text::replace(reply, "[9,null,null]", "[9]"), 15, suite.config), Error);
    EXPECT_THROW(readChart("<html>", 15, suite.config), Error);
    EXPECT_THROW(readChart(reply, 30, suite.config), Error) << "Nobody knows its dates";
}

TEST_F(Minutes, BarsJoinTheRowsThatAreThere)
{
    struct Case {
        const char* rows;
        const char* bars;
        const char* expected;
    };
    const Case cases[] = {
        {"", "5,1,2,1,2,10 10,2,3,2,3,10", "5,1,2,1,2,10 10,2,3,2,3,10"},
        {"5,1,2,1,2,10 10,2,3,2,3,10", "10,2,4,2,4,20 15,1,1,1,1,5", "5,1,2,1,2,10 10,2,4,2,4,20 15,1,1,1,1,5"},
        // older than the last row
        {"10,2,3,2,3,10", "5,9,9,9,9,9", "10,2,3,2,3,10"},
        // without volume: only the first bar counts, older ones never
        {"", "5,1,2,1,2,0 10,2,3,2,3,0 15,1,1,0.5,1,0", "5,1,3,0.5,1,0"},
        {"10,2,3,2,3,10", "5,9,9,9,9,1 6,9,9,9,9,0", "10,2,3,2,3,10"},
        // the next day's first bar is no part of this day
        {"375,2,3,2,3,10", "375,2,3,2,3,10 1441,5,5,5,5,0 1446,6,6,6,6,1",
         "375,2,3,2,3,10 1441,5,5,5,5,0 1446,6,6,6,6,1"},
    };
    for (const Case& c : cases) {
        drows rows = filled(c.rows);
        addBars(rows, rowsOf(c.bars), false);
        EXPECT_EQ(textOf(rows), c.expected) << c.bars;
    }
    drows index = filled("");
    addBars(index, rowsOf("5,1,2,1,2,0 10,2,3,2,3,0"), true);
    EXPECT_EQ(index.Count(), 2);
}

TEST_F(Minutes, ADayIsBuiltFromItsMinutes)
{
    const std::pair<const char*, const char*> cases[] = {
        {"1,1,2,1,2,1 2,2,5,2,2,1 3,2,2,0.5,2,1 4,2,2,2,2,1 5,2,3,2,3,1 6,7,7,7,7,7 7,7,7,7,7,7", " 5,1,5,0.5,3,5"},
        {"2,1,2,1,2,1 4,2,2,2,2,1 7,7,7,7,7,7 10,8,8,8,8,8", " 5,1,2,1,2,2 10,7,8,7,8,15"}, // quiet minutes
        {"1,1,2,1,2,1", ""},
    };
    const std::string yesterday = "-1065,1,1,1,1,1"; // its last bar
    for (const auto& [minutes, today] : cases) {
        drows rows = filled(yesterday + " 5,9,9,9,9,9 10,9,9,9,9,9");
        rebuildDay(rows, filled(minutes), 5, suite.config, 0);
        EXPECT_EQ(textOf(rows), yesterday + today);
        rebuildDay(rows, filled(""), 5, suite.config, 0); // No answer is no reason to drop the day.
        EXPECT_EQ(textOf(rows), yesterday + today);
    }
}

/// The whole market, since stocks without a trade in some minutes make the difference.
struct GrowingFiles : testing::Test, PriceFolder {
    GrowingFiles() : PriceFolder(server::Options())
    {
        for (const server::Stock& stock : server.market().stocks()) {
            const std::vector<server::Bar> day = server.market().minutes(stock, server::sampleDay);
            const auto quiet = [](const server::Bar& bar) { return bar.volume == 0; };
            if (!stock.index && names.size() < 10 && std::any_of(day.begin(), day.end(), quiet))
                names.push_back(stock.name);
        }
    }
    /// What the files hold, by path, after an update of each.
    std::map<std::string, std::string> updateAll()
    {
        std::map<std::string, std::string> texts;
        for (const std::string& name : names) {
            file.iname(name);
            for (const int minutes : {15, 5, 2, 1}) {
                runToEnd(file.Update(minutes));
                texts[file.FilePath(minutes)] = files::readOrEmpty(file.FilePath(minutes));
            }
        }
        return texts;
    }

    std::vector<std::string> names{"ACC", std::string(server::names::nifty), std::string(server::names::young),
                                   std::string(server::names::neverTraded), std::string(server::names::quietToday)};
};

TEST_F(GrowingFiles, EndTheDayLikeFreshOnes)
{
    updateAll();
    server.setTime("13:07");
    updateAll();
    file.iname("ACC");
    EXPECT_EQ(dfile::LastUpdated(file.FilePath15()), open + 225); // The bar of 13:15 isn't complete.
    server.setTime("15:31");
    const std::map<std::string, std::string> grown = updateAll();
    for (const auto& [path, text] : grown)
        files::remove(path);
    for (const auto& [path, text] : updateAll())
        EXPECT_TRUE(grown.at(path) == text) << path;

    file.iname("ACC");
    const std::pair<int, std::size_t> sizes[] = {{15, 501}, {5, 501}, {2, 501}, {1, 375}};
    server.clearLog();
    for (const auto& [minutes, size] : sizes) {
        EXPECT_EQ(lines(file.FilePath(minutes)).size(), size) << minutes;
        EXPECT_EQ(dfile::LastUpdated(file.FilePath(minutes)), suite.config.Files123CloseTime());
        runToEnd(file.Update(minutes));
    }
    EXPECT_TRUE(server.requests().empty());
}

TEST_F(GrowingFiles, HoldInEachBarTheTradesOfItsOwnMinutes)
{
    file.iname("ACC");
    const std::vector<server::Bar> day = server.market().minutes(*server.market().find("ACC"), server::sampleDay);
    for (const BarFrame& frame : chartFrames) {
        const std::size_t length = std::size_t(frame.interval);
        if (!isIntraday(frame.interval))
            continue;
        SCOPED_TRACE(frame.interval);
        for (const char* time : {"13:07", "15:31"}) {
            server.setTime(time);
            runToEnd(file.Update(frame.interval));
        }
        drows rows(suite);
        rows.LoadFileForChart(file.FilePath(frame.interval), 1);
        ASSERT_EQ(std::size_t(rows.Count()), (day.size() + length - 1) / length);
        for (std::size_t i = 0; i < day.size(); i += length) {
            server::Bar bar = day[i];
            for (std::size_t next = i + 1; next < std::min(i + length, day.size()); ++next)
                bar = joined(bar, day[next]);
            const dRow& row = rows.Item(int(i / length) + 1);
            ASSERT_EQ(row.idate, std::min(open + std::int64_t(i) + frame.toDate, open + 375));
            ASSERT_EQ(std::tuple(row.iclose, row.ivolume), std::tuple(bar.close, double(bar.volume)));
        }
    }
}

TEST_F(GrowingFiles, HoldTheDaysLastBarOnlyWhenItIsOver)
{
    for (const char* time : {"15:17", "15:27", "15:28", "15:29"}) {
        server.setTime(time);
        updateAll();
    }
    server.setTime("16:00");
    const std::map<std::string, std::string> grown = updateAll();
    for (const auto& [path, text] : grown)
        files::remove(path);
    for (const auto& [path, text] : updateAll()) {
        EXPECT_TRUE(grown.at(path) == text) << path;
        EXPECT_LE(dfile::LastUpdated(path), suite.config.Files123CloseTime()) << path;
    }
}

TEST_F(Minutes, SeveralWindowsAskForOneFileAsOftenAsEachAlone)
{
    server.speed(60);
    for (const int minutes : {15, 5, 2}) {
        SCOPED_TRACE(minutes);
        file.iname("ACC");
        server.clearLog();
        runToEnd(file.Update(minutes));
        const int alone = server.count("/public/chart/ACC.NS");
        files::remove(file.FilePath(minutes));
        server.clearLog();
        events::Tasks windows;
        for (int i = 0; i < 4; ++i)
            windows.start(file.Update(minutes));
        waitFor([&] { return windows.idle(); });
        EXPECT_EQ(server.count("/public/chart/ACC.NS"), 4 * alone);
    }
}

TEST_F(Minutes, AnUpdateTakesWhatAnotherProgramWroteMeanwhile)
{
    server.setTime("13:07");
    file.iname("ACC");
    runToEnd(file.Update(5));
    const std::string path = file.FilePath(5);
    server.setTime("13:22");
    events::Tasks window;
    window.start(file.Update(5));
    std::vector<std::string> rows = files::lines(path, files::EmptyLines::skip);
    std::string& adjusted = rows[200]; // of another day
    adjusted.replace(adjusted.find(','), std::string::npos, ",1,1,1,1,1");
    files::replaceLines(path, rows);
    waitFor([&] { return window.idle(); });
    EXPECT_THAT(files::lines(path, files::EmptyLines::skip), testing::Contains(adjusted));
    EXPECT_GT(dfile::LastUpdated(path), open + 235);
}

TEST_F(Minutes, TheComputersClockDoesNotEndTheDay)
{
    server.setTime("15:20");
    ASSERT_TRUE(runToEnd(suite.config.Start()));
    suite.config.FlushIni();
    files::writeIni(iniFile(), "Settings", {{"iniLocalTime", ""}, {"ServerTime", std::to_string(open + 500)}});
    Suite byHand(root(), clock); // as long after the main program's end
    byHand.config.GetIniSettings();
    dfile itsFile(byHand);
    itsFile.iname("ACC");
    runToEnd(itsFile.Update15());
    EXPECT_EQ(dfile::LastUpdated(itsFile.FilePath15()), open + 360);
}

/// A reply of the chart service with bars that begin at those minutes of the day.
std::string replyOf(std::string_view bars)
{
    std::string columns[6];
    for (dRow bar : rowsOf(bars)) {
        bar.idate = bar.idate * 60 - 19800;
        const std::string line = bar.Record();
        for (int i = 0; i < 6; ++i)
            columns[i].append(columns[i].empty() ? "" : ",").append(text::piece(line, ',', i));
    }
    return R"({"timestamp":[)" + columns[0] + R"(],"open":[)" + columns[1] + R"(],"high":[)" + columns[2] +
           R"(],"low":[)" + columns[3] + R"(],"close":[)" + columns[4] + R"(],"volume":[)" + columns[5] + "]}";
}

const std::string noBars = R"({"chart":{"result":[{"meta":{},"indicators":{"quote":[{}]}}],"error":null}})";

TEST_F(Minutes, WhatTheServiceSaysBesideItsBars)
{
    struct Case {
        const char* stock;
        const char* time;
        int minutes;
        std::string bars;
        std::string singleMinutes;
        const char* expected;
    };
    const Case cases[] = {
        // the official close, as an entry at 15:30
        {"^NIFTY", "16:00", 15, replyOf("360,5,6,4,5,0 375,7,7,7,7,0"), noBars, "375,5,7,4,7,0"},
        {"^NIFTY", "16:00", 1, replyOf("374,5,6,4,5,0 375,7,7,7,7,0"), noBars, "375,5,7,4,7,0"},
        // the newest price, as an entry of its own moment
        {"ACC", "16:00", 15, replyOf("300,5,5,5,5,9 307,7,7,7,7,0"), noBars, "315,5,7,5,7,9"},
        {"ACC", "16:00", 15, replyOf("300,5,5,5,5,9 337,7,7,7,7,3"), noBars, "315,5,5,5,5,9 345,7,7,7,7,3"},
        // in the minute of the close the day's last bar isn't over
        {"ACC", "15:30", 15, replyOf("345,5,5,5,5,9 360,5,6,4,5,9"), noBars, "360,5,5,5,5,9"},
        {"ACC", "15:31", 15, replyOf("345,5,5,5,5,9 360,5,6,4,5,9"), noBars, "360,5,5,5,5,9 375,5,6,4,5,9"},
        // no single minutes are no reason to lose the longer bars
        {"ACC", "10:30", 15, replyOf("0,5,6,4,5,9"), noBars, "15,5,6,4,5,9"},
        // the last trade was at 15:22, or at 11:02
        {"ACC", "16:00", 5, replyOf("365,5,5,5,5,9"), replyOf("367,5,5,5,5,9"), "370,5,5,5,5,9"},
        {"ACC", "11:30", 15, replyOf("105,5,5,5,5,9"), replyOf("107,5,5,5,5,9"), "120,5,5,5,5,9"},
    };
    for (const Case& c : cases) {
        server.heal();
        server.setTime(c.time);
        ASSERT_TRUE(runToEnd(suite.config.Start()));
        file.iname(c.stock);
        const std::string page = "/public/chart/" + suite.common.GetYahooSymbol(c.stock) + "?interval=";
        server.fail(page + std::to_string(c.minutes) + "m", Fault::body(c.bars));
        if (c.minutes != 1)
            server.fail(page + "1m", Fault::body(c.singleMinutes));
        files::remove(file.FilePath(c.minutes));
        EXPECT_FALSE(errorOf(file.Update(c.minutes))) << c.expected;
        drows rows(suite);
        rows.LoadFile(file.FilePath(c.minutes));
        EXPECT_EQ(textOf(rows), c.expected);
    }
}

TEST_F(Minutes, AnAnswerIsNoDeadNetwork)
{
    file.iname("ACC");
    using Cause = UpdateError::Cause;
    const std::tuple<int, int, Cause> cases[] = {
        {400, 2, Cause::stock}, {422, 2, Cause::stock}, {429, 10, Cause::busy}, {503, 10, Cause::busy}};
    for (const auto& [status, requests, cause] : cases) {
        server.heal();
        server.clearLog();
        server.fail("/public/chart/ACC.NS", Fault::status(status));
        EXPECT_EQ(errorOf(file.Update(15))->cause(), cause) << status;
        EXPECT_EQ(server.count("/public/chart/ACC.NS"), requests) << status;
    }
}

TEST_F(Minutes, OnlyBusyAnswersInARowAreADeadNetwork)
{
    using enum UpdateError::Cause;
    constexpr auto well = std::nullopt;
    const std::pair<std::vector<std::optional<UpdateError::Cause>>, bool> cases[] = {
        {{busy, busy, busy}, true},
        {{busy, busy, well, busy, busy}, false},
        {{busy, busy, stock, busy, busy}, false},
        {{stock, network}, true},
    };
    for (const auto& [answers, isDead] : cases) {
        DeadNetwork asked;
        bool isSeen = false;
        for (const auto& answer : answers)
            isSeen |= asked.isSeenAfter(answer);
        EXPECT_EQ(isSeen, isDead) << answers.size();
    }
}

TEST_F(Minutes, AFailureIsLoggedUnderTheProgramsOwnName)
{
    QCoreApplication::setApplicationName(QStringLiteral("Brackmoor")); // as in every program
    file.iname("UNKNOWN");
    EXPECT_TRUE(errorOf(file.Update(15)));
    runToEnd(suite.request.backgroundDone(60));
    EXPECT_THAT(server.logLines(), testing::Contains(testing::HasSubstr("shared_pricefiles_test - Update15 - Error")));
}

TEST_F(Minutes, AFailedUpdateChangesNothingAndSaysSo)
{
    file.iname("ACC");
    const std::string yesterday = std::to_string(suite.config.Files123CloseTime() - 1440) + ",1,2,1,2,3\r\n";
    for (const std::string& text : {yesterday, std::string("damaged")}) {
        for (const int minutes : {15, 5, 2, 1}) {
            files::replace(file.FilePath(minutes), text);
            server.heal();
            // The second answer of an update of 15 or 5 minutes is the one that fails.
            server.fail("/public/chart/ACC.NS?interval=" + std::string(minutes >= 5 ? "1m" : ""), Fault::errorPage());
            EXPECT_EQ(errorOf(file.Update(minutes))->cause(), UpdateError::Cause::stock);
            EXPECT_EQ(files::read(file.FilePath(minutes)), text);
        }
    }
    server.stop();
    EXPECT_EQ(errorOf(file.Update(15))->cause(), UpdateError::Cause::network);
    EXPECT_EQ(files::read(file.FilePath(15)), "damaged");

    server.start();
    server.heal();
    server.clearLog();
    file.iname("UNKNOWN"); // The service says so at once: asking again would hold up a loop over all stocks.
    EXPECT_EQ(errorOf(file.Update(15))->cause(), UpdateError::Cause::stock);
    EXPECT_EQ(server.count("/public/chart/UNKNOWN.NS"), 2);
}

TEST_F(Minutes, AFileThatIsTooFarBehindBeginsAnew)
{
    file.iname("ACC");
    files::replace(file.FilePath15(), std::to_string(suite.config.Files123CloseTime() - 61 * 1440) + ",1,2,1,2,3\r\n");
    runToEnd(file.Update15());
    EXPECT_EQ(server.count("/public/chart/ACC.NS?range=60d&interval=15m"), 1);
    EXPECT_THAT(files::read(file.FilePath15()), testing::Not(testing::HasSubstr(",1,2,1,2,3")));
}

TEST_F(Minutes, OtherBarsOfTheServices)
{
    file.iname("ACC");
    drows days(suite);
    runToEnd(file.RefreshGRows(days, interval::daily, 5));
    EXPECT_EQ(days.Count(), 5);
    EXPECT_EQ(days.LastRow().day(), server::sampleDay);

    const drows minutes = runToEnd(file.GetOneMinRows(1.4));
    EXPECT_EQ(minutes.LastUpdated(), open + 75);

    drows old(suite);
    runToEnd(file.RefreshGRows_OLD(old, 15, 1));
    EXPECT_EQ(old.LastUpdated(), open + 75 - 10957 * 1440);
    EXPECT_EQ(old.LastRow().iclose, minutes.LastRow().iclose);
    EXPECT_EQ(old.Item(1).iopen, minutes.Item(1).iopen);
    EXPECT_EQ(runToEnd(file.GetGPrice()), minutes.LastRow().iclose);
}

}
