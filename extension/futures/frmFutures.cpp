#include "extension/futures/frmFutures.h"

#include <algorithm>

#include "extension/Application.h"
#include "extension/common/Server.h"
#include "platform/desktop/Controls.h"
#include "platform/desktop/Menu.h"
#include "platform/desktop/StatusBar.h"
#include "platform/files/Files.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Scripts.h"
#include "shared/windows/list/ColumnWidths.h"

namespace extension {

namespace {

enum class Shown { asItIs, date, price, percent };

/// Field k of a line fills column k.
constexpr std::pair<std::string_view, Shown> columns[] = {
    {"Name", Shown::asItIs},     {"Expiry", Shown::date},    {"Open", Shown::price},       {"High", Shown::price},
    {"Low", Shown::price},       {"Close", Shown::price},    {"Gain", Shown::price},       {"Gain%", Shown::percent},
    {"OI", Shown::asItIs},       {"OI%", Shown::percent},    {"Spot", Shown::price},       {"Change", Shown::price},
    {"Change%", Shown::percent}, {"Volume", Shown::price},   {"LDV", Shown::price},        {"LDV%", Shown::percent},
    {"5DVMA", Shown::price},     {"5DVMA%", Shown::percent}, {"Premium%", Shown::percent}, {"LTP", Shown::price},
    {"LTP%", Shown::percent},    {"Del%", Shown::percent},
};

constexpr std::string_view fileName = "futures.in";
constexpr std::string_view notice = "End-of-day figures. Names in red are on the ban list.";
constexpr std::string_view units = "OI & Volumn are in LAKHS";

std::string dateText(double day)
{
    return text::format(Configuration::GetDate(text::whole(day)), "DD-MMM-YYYY");
}

/// 0 when the line has none.
double expiryOf(std::string_view line)
{
    const double day = text::number(text::piece(line, '\'', 1)).value_or(0);
    return day > 0 && day < 1e10 ? day : 0;
}

std::vector<std::string_view> contractsIn(std::string_view file)
{
    std::vector<std::string_view> lines = files::linesIn(file, files::EmptyLines::skip);
    std::erase_if(lines, [](std::string_view line) { return text::trim(line).empty(); });
    return lines;
}

bool isReadable(std::string_view file)
{
    return std::ranges::any_of(contractsIn(file), [](std::string_view line) { return expiryOf(line) > 0; });
}

/// The main program brings `kept` with the day's files, but where that failed it is of an earlier day, and nothing in
/// it tells. So the first window of a day fetches it anew.
Task<std::string> futuresFile(Suite& suite, std::string kept)
{
    const std::string noteName = std::string(fileName) + ".day", day = std::to_string(suite.config.DOxa123Date1);
    if (isReadable(kept) && files::readOrEmpty(suite.config.fireDir() + noteName) == day)
        co_return kept;
    const std::string file = co_await fetchPage(suite, "getfile.php", "id=23", 60);
    if (!isReadable(file))
        throw unreadableReply();
    keepCopy(suite, fileName, file);
    keepCopy(suite, noteName, day);
    co_return file;
}

}

frmFutures::frmFutures(Application& application)
    : m_application(application), m_tools(application.suite, *this, *lv, "frmFutures", HeaderRule::toggle)
{
}

void frmFutures::onLoad()
{
    setCaption("Futures - EOD - " + text::upper(dateText(double(m_application.suite.config.DOxa123Date1))) +
               " - Brackmoor™");
    Width(18000);
    Height(9000);
    centerOnScreen();
    desktop::closeOnEscape(*this);
    m_tools.fillWindow();
    for (const auto& [caption, shown] : columns)
        m_tools.addColumns({{caption, 1000}});
    lv->onDoubleClick = [this](desktop::ListRow& row, int) {
        m_tasks.start(m_application.actions.RightClick(row.text(), "B2"));
    };
    statusBar().addPanel({.stretches = true});
    statusBar().addPanel({.text = std::string(units), .toolTip = std::string(units)});

    menus().add(m_tasks,
                {
                    {0, "mnuFile", "File"},
                    {1, "mnuFontAndColors", "Font && Colors",
                     [this] { return m_tools.editColors([this] { return FillList(nearest); }); }},
                    {1, "", "-"},
                    {1, "mnuExport2Excel", "Export to Excel", [this] { return m_tools.exportToExcel(caption()); }},
                    {1, "", "-"},
                    {1, "mnnuExit", "Exit", [this] { unload(); }},
                    {0, "mnuColumns", "Columns"},
                    {1, "mnuColumnSettings", "Settings", [this] { return m_tools.chooseColumns(); }},
                    {1, "mnuColumnSaveSettings", "Save Settings", [this] { m_tools.saveLayout(); }},
                    {1, "", "-"},
                    {1, "mnuColumnsReset", "Reset", [this] { m_tools.loadLayout(Columns::reset); }},
                    {0,
                     "mnuExpiry",
                     "Expiry",
                     {.visible = [this] { return m_expiries[0] == 0 || m_expiries[0] != m_expiries[1]; }}},
                    expiryLine(0),
                    expiryLine(1),
                    {1, "", "-"},
                    {1,
                     "mnuExpiryAll",
                     "All",
                     [this] { return FillList(all); },
                     {.checked = [this] { return m_shown == all; }}},
                });
    StockActions actions = m_application.actions;
    actions.disable({"EI"});
    menus().add(m_tasks, m_tools.rightClickMenu(actions));
}

desktop::MenuLine frmFutures::expiryLine(std::size_t index)
{
    const std::string name = "Date" + std::to_string(index + 1);
    const double& expiry = m_expiries[index];
    return {1,
            "mnuExpiry" + name,
            name,
            [this, &expiry] { return FillList(expiry); },
            {.checked = [this, &expiry] { return expiry > 0 && m_shown == expiry; },
             .caption = [name, &expiry] { return expiry > 0 ? dateText(expiry) : name; }}};
}

Task<void> frmFutures::LoadMe()
{
    load();
    co_await FillList(nearest);
    widenColumns(*lv);
    m_tools.loadLayout();
}

Task<void> frmFutures::FillList(double expiry)
{
    Suite& suite = m_application.suite;
    std::string file = files::readOrEmpty(suite.config.fireDir() + std::string(fileName));
    try {
        file = co_await futuresFile(suite, file);
        statusBar().setText(1, notice);
    } catch (const Error& error) {
        const std::string_view old = isReadable(file) ? "These may be of an earlier day. " : "";
        statusBar().setText(1, std::string(old) + "The futures did not come: " + error.description());
    }
    const std::vector<std::string_view> lines = contractsIn(file);
    for (std::size_t i = 0; i < m_expiries.size(); ++i)
        m_expiries[i] = i < lines.size() ? expiryOf(lines[i]) : 0;
    m_shown = expiry == nearest ? m_expiries[0] : expiry;
    menus().update();

    const desktop::ListView::Filling filling(*lv);
    lv->clear();
    for (const std::string_view line : lines)
        if (m_shown == all || expiryOf(line) == m_shown)
            addRow(line);
}

void frmFutures::addRow(std::string_view line)
{
    const std::vector<std::string_view> fields = text::split(line, "'");
    desktop::ListRow& row = lv->add("", fields[0]);
    if (const Script* stock = m_application.scripts.find(fields[0]); stock && stock->inBan)
        row.setColor(0, m_tools.colors().RedColor);
    for (int column = 1; column < std::min(std::ssize(fields), std::ssize(columns)); ++column) {
        const std::string_view field = fields[std::size_t(column)];
        const Shown shown = columns[column].second;
        const std::optional<double> number = text::number(field);
        if (shown == Shown::percent)
            m_tools.setChange(row, column, text::leadingNumber(field), "%");
        else if (shown == Shown::date)
            row.setText(column, expiryOf(line) > 0 ? dateText(*number) : "");
        else if (shown == Shown::price && number)
            row.setText(column, text::format(*number, text::Pattern::decimals2));
        else
            row.setText(column, field);
    }
}

}
