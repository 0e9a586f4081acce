#pragma once
// The window of a chart table's report. It shows the table as it stood, and may outlive its window.

#include "charttable/report/Report.h"
#include "platform/desktop/Window.h"
#include "shared/windows/list/ListTools.h"

namespace charttable {

class frmReports : public desktop::Window
{
public:
    explicit frmReports(Suite& suite) : m_tools(suite, *this, *lv, "frmReports", HeaderRule::none) {}

    void LoadMe(const std::vector<ReportLine>& report, std::string_view title);
    /// A line was double-clicked.
    std::function<void(const std::string& time)> onChosen;

    desktop::ListView* const lv = new desktop::ListView(body());

protected:
    void onUnload() override { m_tools.saveLayout(); }

private:
    void colorCalls();

    ListTools m_tools;
};

}
