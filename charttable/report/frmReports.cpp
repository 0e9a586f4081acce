#include "charttable/report/frmReports.h"

#include "platform/desktop/Controls.h"
#include "platform/desktop/Ink.h"
#include "shared/pricefiles/tables/CRows.h"
#include "shared/windows/list/ColumnWidths.h"

namespace charttable {

namespace {

enum Column { time, call, open, high, low, toHigh, toLow };

// Whatever the list's colours are.
constexpr desktop::Color sellColor = desktop::rgb(255, 0, 0);
constexpr desktop::Color buyColor = desktop::rgb(0, 128, 0);

}

void frmReports::LoadMe(const std::vector<ReportLine>& report, std::string_view title)
{
    load();
    setCaption("Report - " + std::string(title));
    Width(11000);
    Height(8000);
    centerOnScreen();
    m_tools.fillWindow();
    desktop::closeOnEscape(*this);
    m_tools.useColorsOf("frmGoogle");
    m_tools.addColumns({{"Time", 1200}, {"Call"}, {"Open"}, {"High"}, {"Low"}, {"OH%"}, {"OL%"}});
    lv->onDoubleClick = [this](desktop::ListRow& row, int) { onChosen(row.text()); };

    for (const ReportLine& line : report) {
        desktop::ListRow& row = lv->add("", line.time);
        row.setText(call, line.notifications);
        for (auto [column, price] : {std::pair(open, line.close), {high, line.high}, {low, line.low}})
            row.setText(column, text::format(price, text::Pattern::decimals2));
        m_tools.setChange(row, toHigh, CRows::Perc(line.high, line.close), "%");
        m_tools.setChange(row, toLow, CRows::Perc(line.low, line.close), "%");
    }
    colorCalls();
    m_tools.onColorsChanged = [this] { colorCalls(); };
    m_tools.loadLayout();
    widenColumns(*lv);
}

void frmReports::colorCalls()
{
    for (desktop::ListRow& row : lv->rows()) {
        const bool sells = text::contains(row.text(call), "-") || text::containsNoCase(row.text(call), "Sell");
        row.setColor(call, desktop::inkOn(m_tools.colors().BackColor, sells ? sellColor : buyColor));
    }
}

}
