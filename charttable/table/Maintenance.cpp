// The commands of a chart table's window that rewrite files or analyse the table.

#include "charttable/report/frmReports.h"
#include "charttable/settings/Parameters.h"
#include "charttable/table/Texts.h"
#include "charttable/table/frmOxa3.h"
#include "platform/desktop/Dialogs.h"
#include "platform/files/Files.h"
#include "platform/programs/Documents.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Script.h"

namespace charttable {

Task<std::optional<std::string>> frmOxa3::ask(std::string prompt, std::string proposed)
{
    return desktop::inputBox(this, {std::move(prompt), caption(), std::move(proposed)});
}

Task<void> frmOxa3::applySplit()
{
    if (m_loading || !m_table.isIntraday() || !lv->current())
        co_return;
    const std::int64_t cut = lv->current()->record<Line>().row->idate;
    const std::string time = lv->current()->text();
    if (!co_await m_suite.confirm("You should Apply Split only if there is Price change because of Split or Bonus\n"
                                  "Are you sure you want to continue?",
                                  Suite::Enter::no))
        co_return;

    struct Factor {
        const char* prompt;
        double value;
    };
    Factor from{"Split From - If it's 1 to 2 then enter 1 below", 1};
    Factor to{"Split To - If it's 1 to 2 then enter 2 below", 2};
    for (Factor* factor : {&from, &to}) {
        const std::optional<std::string> answer = co_await ask(factor->prompt, text::fromNumber(factor->value));
        factor->value = text::leadingNumber(answer.value_or(""));
        if (!(factor->value > 0))
            co_return co_await m_suite.tell("Invalid Entry. Please try again");
    }
    const std::string before = text::fromNumber(from.value);
    const std::string after = text::fromNumber(to.value);
    if (!co_await m_suite.confirm("Are you sure you want to Split " + m_name + "\nFrom: " + before + "\nTo: " + after +
                                      "\nFrom " + time + " Downward?",
                                  Suite::Enter::no))
        co_return;

    try {
        const std::string path = m_table.PriceFilePath();
        const std::string adjusted = m_suite.config.fireDir() + "split.txt";
        files::replace(adjusted, splitText(path, cut, from.value, to.value));
        files::remove(path + ".C");
        files::copy(adjusted, path);
    } catch (const Error& error) {
        ShowMessage("Error - " + error.description());
        co_return;
    }
    m_suite.common.PostServerLog("oxa - Split " + m_name + " " + before + ":" + after + " From " + time, 3);
    // Without an update: were that to fail, the old prices on the screen would invite a second split.
    co_await reload(readParameters(m_suite, m_name, commonSection), ChartTable::Prices::stored);
    co_await m_suite.tell("Split Successfully completed.");
}

Task<void> frmOxa3::loadMaxData()
{
    if (m_loading)
        co_return;
    Configuration& config = m_suite.config;
    config.NumberOfDays2 = config.NumberOfDays5 = config.NumberOfDays15 = 200;
    config.NumberOfRows = 2000;
    co_await reload(m_table.Params(), ChartTable::Prices::anew);
}

void frmOxa3::showReport()
{
    if (m_table.lines().empty())
        return;
    const auto report = desktop::makeWindow<frmReports>(m_suite);
    report->onChosen = [table = desktop::WindowRef(this)](const std::string& time) {
        if (table)
            table->goTo(time);
    };
    report->LoadMe(buildReport(m_table), caption());
    report->show();
}

Task<void> frmOxa3::askVariance(std::string side)
{
    const std::string key = m_name + "." + std::to_string(m_table.interval()) + "." + side;
    const std::string file = m_suite.config.foxDir() + "CPVar";
    std::optional<double> variance = text::number(m_suite.common.ReadIniValue(key, "Settings", file));
    if (!variance && !m_table.Stock())
        co_return;
    if (!variance)
        variance = text::round2(m_table.Stock()->Price * 0.01);

    const std::optional<std::string> answer = co_await ask("Enter " + side + " CP Var", text::fromNumber(*variance));
    if (!answer || answer->empty())
        co_return;
    if (!text::isNumeric(*answer))
        co_return co_await m_suite.tell("Invalid Entry");
    files::writeIni(file, "Settings", key, text::trim(*answer));
    files::remove(m_table.PriceFilePath() + ".C");
}

Task<void> frmOxa3::createImportFile()
{
    if (m_table.lines().empty())
        co_return;
    const std::optional<std::string> answer = co_await ask("Number of days", "30");
    if (!answer)
        co_return;
    // The import of the SENSEX reads a file of this name, whichever stock the rows are of.
    const std::string path = m_suite.config.fireDir() + "^SENSEX2.txt";
    const double days = text::strictNumber(*answer);
    files::replace(path, importText(m_table, days == text::wholeInt(days) ? int(days) : 0));
    if (!co_await programs::openDocument(path))
        co_await m_suite.tell("No program opened " + path);
}

}
