#pragma once

#include <memory>

#include "main/MarketWatch.h"
#include "main/Program.h"
#include "platform/desktop/Window.h"

/// The main window: the live market watch, one row a stock.
///
///     auto window = desktop::makeWindow<frmGoogle>(program);
///     window->LoadMe(); // once the stocks are loaded
///     window->show();
class frmGoogle : public desktop::Window, public MarketWatch
{
public:
    explicit frmGoogle(Program& program);
    ~frmGoogle() override;

    /// Fills the window and starts what moves it.
    void LoadMe();
    /// Whether the window has been shown.
    bool Activated = false;

    void ShowMessage(std::string_view text, int panel = 1) override;
    void refreshRows() override;
    int rowCount() const override;
    void LoadScripts(int mode) override;
    void showRefreshSetting(int setting) override;
    void showRefreshMenu(bool visible) override;
    void close() override;

private:
    struct Parts;
    std::unique_ptr<Parts> m_parts;
};
