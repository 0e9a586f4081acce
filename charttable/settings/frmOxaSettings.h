#pragma once
// The dialog for a chart table's technical parameters and the crossings that it reports. They hold for that table
// alone, unless the user has them stored for the stock or for all stocks.

#include "platform/desktop/CheckBox2.h"
#include "platform/desktop/Window.h"
#include "shared/pricefiles/tables/TechParams.h"
#include "shared/windows/indicators/CrossingChoices.h"
#include "shared/windows/indicators/ParameterBoxes.h"

namespace charttable {

class frmOxaSettings : public desktop::Window
{
public:
    frmOxaSettings(Suite& suite, std::string stock, const TechParams& params);

    bool OKClicked = false;
    /// After OK: what was typed, as a later start would read it.
    const TechParams& Params() const { return m_params; }

    desktop::Control<ParameterBoxes> boxes{*this};
    desktop::Control<CrossingChoices> choices{*this};
    desktop::Control<desktop::CheckBox2> chkUseStandardTechnicalParameters{*this};
    desktop::Control<desktop::CheckBox2> chkApplyStock{*this};
    desktop::Control<desktop::CheckBox2> chkApplyAllStocks{*this};

protected:
    void onLoad() override;

private:
    Task<void> accept();

    Suite& m_suite;
    std::string m_stock;
    TechParams m_params;
    events::Tasks m_tasks;
};

}
