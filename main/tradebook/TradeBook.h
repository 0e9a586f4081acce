#pragma once
// The trade book in the main program: its menu, the words and the actions BUY and SELL, and its one window.

#include <string>

#include "platform/desktop/Window.h"

class Program;
class frmTradeBook;

class TradeBook
{
public:
    explicit TradeBook(Program& program);
    TradeBook(const TradeBook&) = delete;

    /// Lets the user confirm a trade ("BUY" or "SELL"), and records it. Without a reason the stock's signals are
    /// offered.
    Task<void> TradeBookTransaction(std::string name, double price, std::string trade, std::string reason,
                                    desktop::Window* owner = nullptr);

private:
    Task<void> open();
    Task<void> tradeAtMarket(std::string name, std::string trade);

    Program& m_program;
    desktop::WindowRef<frmTradeBook> m_window;
};
