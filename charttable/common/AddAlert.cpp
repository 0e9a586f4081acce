#include "charttable/common/AddAlert.h"

#include "shared/alerts/StoredAlerts.h"
#include "shared/launch/AlertCommands.h"
#include "shared/settings/Suite.h"
#include "shared/windows/alerts/frmAlert.h"

namespace charttable {

Task<bool> AddAlert(start::Sibling& sibling, std::string name, double price, std::string text, int days)
{
    Suite& suite = sibling.suite;
    frmAlert dialog(suite, price);
    dialog.loadNew(name, price, text, days);
    dialog.store = [&] { sendAlert(suite, name, dialog.price(), dialog.message(), dialog.expiry()); };
    co_await dialog.showDialog();
    if (!dialog.OKClicked)
        co_return false;
    const bool added = co_await isAlertTaken(suite, [&] { return isAlertStored(suite, name, dialog.price()); });
    if (!added)
        co_await suite.tell("Brackmoor has not confirmed the alert for " + name + ". Please check its Alerts Manager.");
    co_return added;
}

}
