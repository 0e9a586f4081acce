#include "charttable/Words.h"
#include "charttable/exchange/frmPreOpen.h"
#include "charttable/table/frmOxa3.h"
#include "charttable/tracker/frmOxa4.h"
#include "shared/pricefiles/tables/TechParams.h"
#include "testing/SpoiltProgram.h"

namespace {

using namespace charttable;

struct SpoiltTable : SpoiltProgram {
    explicit SpoiltTable(const char* at = "10:30") : SpoiltProgram(oxa, {.at = at, .stocks = 12}) {}

    bool isBusy(desktop::Window& window) override
    {
        if (const auto* preOpen = dynamic_cast<frmPreOpen*>(&window))
            return preOpen->refreshing();
        const auto* table = dynamic_cast<frmOxa3*>(&window);
        return table && !table->isIdle();
    }
    spoilt::Use live(std::string command)
    {
        return [=, this] { run(command, [this] { pass(10); }); };
    }
    const std::string daily = "EXCEL|ACC|" + std::to_string(interval::daily) + "|Settings";
};

struct SpoiltPreOpen : SpoiltTable {
    SpoiltPreOpen() : SpoiltTable("09:03") {}
};

TEST_F(SpoiltTable, PricesAndParameters)
{
    run(daily);
    spoilt::file(config.DBDir() + "/A/ACC.doxa", spoilt::few, live(daily));
    spoilt::file(config.DBDir() + "/A/ACC.doxa", spoilt::few, live("DMAOXA|ACC|0|0"));

    TechParams parameters(suite);
    parameters.LoadParameters(config.CSettingsIni(), "Settings");
    files::writeIni(config.CSettingsIni(), "Settings", parameters.entries());
    files::writeIni(config.CSettingsIni(), "Settings", {{"iNotifications", "|1|2|9|"}, {"Set", "1"}});
    spoilt::file(config.CSettingsIni(), spoilt::few, live(daily));
}

TEST_F(SpoiltTable, CommandAndSettings)
{
    spoilCommand("EXCEL|ACC|5|Settings", spoilt::few);
    spoilSettings({{"ExcelAlertsON", "1"}}, spoilt::few, live("EXCEL|ACC|15|Settings"));
}

TEST_F(SpoiltPreOpen, TheExchangesPages)
{
    const spoilt::Use open = [&] { run("PREOPEN|0|0|0"); };
    spoilt::page(suite, server, "/public/nse/api/market-data-pre-open", spoilt::few, open,
                 "\"SYMBOL \n\",\"PREV. CLOSE \n\"\n"
                 R"("ACC","950.30","960","9.70","1.02","960.00","12,500","1.20","-","1,410.00","774.95")"
                 "\n");
    spoilt::page(suite, server, "/public/nse/live_market/dynaContent/live_analysis/pre_open/pomGetIndicesData.jsp",
                 spoilt::few, open);
}

}
