#pragma once
// Starts the suite's other programs for a stock. Every program but the main one has one of these. Nothing is waited
// for; a program that isn't there, or a stock that isn't loaded, is an error.

#include <string_view>

class Scripts;
class Suite;

class Calls
{
public:
    Calls(Suite& suite, Scripts& scripts) : m_suite(suite), m_scripts(scripts) {}

    // Among the intervals of the menus, these stand for something else:
    static constexpr int webChart = 300;
    static constexpr int movingAverages = 1000;

    // An empty name starts nothing. `interval` is 2, 5, 15, interval::daily or interval::weekly.

    void Wendle(std::string_view name, int interval); // a bar chart; for interval 300 the one at TradingView
    void Pelmar(std::string_view name);               // the outside technical charts
    void DMAOXA(std::string_view name);               // the moving-average tracker
    /// A chart table with the parameters of a section of the settings, "Settings" or "Scanner". Interval 1000 is the
    /// moving-average tracker.
    void Oxa(std::string_view name, int interval, std::string_view section);

    void OpenSticky(std::string_view name);
    void openNews(std::string_view name); // in the user's browser

    // Windows of the main program.

    /// `trade` is "BUY" or "SELL"; the main program asks for the rest.
    void tradeBookTransaction(std::string_view name, double price, std::string_view trade, std::string_view reason);
    void showIndicators(std::string_view name);
    void showGann(std::string_view name);

private:
    Suite& m_suite;
    Scripts& m_scripts;
};
