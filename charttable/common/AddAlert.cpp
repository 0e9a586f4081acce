#include "charttable/common/AddAlert.h"

#include "shared/alerts/StoredAlerts.h"
#include "shared/launch/AlertCommands.h"
#include "shared/settings/Suite.h"
#include "shared/windows/alerts/frmAlert.h"

namespace charttable {

namespace {

Task<void> hand(Suite& suite, std::string name, const frmAlert& alert)
{
    const double price = alert.price();
    const auto isStored = [&] { return isAlertStored(suite, name, price); };
    if (!co_await sendAlert(suite, name, price, alert.message(), alert.expiry(), isStored))
        throw Error(errors::server,
                    "Brackmoor has not confirmed the alert for " + name + ". Please check its Alerts Manager.");
}

}

Task<bool> AddAlert(start::Sibling& sibling, std::string name, double price, std::string text, int days)
{
    Suite& suite = sibling.suite;
    frmAlert dialog(suite, price);
    dialog.loadNew(name, price, text, days);
    dialog.store = [&] { return hand(suite, name, dialog); };
    co_await dialog.showDialog();
    co_return dialog.OKClicked;
}

}
