#pragma once
// Starts the suite's other programs for a stock, and runs the actions of the stock lists' right-click menu. Every
// program but the main one has one of these. Nothing is waited for; a program that isn't there, or a stock that isn't
// loaded, is an error.

#include <functional>
#include <string>
#include <string_view>

class Scripts;
class Suite;

class Calls
{
public:
    Calls(Suite& suite, Scripts& scripts) : m_suite(suite), m_scripts(scripts) {}

    /// The program's own way to a new alert, if it has one: name, price, text, and after how many days it expires.
    std::function<void(const std::string& name, double price, const std::string& text, int days)> onAddAlert;

    // An empty name starts nothing. `interval` is 2, 5, 15, interval::daily or interval::weekly.

    void Wendle(std::string_view name, int interval); // a bar chart; for interval 300 the one at TradingView
    void Pelmar(std::string_view name);               // the outside technical charts
    void DMAOXA(std::string_view name);               // the moving-average tracker
    /// A chart table with the parameters of a section of the settings, "Settings" or "Scanner". Interval 1000 is the
    /// moving-average tracker.
    void Oxa(std::string_view name, int interval, std::string_view section);

    /// `trade` is "BUY" or "SELL"; the main program asks for the rest.
    void tradeBookTransaction(std::string_view name, double price, std::string_view trade, std::string_view reason);
    void OpenSticky(std::string_view name);

    /// The action behind a tag of `BuildRightClickMenu`. Tags that aren't known do nothing; the window itself answers
    /// "BUY" and "SELL".
    void RightClick(const std::string& name, std::string_view tag);

private:
    void openNews(std::string_view name);

    Suite& m_suite;
    Scripts& m_scripts;
};
