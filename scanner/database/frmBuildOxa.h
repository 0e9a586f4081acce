#pragma once

#include <QLineEdit>
#include <vector>

#include "platform/desktop/CheckBox2.h"
#include "platform/desktop/Window.h"
#include "shared/pricefiles/tables/TechParams.h"

namespace scanner {

/// The parameters that the caches are to be built with. Each text box has its name as its object name: "txt12EMA".
class frmBuildOxa : public desktop::Window
{
public:
    explicit frmBuildOxa(Suite& suite);

    bool OKClicked = false;
    desktop::Control<desktop::CheckBox2> chkForce{*this};
    TechParams parameters() const;

protected:
    void onLoad() override;

private:
    QLayout* makeFields();
    void allowChanges(bool allowed);
    std::vector<QString> values() const;
    Task<void> changeClicked();
    Task<void> startClicked();

    Suite& m_suite;
    std::vector<QLineEdit*> m_boxes; // in the order of the fields' table
    std::vector<QString> m_offered;  // their texts, before the user changed any
    desktop::CheckBox2* chkChangeStandardTechnicalParameters = nullptr;
    events::Tasks m_tasks;
};

}
