#include "barchart/Program.h"
#include "barchart/chart/Chart.h"
#include "barchart/windows/frmWendle3.h"
#include "shared/alerts/Alert.h"
#include "testing/SpoiltProgram.h"

namespace {

struct SpoiltChart : SpoiltProgram {
    SpoiltChart() : SpoiltProgram(barchart::wendle, {.stocks = 12}) { config.tickSource = 1; }

    bool isBusy(desktop::Window& window) override
    {
        const auto* form = dynamic_cast<barchart::frmWendle3*>(&window);
        return form && form->chart() && form->chart()->isTicking();
    }
    spoilt::Use chart(int interval)
    {
        return [=, this] { run("BAR|ACC|" + std::to_string(interval), [this] { pass(10); }); };
    }
    std::string prices(std::string_view ending) { return config.DBDir() + "/A/ACC" + std::string(ending); }
};

TEST_F(SpoiltChart, Prices)
{
    chart(interval::daily)();
    spoilt::file(prices(".doxa"), spoilt::few, chart(interval::daily));
    spoilt::page(suite, server, "/public/summary/ACC.NS", spoilt::few, [&] {
        files::removeIniSection(config.JoinFile(), "ACC"); // the quote that programs share
        chart(interval::daily)();
    });
    spoilt::page(suite, server, "/public/chart/ACC.NS", spoilt::few, [&] {
        files::remove(prices(".5"));
        chart(5)();
    });
}

TEST_F(SpoiltChart, LevelsLinesAndAlerts)
{
    const std::string lines = config.DBIniDir() + "ACC.doxa";
    files::replaceLines(lines, {"H'20249'1", "T'20245'0'750'2100.5"});
    const Alert alert{.iD = "1", .aName = "ACC", .Price = 2000, .Expired = 20260, .Status = 1, .CROSS = Alert::north};
    files::replaceLines(fox + "alerts.db", {alert.Row()});
    for (const std::string& path : {lines, fox + "alerts.db", config.DailyFile()})
        spoilt::file(path, spoilt::few, chart(interval::daily));
    files::writeIni(config.DBIniFile(), "MINMAX", {{"ACC15MAX", "2500"}, {"ACC15MIN", "1500"}});
    spoilt::file(config.DBIniFile(), spoilt::few, chart(15));
    spoilt::file(config.GannFile(), 4, chart(interval::daily));
}

TEST_F(SpoiltChart, CommandAndSettings)
{
    spoilCommand("BAR|ACC|5", spoilt::few);
    spoilSettings({{"BarBackColor", "16777215"}, {"trendLineH", "1"}, {"trendLineWidth", "2"}}, spoilt::few, chart(15));
}

}
