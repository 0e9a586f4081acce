#include <QLineEdit>

#include "scanner/test/Scanner.h"
#include "shared/pricefiles/tables/CRows.h"

namespace {

using namespace testing;

struct Building : Scanner {
    Building()
    {
        set("DBUPDATESET", "1");
        run("UPDATEDB|NULL");
    }

    /// Builds through the dialog, in which `choose` may change something first.
    std::vector<std::string> build(const std::function<void(desktop::Window&)>& choose = {})
    {
        const auto boxes = start(process("BUILDOXA|NULL"));
        desktop::Window& window = dialog("Build Excel Charts");
        if (choose)
            choose(window);
        click(window, "Start Building");
        return answerOf(boxes);
    }

    /// The cache's newest rows are those of a table that is computed from the price file.
    void expectSoundCache(int rows)
    {
        CRows cached(scripts.market()), fresh(scripts.market());
        cached.LoadFileC(cache, 500);
        fresh.tp.SetBuildParameters();
        fresh.Load(daily, 500);
        ASSERT_GE(cached.Count(), rows);
        for (int row = 1; row <= rows; ++row) {
            ASSERT_EQ(cached.Item(row).idate, fresh.Item(row).idate) << row;
            for (double CRow::*value : {&CRow::i5EMA, &CRow::i20EMA, &CRow::iMACD, &CRow::iSignal, &CRow::iRSI,
                                        &CRow::iSK, &CRow::iSD, &CRow::i20DMA, &CRow::iMFI})
                ASSERT_NEAR(cached.Item(row).*value, fresh.Item(row).*value, 0.05) << row;
        }
    }

    const std::string daily = path("ACC", interval::daily);
    const std::string cache = daily + ".C";
};

TEST_F(Building, ACacheThatIsBehindGetsEveryMissingRowAndACurrentOneStays)
{
    EXPECT_THAT(build(), ElementsAre("Charts Build Successfully !!!")) << "Its user has changed nothing";
    const std::vector<std::string> prices = lines(daily);
    for (int behind : {3, 250}) {
        files::replaceLines(daily, {prices.begin() + behind, prices.end()});
        files::remove(cache);
        run("BUILDOXA2|1");
        files::replaceLines(daily, prices);
        EXPECT_THAT(run("BUILDOXA2|1"), IsEmpty());
        expectSoundCache(300);
    }
    files::append(cache, "untouched");
    run("BUILDOXA2|1");
    EXPECT_THAT(files::read(cache), EndsWith("untouched"));

    const auto force = [](desktop::Window& window) { click(window, "Force Rebuild"); };
    EXPECT_THAT(build(force), ElementsAre(StartsWith("Last you build"), StartsWith("Are you sure to Force"), _));
    EXPECT_THAT(files::read(cache), EndsWith("\r\n"));
}

TEST_F(Building, OtherParametersLeaveNoCacheOfTheOldOnes)
{
    suite.config.AdminUser = true;
    build();
    const std::string minutes = path("ACC", 5) + ".C", gone = path("GONE", interval::daily) + ".C";
    files::copy(cache, gone);
    ASSERT_TRUE(files::exists(minutes));

    suite.config.AdminUser = false;
    build([](desktop::Window& window) {
        auto* box = window.findChild<QLineEdit*>(QStringLiteral("txt20EMA"));
        EXPECT_FALSE(box->isEnabled());
        click(window, "Change Build Parameters");
        EXPECT_TRUE(box->isEnabled());
        box->setText(QStringLiteral("x"));
        click(window, "Start Building");
        EXPECT_TRUE(window.isVisible());
        box->setText(QStringLiteral("50"));
    });
    EXPECT_EQ(setting("i20EMA", "Standard"), "50");
    expectSoundCache(100);
    EXPECT_FALSE(files::exists(minutes));
    EXPECT_FALSE(files::exists(gone));
}

TEST_F(Building, UnattendedOnlyWhatIsChosenAndAllowed)
{
    EXPECT_THAT(run("BUILDOXA2|3"), IsEmpty());
    EXPECT_EQ(setting("boxa"), "none");
    set("BuildOxa0", "0");
    run("BUILDOXA2|2");
    run("BUILDOXA2|9");
    EXPECT_NE(setting("boxa"), "none");
    EXPECT_THAT(files::list(folder / "DB4/A", "*.C"), IsEmpty());
}

TEST_F(Building, AnUpdateStartsOnlyTheBuildsThatHaveWork)
{
    suite.config.useYahoo = false;
    build();
    files::remove(cache);
    started.rest();
    run("UPDATEDB|NULL");
    EXPECT_THAT(started.rest(), ElementsAre("zorv ~BUILDOXA2|1"));
}

TEST_F(Building, AMissingOrDamagedPriceFileIsToldAndCostsNoOtherCache)
{
    build();
    files::remove(daily);
    EXPECT_THAT(build().back(), HasSubstr("few Chart File deleted"));
    EXPECT_FALSE(files::exists(cache));

    files::replace(daily, "no row\r\n");
    const std::string later = path("SBIN", interval::daily) + ".C";
    files::remove(later);
    EXPECT_THAT(run("BUILDOXA2|1"), ElementsAre(HasSubstr("1 stock failed. ACC: Not a price row")));
    EXPECT_TRUE(files::exists(later));
}

}
