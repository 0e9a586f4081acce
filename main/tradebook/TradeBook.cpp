#include "main/tradebook/TradeBook.h"

#include "main/commands/Lines.h"
#include "main/hooks/Hooks.h"
#include "main/launcher/Purchase.h"
#include "main/tradebook/frmTrade.h"
#include "main/tradebook/frmTradeBook.h"
#include "shared/stock/Scripts.h"

namespace {

TradeBookLine proposal(const Program& program, const std::string& name, double price, const std::string& side,
                       const std::string& reason)
{
    using enum TradeBookLine::Field;
    auto amount = [&](std::string_view key, std::string_view missing) {
        const std::string setting = program.suite.common.ReadIniValue(key, "Settings", {}, missing);
        return text::fromNumber(text::whole(text::leadingNumber(setting)));
    };
    TradeBookLine trade;
    trade[Name] = name;
    trade[Trade] = side;
    trade[Quantity] = "1";
    trade[TradePrice] = text::fromNumber(price);
    trade[TargetGain] = amount("maxTradeGain", "12000");
    trade[TargetStop] = amount("maxTradeLoss", "8000");
    trade[Brokerage] = trade[FuturePremium] = "0";
    trade[TechnicalReason] = reason;
    if (const Script* stock = program.scripts.find(name)) {
        trade[Name] = stock->iName;
        if (stock->Price > 0) // Else the user is asked for one: 0 would make a total loss of the trade.
            trade[Price] = text::fromNumber(stock->Price);
        if (reason.empty())
            trade[TechnicalReason] = text::trim(stock->GetNotifications());
    }
    return trade;
}

}

TradeBook::TradeBook(Program& program) : m_program(program)
{
    Hooks& hooks = program.hooks;
    for (const char* side : {"BUY", "SELL"}) {
        hooks.words[side] = [this, side](const CommandFields& fields) {
            return TradeBookTransaction(fields.text(1), fields.number(2), side, fields.text(3));
        };
        program.actions.set(side, [this, side](std::string name) {
            return tellingNumberedErrors(m_program.suite, tradeAtMarket(std::move(name), side));
        });
    }
    hooks.menus.add({
        {0, "mnutradebook", "&tradebook"},
        {1, "mnutradebookOpen", "Open", "Ctrl+F3", [this] { return tellingNumberedErrors(m_program.suite, open()); }},
        {1, "mnutradebookBuy", "Buy", "F1", forSelected(program, "BUY")},
        {1, "mnutradebookSell", "Sell", "F2", forSelected(program, "SELL")},
    });
    hooks.closing.add([this](Ending ending) {
        if (ending == Ending::program && m_window)
            m_window->unload();
    });
}

Task<void> TradeBook::open()
{
    if (!m_window) {
        m_window = desktop::makeWindow<frmTradeBook>(m_program, *this);
        m_window->load();
        m_program.suite.common.PostServerLog("TradeBook - Open", 3);
    }
    m_window->toFront();
    co_return;
}

/// An administrator's purchases go to the portfolio program instead.
Task<void> TradeBook::tradeAtMarket(std::string name, std::string trade)
{
    const Script& stock = m_program.scripts.Item(name);
    if (trade == "BUY" && m_program.suite.config.AdminUser)
        co_await buyInPortfolio(m_program, name);
    else
        co_await TradeBookTransaction(stock.iName, stock.Price, trade, "");
}

Task<void> TradeBook::TradeBookTransaction(std::string name, double price, std::string trade, std::string reason,
                                           desktop::Window* owner)
{
    Suite& suite = m_program.suite;
    frmTrade dialog(suite);
    dialog.propose(proposal(m_program, name, price, trade, reason));
    co_await dialog.showDialog(owner);

    std::string failure;
    try {
        if (dialog.OpenConfirmed || dialog.CloseConfirmed)
            appendTrade(suite, dialog.OpenConfirmed ? Trades::open : Trades::closed, dialog.entered());
        if (dialog.OpenConfirmed)
            postTrade(suite, dialog.entered(), 2);
    } catch (const Error& error) {
        failure = error.description();
    }
    if (m_window)
        m_window->RefreshTradeBook();
    if (!failure.empty())
        co_await suite.tell(failure + "\n\nThe trade was not recorded.");
}
