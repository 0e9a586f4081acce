#pragma once
// The futures contracts with their end-of-day figures, as the server made them: nothing is computed here.

#include <array>

#include "platform/desktop/Window.h"
#include "shared/windows/list/ListTools.h"

namespace extension {

class Application;

class frmFutures : public desktop::Window
{
public:
    explicit frmFutures(Application& application);

    Task<void> LoadMe();

protected:
    void onLoad() override;
    void onUnload() override { m_tools.saveLayout(); }

private:
    // In place of an expiry's day number:
    static constexpr double nearest = -1;
    static constexpr double all = 0;

    Task<void> FillList(double expiry);
    void addRow(std::string_view line);
    desktop::MenuLine expiryLine(std::size_t index);

    Application& m_application;
    desktop::ListView* lv = new desktop::ListView(body());
    ListTools m_tools;
    std::array<double, 2> m_expiries{}; // of the file's first two lines
    double m_shown = nearest;
    events::Tasks m_tasks;
};

}
