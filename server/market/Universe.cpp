#include "server/market/Universe.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "server/market/Calendar.h"
#include "server/market/Random.h"

namespace server {

namespace {

struct Index {
    std::string_view name;
    Sector sector;
    double price;
};

constexpr Index indices[] = {
    {names::nifty, Sector::none, 24500},       {"^BANKNIFTY", Sector::bank, 55200},
    {"^SENSEX", Sector::none, 80600},          {"^NIFTYIT", Sector::technology, 37800},
    {"^NIFTYPHARMA", Sector::medicine, 21650}, {"^NIFTYINFRA", Sector::building, 8930},
    {"^NIFTYMID50", Sector::none, 16400},      {"^NIFTYPSE", Sector::power, 9720},
};

struct Known {
    std::string_view name;
    Sector sector;
    double price;
    double volume;
};

// Large companies: all of them are in the main index.
constexpr Known known[] = {
    {names::ampersand, Sector::motor, 2980, 2.6e6}, {names::dear, Sector::motor, 198000, 9.0e3},
    {"ACC", Sector::building, 1890, 4.1e5},         {"SBIN", Sector::bank, 805, 1.4e7},
    {"RELIANCE", Sector::chemicals, 1430, 1.1e7},   {"ICICIBANK", Sector::bank, 1420, 9.2e6},
    {"AXISBANK", Sector::bank, 1190, 6.8e6},        {"PNB", Sector::bank, 108, 3.1e7},
    {"ASIANPAINT", Sector::chemicals, 2250, 9.5e5}, {"BAJAJ-AUTO", Sector::motor, 8620, 3.4e5},
    {"AMBUJACEM", Sector::building, 552, 2.9e6},    {"ADANIENT", Sector::none, 2510, 1.2e6},
};

// Houses of companies, as the exchange has them: each is in several trades.
constexpr std::string_view houses[] = {
    "AMBAR",  "ANJANI", "ARUNA",   "BHIMA",  "CHAITRA", "DEVGIRI", "DHRUVA", "GAGAN",  "GIRNAR", "HIMADRI", "INDRAY",
    "JHELUM", "KALIND", "KEDAR",   "KIRAN",  "KOYNA",   "LALIMA",  "MALHAR", "MANDOV", "MEGHNA", "MEHUL",   "MRIDUL",
    "NARMAD", "NETRA",  "NILGIRI", "NISHAD", "PAVANA",  "PENNAR",  "PRERNA", "PURVA",  "RAMGAN", "REVATI",  "ROHINI",
    "RUPALI", "SABAR",  "SAHYA",   "SARAYU", "SHIVNA",  "SONAL",   "SUTLEJ", "TAPTI",  "TARANG", "TEESTA",  "TUNGA",
    "UDAYAN", "UJWAL",  "VAIGAI",  "VARSHA", "VASANT",  "VINDHYA", "VIPUL",  "YAMUNA",
};

struct Trade {
    std::string_view ending;
    Sector sector;
};

constexpr Trade tradesOfHouses[] = {
    {"", Sector::none},           {"BANK", Sector::bank},     {"FIN", Sector::finance},  {"TECH", Sector::technology},
    {"SOFT", Sector::technology}, {"LABS", Sector::medicine}, {"CEM", Sector::building}, {"INFRA", Sector::building},
    {"STL", Sector::steel},       {"PWR", Sector::power},     {"AUTO", Sector::motor},   {"CHEM", Sector::chemicals},
    {"TEX", Sector::textile},     {"FOOD", Sector::food},     {"PAPR", Sector::paper},
};

Company company(std::string_view name, Sector sector, double price, double volume)
{
    Chance chance(seed(name));
    Company one;
    one.stock.name = name;
    one.sector = sector;
    one.price = price;
    one.volume = volume;
    one.volatility = chance.uniform(0.008, 0.019);
    one.market = chance.uniform(0.6, 1.5);
    return one;
}

Company index(const Index& index)
{
    Company one = company(index.name, index.sector, index.price, 0);
    one.stock.index = true;
    one.stock.futures = index.price > 20000 && index.name != "^SENSEX" && index.name != "^NIFTYIT";
    one.volatility = 0.0012;
    one.market = index.name == names::nifty ? 1 : Chance(seed(index.name)).uniform(0.94, 1.08);
    return one;
}

Company small(std::string_view house, const Trade& trade, std::int64_t firstDay)
{
    const std::string name = std::string(house) + std::string(trade.ending);
    Chance chance(seed(name), 7);
    const double price = std::exp(chance.uniform(std::log(22.0), std::log(3600.0)));
    const double money = std::exp(chance.uniform(std::log(1.5e7), std::log(2.5e9))); // traded a day, in rupees
    Company one = company(name, trade.sector, price, std::max(money / price, 2.0e4));
    one.thin = money < 4.5e7;
    one.stock.futures = money > 5e8;
    one.stock.ban = one.stock.futures && chance.once(0.05);
    if (chance.once(0.08)) // listed in one of the last few years
        one.listed = tradingDayFrom(text::days(text::moment(2021, 1, 4)) + static_cast<int>(chance.uniform(0, 1400)));
    if (one.listed > firstDay - 60)
        one.listed = 0;
    return one;
}

/// The main index has fifty members: the known companies and the most traded of the others.
void fillMainIndex(std::vector<Company>& all)
{
    std::vector<Company*> others;
    auto places = 50 - std::count_if(all.begin(), all.end(), [](const Company& one) { return one.stock.nifty; });
    for (Company& one : all)
        if (one.stock.futures && !one.stock.index && !one.stock.nifty && one.listed == 0)
            others.push_back(&one);
    std::sort(others.begin(), others.end(),
              [](const Company* a, const Company* b) { return a->price * a->volume > b->price * b->volume; });
    for (std::size_t i = 0; i < others.size() && places > 0; ++i, --places)
        others[i]->stock.nifty = true;
}

}

std::vector<Company> universe(std::int64_t firstDay)
{
    std::vector<Company> all;
    all.push_back(index(indices[0]));
    for (const Known& one : known) {
        all.push_back(company(one.name, one.sector, one.price, one.volume));
        all.back().stock.nifty = all.back().stock.futures = true;
    }

    all[2].volatility = 0.007; // calm enough to stay above 100,000
    all[2].market = 0.4;

    Company young = company(names::young, Sector::technology, 412, 1.9e6);
    young.listed = firstDay;
    for (int day = 0; day < 10; ++day)
        young.listed = tradingDayUpTo(young.listed - 1);
    Company quiet = company(names::quietToday, Sector::paper, 64, 2.4e4);
    quiet.thin = true;
    all.insert(all.begin() + 3, {young, quiet});
    // Never the sixth: trackers and views try their formulas on that stock, so it needs prices and a history.
    all.insert(all.begin() + 8, company(names::neverTraded, Sector::textile, 0, 0));

    for (std::size_t i = 1; i < std::size(indices); ++i)
        all.push_back(index(indices[i]));
    const auto special = static_cast<std::ptrdiff_t>(all.size());
    for (const std::string_view house : houses)
        for (const Trade& trade : tradesOfHouses)
            if (Chance(seed(house), seed(trade.ending)).once(0.68) && house.size() + trade.ending.size() <= 10)
                all.push_back(small(house, trade, firstDay));
    std::sort(all.begin() + special, all.end(),
              [](const Company& a, const Company& b) { return a.stock.name < b.stock.name; });

    fillMainIndex(all);
    for (Company& one : all)
        one.stock.bank = one.stock.futures && one.sector == Sector::bank;
    return all;
}

}
