#include "shared/pricefiles/tables/test/Tables.h"

namespace {

struct Parameters : testing::Test, Tables {
    static std::string text(const TechParams& params)
    {
        std::string result;
        for (const double value : {params.i12EMA, params.i26EMA, params.i9EMA, params.i5EMA, params.i20EMA, params.iRSI,
                                   params.txtRSI1, params.txtRSI2, params.iK, params.iD, params.txtSK1, params.txtSK2})
            result += text::fromNumber(value) + " ";
        return result + params.Notifications;
    }
};

}

TEST_F(Parameters, WhatMakesNoSenseBecomesTheDefault)
{
    const std::string file = suite.config.CSettingsIni();
    TechParams params(suite);
    params.LoadParameters(file, "Settings");
    EXPECT_EQ(text(params), "12 26 9 5 20 14 25 75 14 3 20 80 |1|2|3|4|");

    const struct {
        std::string_view key, value;
        double TechParams::*field;
        double expected;
    } cases[] = {
        {"i12EMA", "0", &TechParams::i12EMA, 12},     {"i12EMA", "-5", &TechParams::i12EMA, 12},
        {"i12EMA", "abc", &TechParams::i12EMA, 12},   {"i12EMA", "12.5", &TechParams::i12EMA, 12},
        {"i12EMA", "13.5", &TechParams::i12EMA, 14},  {"txtRSi1", "0", &TechParams::txtRSI1, 0},
        {"txtRSI1", "101", &TechParams::txtRSI1, 25}, {"txtRSI1", "-1", &TechParams::txtRSI1, 25},
        {"txtSK1", "0", &TechParams::txtSK1, 20},     {"txtSK2", "150", &TechParams::txtSK2, 150},
    };
    for (const auto& row : cases) {
        suite.common.WriteIniValue(row.key, row.value, "Settings", file);
        params.LoadParameters(file, "Settings");
        EXPECT_EQ(params.*row.field, row.expected) << row.key << " " << row.value;
    }
    suite.common.WriteIniValue("iNotifications", "", "Settings", file);
    params.LoadParameters(file, "Settings");
    EXPECT_EQ(params.Notifications, "");
    suite.common.WriteIniValue("iK", "40000", "Settings", file);
    EXPECT_THROW(params.LoadParameters(file, "Settings"), Error);
}

TEST_F(Parameters, TheDatabaseKnowsWithWhichPeriodsItsCachesWereBuilt)
{
    TechParams built(suite);
    built.SetBuildParameters();
    EXPECT_EQ(text(built), "12 24 9 3 31 14 0 0 14 3 0 0 ");
    EXPECT_FALSE(built.AreBuildParams()); // nothing was built yet

    built.iD = 4;
    built.UpdateDBIni("Standard");
    EXPECT_TRUE(built.AreBuildParams());
    built.iD = 3;
    EXPECT_FALSE(built.AreBuildParams());
    built.SetBuildParameters();
    EXPECT_EQ(built.iD, 4);

    // Without periods, tables are computed with the defaults, and that is what the database notes.
    TechParams none(suite);
    none.UpdateDBIni("Standard");
    TechParams standard(suite);
    standard.LoadParameters(suite.config.CSettingsIni(), "Settings");
    EXPECT_TRUE(standard.AreBuildParams());
}
