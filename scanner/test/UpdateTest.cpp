#include <QToolButton>

#include "scanner/database/Tuning.h"
#include "scanner/database/frmSettingsB.h"
#include "scanner/test/Files.h"
#include "scanner/test/Scanner.h"

namespace {

using namespace std::chrono_literals;
using namespace testing;
using server::Fault;

struct Updating : Scanner {
    Updating() { set("DBUPDATESET", "1"); }

    /// The boxes that are no questions.
    std::vector<std::string> update()
    {
        server.clearLog();
        std::vector<std::string> boxes = run("UPDATEDB|NULL");
        std::erase_if(boxes, [](const std::string& text) { return text.ends_with('?'); });
        return boxes;
    }
    void daysLater(int days)
    {
        for (int day = 0; day < days; ++day) {
            server.nextDay();
            server.setTime("16:00");
        }
        startDay();
    }
    auto allFiles() { return priceFiles(suite.config.DBDir()); }

    const std::string daily = path("M&M", interval::daily);
};

TEST_F(Updating, FillsAnEmptyFolderThenChangesNothingThenAddsTheNewDays)
{
    EXPECT_THAT(run("UPDATEDB|NULL"), IsEmpty());
    EXPECT_EQ(allFiles().size(), 19 * 5) << "One stock has never traded";
    EXPECT_THAT(started.rest(), UnorderedElementsAre("zorv ~BUILDOXA2|1", "zorv ~BUILDOXA2|2", "zorv ~BUILDOXA2|3",
                                                     "zorv ~BUILDOXA2|4", "zorv ~BUILDOXA2|5"));
    EXPECT_EQ(setting("doxa"), std::to_string(server::sampleDay - 1));
    EXPECT_EQ(setting("15"), std::to_string(suite.config.Files123CloseTime()));
    EXPECT_EQ(std::stoi(setting("lastUpdated")) / 1440, server::sampleDay) << "By the market's time";
    EXPECT_EQ(setting("Default", "Version"), "1000");

    const auto filled = allFiles();
    EXPECT_THAT(run("UPDATEDB|NULL"), ElementsAre(StartsWith("DB Updated on "), StartsWith("Looks like DB is upto")));
    EXPECT_EQ(allFiles(), filled);

    const std::vector<std::string> before = lines(daily);
    const std::string lastWeek = lines(path("M&M", interval::weekly)).front();
    daysLater(3); // over a weekend
    EXPECT_THAT(update(), IsEmpty());
    const std::vector<std::string> after = lines(daily);
    EXPECT_TRUE(std::equal(after.begin() + 3, after.end(), before.begin()));
    const auto bars = server.market().days(*server.market().find("M&M"), suite.config.DOxa123Date1, 3);
    for (std::size_t i = 0; i < 3; ++i) {
        EXPECT_EQ(dRow::strict(after[i]).idate, bars[i].date);
        EXPECT_EQ(dRow::strict(after[i]).iclose, bars[i].close);
    }
    EXPECT_EQ(lines(path("M&M", interval::weekly))[1], lastWeek);
    EXPECT_EQ(server.count("/190/oxabydate.php"), 4);
    EXPECT_EQ(server.count("/190/getoxa123.php?name=M%26M"), 0) << "Its rows came with those of all stocks";
    EXPECT_EQ(dfile::LastUpdated(path("M&M", 5)), suite.config.Files123CloseTime());
}

TEST_F(Updating, NoToTheQuestionAsksForNothing)
{
    set("lastUpdated", "29160600");
    saysYes = false;
    server.clearLog();
    EXPECT_THAT(run("UPDATEDB|NULL"),
                ElementsAre("DB Updated on 11-Jun-2025 10:00 AM\nAre you sure you want to continue?"));
    EXPECT_EQ(server.count("*"), 0);
}

TEST_F(Updating, OnlyTheChosenIntervalsAndNoMinutesWithoutTheirService)
{
    set("DBUPDATE0", "0");
    suite.config.useYahoo = false;
    EXPECT_THAT(update(), IsEmpty());
    EXPECT_EQ(allFiles().size(), 19);
    EXPECT_THAT(started.rest(), ElementsAre("zorv ~BUILDOXA2|1"));
}

TEST(PriceFiles, WhatCountsAsDamaged)
{
    const std::string newest = "20249,10,12,9,11,0\r\n";
    for (const char* rest : {"", "20248,10,12,9,11,1.5\r\n", "20248,10,12,9,11,1.5"})
        EXPECT_TRUE(scanner::IsValidPriceFile(newest + rest)) << rest;
    for (const char* rest :
         {"20248,10,12,9,11", "20248,10,12,9,11,1,1", "20248,0,12,9,11,1", "20248,10,12,9,0,1", "20249,10,12,9,11,1",
          "20250,10,12,9,11,1", "20248,10,12,9,11,x", "\r\n20248,10,12,9,11,1"})
        EXPECT_FALSE(scanner::IsValidPriceFile(newest + rest)) << rest;
}

TEST_F(Updating, ADamagedFileHealsAndLosesItsCache)
{
    update();
    for (const std::string& file : {daily, path("ACC", 5)}) {
        const std::string sound = files::read(file);
        files::replace(file, sound + "20000,5,5,0,5,1\r\n");
        files::replace(file + ".C", "old");
        EXPECT_THAT(update(), IsEmpty());
        EXPECT_EQ(files::read(file), sound);
        EXPECT_FALSE(files::exists(file + ".C"));
    }
}

TEST_F(Updating, AFileThatCannotBeOpenedIsNotDamaged)
{
    std::filesystem::create_symlink("/proc/self/mem", daily); // Not even root can read it.
    files::replace(daily + ".C", "kept");
    scanner::Tuner().TuneFile(daily);
    EXPECT_TRUE(std::filesystem::is_symlink(daily));
    EXPECT_TRUE(files::exists(daily + ".C"));
}

TEST_F(Updating, AnotherDataVersionCostsAStockItsFilesButAnErrorPageDoesNot)
{
    update();
    files::replace(path("ACC", 1), "29160600,5,5,5,5,1\r\n");
    auto before = allFiles();
    server.fail("/190/in/dbVersion.txt", Fault::body("[Settings]\r\nACC=1001\r\n"));
    EXPECT_THAT(update(), IsEmpty());
    EXPECT_EQ(setting("ACC", "Version"), "1001");
    for (const auto& [file, changed] : allFiles())
        EXPECT_EQ(changed != before[file], text::contains(file, "/ACC.") && !file.ends_with(".1")) << file;

    before = allFiles();
    server.heal();
    server.fail("/190/in/dbVersion.txt", Fault::errorPage());
    EXPECT_THAT(update(), IsEmpty());
    EXPECT_EQ(allFiles(), before);
    EXPECT_EQ(files::readIni(folder / "fire/dbVersion.ini", "Settings", "ACC"), "1001");
}

TEST_F(Updating, OneStockFailsAloneAndTheUserIsTold)
{
    server.fail("/public/chart/ACC.NS", Fault::status(404));
    EXPECT_THAT(update(),
                ElementsAre(StartsWith("DB updated, but 1 stock failed. ACC: The chart service doesn't know")));
    EXPECT_EQ(allFiles().size(), 19 * 5 - 3);
}

TEST_F(Updating, ADeadNetworkEndsItAndTheNextRunCompletes)
{
    server.fail("/public/chart/ACC.NS", Fault::cut());
    EXPECT_THAT(update(), ElementsAre(HasSubstr("no more stocks were asked for")));
    EXPECT_EQ(server.requests("/public/chart/ACC.NS").size(), 10) << "The tries of one stock and interval";
    EXPECT_EQ(server.count("/public/chart/SBIN.NS"), 0);
    EXPECT_EQ(setting("lastUpdated"), "none");

    server.heal();
    EXPECT_THAT(update(), IsEmpty());
    EXPECT_EQ(allFiles().size(), 19 * 5);
}

TEST_F(Updating, RowsOfADayThatAreNoneChangeNoFile)
{
    update();
    const auto before = allFiles();
    daysLater(1);
    server.fail("/190/oxabydate.php", Fault::errorPage());
    EXPECT_THAT(update(), ElementsAre(HasSubstr(" DWOxa(1) UDB(4)")));
    EXPECT_EQ(allFiles(), before);
}

TEST_F(Updating, ClosingItsWindowEndsItWhileItWaits)
{
    server.fail("/190/getoxa123.php?name=ACC", Fault::stall(20s));
    const auto boxes = start(process("UPDATEDB|NULL"));
    ASSERT_TRUE(waitFor([&] { return server.count("/190/getoxa123.php?name=ACC") == 1; }));
    QTest::mouseClick(shown().at(0)->findChild<QToolButton*>(), Qt::LeftButton);
    EXPECT_THAT(answerOf(boxes), IsEmpty());
    EXPECT_THAT(shown(), IsEmpty());
    EXPECT_FALSE(files::exists(path("ACC", interval::daily)));
    EXPECT_THAT(started.rest(), IsEmpty());
}

TEST_F(Scanner, TheFirstUpdateAsksWhatToKeepAndNothingIsBuiltThatIsNotUpdated)
{
    set("DBUPDATE0", "0");
    suite.config.useYahoo = false;
    const auto boxes = start(process("UPDATEDB|NULL"));
    auto& settings = static_cast<scanner::frmSettingsB&>(dialog("DB - Settings"));
    EXPECT_FALSE(settings.chkBuildOxa[0]->Selected());
    settings.chkBuildOxa[0]->click();
    settings.chkUpdateDB[1]->click();
    click(settings, "&OK");
    EXPECT_THAT(answerOf(boxes), IsEmpty());
    for (const auto& [key, value] : {std::pair("DBUPDATE0", "1"),
                                     {"BuildOxa0", "1"},
                                     {"DBUPDATE1", "0"},
                                     {"BuildOxa1", "0"},
                                     {"DBUPDATE2", "none"},
                                     {"DBUPDATESET", "1"}})
        EXPECT_EQ(setting(key), value) << key;
    EXPECT_THAT(started.rest(), ElementsAre("zorv ~BUILDOXA2|2"));
}

TEST_F(Scanner, DeletingAStockLeavesItsSingleMinutesAndStaysInTheDatabase)
{
    for (int interval : {1, 2, 5, 15, interval::daily, interval::weekly})
        for (const char* ending : {"", ".C"})
            files::replace(path("M&M", interval) + ending, "x");
    EXPECT_THAT(run("DELETEDB|M&M"), ElementsAre("DB Files for M&M has been deleted successfully"));
    EXPECT_THAT(files::list(folder / "DB4/M"), SizeIs(2));

    files::replace(folder / "fox/own.doxa", "x");
    for (const char* command : {"DELETEDB|../../fox/own", "DELETEDB|", "DELETEDB"})
        EXPECT_THAT(run(command), ElementsAre(EndsWith("(5)"))) << command;
    EXPECT_TRUE(files::exists(folder / "fox/own.doxa"));
}

}
