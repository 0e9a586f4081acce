#pragma once
// The charting program's window: the ticker in front, and its last bars.

#include "platform/desktop/Window.h"

class QComboBox;
namespace desktop {
class ListView;
}

namespace charting {

class Quotations;

class frmQuotations : public desktop::Window
{
public:
    explicit frmQuotations(Quotations& quotations) : m_quotations(quotations) {}

    /// Empty until one was opened.
    const std::string& ticker() const { return m_ticker; }
    void open(std::string ticker);
    /// Shows what the database holds now.
    void refresh();

protected:
    void onLoad() override;

private:
    Quotations& m_quotations;
    std::string m_ticker;
    std::vector<std::string> m_offered;
    QComboBox* cboTicker = nullptr;
    desktop::ListView* lv = nullptr;
};

}
