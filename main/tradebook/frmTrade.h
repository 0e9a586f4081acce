#pragma once

#include <QCheckBox>
#include <QComboBox>
#include <QLineEdit>

#include "main/tradebook/TradeBookLine.h"
#include "platform/desktop/Window.h"

class Suite;

/// Asks for a trade. It stores none itself:
///
///     frmTrade dialog(suite);
///     dialog.propose(trade);
///     co_await dialog.showDialog(this);
///     if (dialog.OpenConfirmed) ... dialog.entered()
class frmTrade : public desktop::Window
{
public:
    explicit frmTrade(Suite& suite);

    /// Shows this trade in place of the texts that a new one begins with.
    void propose(const TradeBookLine& trade);
    /// The trade as it was confirmed: with today's date, and nothing computed.
    TradeBookLine entered() const;

    bool OpenConfirmed = false;
    bool CloseConfirmed = false;

    desktop::Control<QLineEdit> txtName{*this}, txtQuantity{*this}, txtTradePrice{*this}, txtBrokerage{*this},
        txtTargetGain{*this}, txtTargetStop{*this}, txtFutPremium{*this}, txtClosePrice{*this}, txtReason{*this};
    desktop::Control<QComboBox> cboTrade{*this};
    desktop::Control<QCheckBox> chkClosed{*this};

protected:
    void onLoad() override;
    void onActivate() override;

private:
    struct Fault {
        QWidget* field;
        std::string message;
    };
    std::optional<Fault> firstFault() const;
    Task<bool> Validated();
    Task<void> closedChanged();
    Task<void> confirm();

    Suite& m_suite;
    bool m_activated = false;
    events::Tasks m_tasks;
};
