#pragma once

#include <QComboBox>
#include <QLineEdit>
#include <cstdint>

#include "platform/desktop/Action.h"
#include "platform/desktop/Window.h"

class Suite;
struct Alert;

/// Asks for the price, the last day and the message of a price alert:
///
///     frmAlert dialog(suite, stock.Price);
///     dialog.loadNew(stock.iName, stock.dHigh, "", 5);
///     dialog.store = [&] { ... dialog.price(), dialog.message(), dialog.expiry() };
///     co_await dialog.showDialog(this);
///     if (dialog.OKClicked) ...
class frmAlert : public desktop::Window
{
public:
    /// Prices far above `stockPrice`, where the stock stands now, are refused as typing errors.
    frmAlert(Suite& suite, double stockPrice);

    /// `expiryIndex` counts the days from today, 0 to 30.
    void loadNew(std::string_view name, double price, std::string_view message, int expiryIndex);
    void loadExisting(const Alert& alert);

    desktop::Action store; // Save calls it. After an error, which the user is told, the dialog stays open.
    bool OKClicked = false;
    double price() const;
    std::string message() const;
    std::int64_t expiry() const; // a day number

    desktop::Control<QLineEdit> txtPrice{*this};
    desktop::Control<QComboBox> cboExpiry{*this};
    desktop::Control<QComboBox> txtMessage{*this};

protected:
    void onLoad() override;
    bool eventFilter(QObject* object, QEvent* event) override;

private:
    void LoadMe();
    void loadMessages();
    void propose(double price, std::string_view message, std::int64_t expiry);
    Task<void> save();
    Task<void> editMessages();

    Suite& m_suite;
    double m_limit;
    events::Tasks m_tasks;
};
