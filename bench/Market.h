#pragma once
// 2,000 made-up stocks by 66 columns whose prices all move.

#include <array>
#include <cstdint>
#include <random>
#include <string>
#include <vector>

#include "platform/desktop/ListView.h"

namespace bench {

inline constexpr int columns = 66;

struct Stock {
    std::string name;
    double close;
    std::array<double, columns> figures;
};

class Market
{
public:
    explicit Market(int count = 2000)
    {
        for (int i = 0; i < count; ++i) {
            std::string name = i % 7 ? "STOCK" : "M&MFIN";
            m_stocks.push_back({name + std::to_string(i), 20 + (m_random() % 300'000) / 100.0, {}});
        }
        tick();
    }

    /// Every price changes, and with it every figure.
    void tick()
    {
        for (Stock& stock : m_stocks) {
            double price = stock.close * (0.97 + double(m_random() % 6000) / 100'000);
            for (int i = 1; i < columns; ++i)
                stock.figures[std::size_t(i)] = i % 2 ? price + i : (price / stock.close - 1) * 100 + i / 50.0;
        }
    }

    const std::vector<Stock>& stocks() const { return m_stocks; }

private:
    std::mt19937 m_random{7};
    std::vector<Stock> m_stocks;
};

inline void showMarket(desktop::ListView& list, const Market& market)
{
    using namespace desktop;
    ListView::Filling filling(list);
    for (int i = 0; i < columns; ++i) {
        std::string key = i == 0 ? "Name" : i % 2 ? "Price" + std::to_string(i) : "Change" + std::to_string(i) + "%";
        list.addColumn({.key = key, .width = i ? 900.0 : 1300.0, .align = i ? Align::right : Align::left});
    }
    list.computeCells<Stock>([](const Stock& stock, int column, Cell& cell) {
        if (column == 0)
            return;
        double figure = stock.figures[std::size_t(column)];
        cell.set(figure, text::Pattern::decimals2);
        if (column % 2 == 0) {
            cell.append("%");
            cell.color = figure < 0 ? rgb(192, 0, 0) : rgb(0, 128, 0);
        }
    });
    for (const Stock& stock : market.stocks())
        list.add(stock.name, stock.name, &stock);
}

}
