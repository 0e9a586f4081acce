#pragma once
// The paper trades: never placed with a broker, they only follow the market. Their quotes stay out of the database.

#include "portfolio/common/ListWindow.h"
#include "portfolio/positions/PositionList.h"

namespace portfolio {

class frmPaper : public ListWindow
{
public:
    explicit frmPaper(Session& session);

    /// Shows the window and fills it, with the quotes of the last reply.
    void LoadMe();
    /// From the database, with the quotes that it has.
    void FillList();

    Task<void> UpdateUsingYahoo();
    /// Asks a quote service for the stock of each row, one by one.
    Task<void> UpdateUsingTickSource();

protected:
    void onLoad() override;

private:
    desktop::MenuLines fileMenu();
    void showQuotes();
    void fillFromCache();
    void toggleGroupByName();
    Task<void> tick();

    Task<void> NewPaperTrade();
    Task<void> editTrade();
    Task<void> deleteTrades();

    PositionList m_trades{*lv, m_tools, PositionList::Kind::paper};
    Quotes m_quotes; // the last that came
    bool m_groupByName = false;
    events::Timer Timer1;
};

}
