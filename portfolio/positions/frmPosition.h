#pragma once

#include <QComboBox>
#include <QLineEdit>

#include "platform/desktop/Window.h"
#include "portfolio/store/trade.h"

class Suite;

namespace portfolio {

/// Shows a trade for entry or editing. OK writes the entries into the trade, and the caller stores it.
class frmPosition : public desktop::Window
{
public:
    explicit frmPosition(Suite& suite);

    /// The trade outlives the dialog.
    void LoadMe(trade& position);
    bool OKClicked = false;

    using Box = desktop::Control<QLineEdit>;
    Box txtName{*this}, txtQuantity{*this}, txtTradePrice{*this}, txtDate{*this}, txtClosePrice{*this},
        txtAccount{*this}, txtCloseDate{*this}, txtTradeID{*this};
    desktop::Control<QComboBox> cboStatus{*this};

protected:
    void onLoad() override;
    bool eventFilter(QObject* object, QEvent* event) override;

private:
    Task<bool> Validated();
    Task<void> accept();
    void proposeTarget();
    void changeStatus();

    Suite& m_suite;
    trade* m_trade = nullptr;

    // "Close Price" is a target until the trade is closed, and then what it fetched: each has its own proposal.
    bool m_isClosed = false;
    std::string m_proposed; // for the present status: what the box holds unless the user has typed another
    std::string m_otherwise;
    double m_price = 0; // that the target belongs to
    events::Tasks m_tasks;
};

/// One unit on paper, today, in the account that was used last.
trade newTrade(const Suite& suite, std::string name, double price);

/// What the user is told whose edited trade was refused.
inline constexpr const char* changedMeanwhile =
    "The trade has been changed in another window meanwhile. Nothing was stored. Please edit it again.";

/// The trade as the user confirmed it, under "New Position" or "Edit Position"; nothing after Cancel.
Task<std::optional<trade>> askPosition(Suite& suite, desktop::Window* owner, trade position);

}
