// The notifications of chart rows: short codes for what turned or crossed between a row and the one before it.

#include <algorithm>

#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "shared/pricefiles/tables/CRows.h"
#include "shared/pricefiles/tables/Crossing.h"

namespace {

using namespace crossing;
using Params = TechParams;

// --- On which side of something a row stands.

int call(const CRow& row, const Params&)
{
    return row.iCall == "Buy" ? 1 : row.iCall == "Sell" ? -1 : 0;
}

template <double CRow::*value>
int zero(const CRow& row, const Params&)
{
    return side(row.*value, 0.0);
}

template <double CRow::*value, double CRow::*other>
int line(const CRow& row, const Params&)
{
    return side(row.*value, row.*other);
}

/// In single precision: a mean that comes to 79.99999999999999 stands on 80.
template <double CRow::*value, double Params::*level>
int bound(const CRow& row, const Params& params)
{
    return side(static_cast<float>(row.*value), static_cast<float>(params.*level));
}

using Condition = bool (*)(const CRow& now, const CRow& before, const Params& params);

template <Way way, int (*side)(const CRow&, const Params&)>
bool crossed(const CRow& now, const CRow& before, const Params& params)
{
    return way(side(before, params), side(now, params));
}

/// A close beyond the change price confirms the call.
bool buyConfirmed(const CRow& now, const CRow& before, const Params&)
{
    return now.iCall == "Buy" && before.iCall == "Buy" && now.iclose > now.iCP && before.iclose <= now.iCP;
}

bool sellConfirmed(const CRow& now, const CRow& before, const Params&)
{
    return now.iCall == "Sell" && before.iCall == "Sell" && now.iclose <= now.iCP && before.iclose > now.iCP;
}

struct Code {
    int number; // under which the user's choices are kept
    /// The row before must have had the value: nothing crosses what wasn't there.
    CRow::Part needs;
    Condition holds;
    std::string_view begin; // of the code, then up to two parameters
    std::string_view end = {};
    double Params::*first = nullptr;
    double Params::*second = nullptr;
};

/// In the order in which a row shows them.
constexpr Code codes[] = {
    {9, CRow::call, crossed<reaches, line<&CRow::iclose, &CRow::i5EMA>>, "[", "EMA]+", &Params::i5EMA},
    {10, CRow::call, crossed<leaves, line<&CRow::iclose, &CRow::i5EMA>>, "[", "EMA]-", &Params::i5EMA},
    {11, CRow::call, crossed<reaches, line<&CRow::iclose, &CRow::i20EMA>>, "[", "EMA]+", &Params::i20EMA},
    {12, CRow::call, crossed<leaves, line<&CRow::iclose, &CRow::i20EMA>>, "[", "EMA]-", &Params::i20EMA},
    {13, CRow::call, crossed<reaches, zero<&CRow::i520EMAPerc>>, "[", "EMA]+", &Params::i5EMA, &Params::i20EMA},
    {14, CRow::call, crossed<sinksTo, zero<&CRow::i520EMAPerc>>, "[", "EMA]-", &Params::i5EMA, &Params::i20EMA},

    {1, CRow::call, crossed<rises, call>, "[MACD BUY]"},
    {2, CRow::call, crossed<falls, call>, "[MACD SELL]"},
    {3, CRow::call, buyConfirmed, "[CONF. BUY]"},
    {4, CRow::call, sellConfirmed, "[CONF. SELL]"},
    {5, CRow::call, crossed<reaches, zero<&CRow::iMACD>>, "[MACD]+"},
    {6, CRow::call, crossed<leaves, zero<&CRow::iMACD>>, "[MACD]-"},
    {7, CRow::call, crossed<reaches, zero<&CRow::iSignal>>, "[Signal]+"},
    {8, CRow::call, crossed<leaves, zero<&CRow::iSignal>>, "[Signal]-"},

    {25, CRow::stochastics, crossed<rises, line<&CRow::iSK, &CRow::iSD>>, "[SK BUY]"},
    {26, CRow::stochastics, crossed<falls, line<&CRow::iSK, &CRow::iSD>>, "[SK SELL]"},
    {27, CRow::stochastics, crossed<rises, bound<&CRow::iSK, &Params::txtSK2>>, "[SK ", "]+", &Params::txtSK2},
    {28, CRow::stochastics, crossed<falls, bound<&CRow::iSK, &Params::txtSK1>>, "[SK ", "]-", &Params::txtSK1},
    {29, CRow::stochastics, crossed<falls, bound<&CRow::iSK, &Params::txtSK2>>, "[SK ", "]-", &Params::txtSK2},
    {30, CRow::stochastics, crossed<rises, bound<&CRow::iSK, &Params::txtSK1>>, "[SK ", "]+", &Params::txtSK1},
    {19, CRow::stochastics, crossed<rises, line<&CRow::iFK, &CRow::iSK>>, "[FK BUY]"},
    {20, CRow::stochastics, crossed<falls, line<&CRow::iFK, &CRow::iSK>>, "[FK SELL]"},
    {21, CRow::stochastics, crossed<rises, bound<&CRow::iFK, &Params::txtSK2>>, "[FK ", "]+", &Params::txtSK2},
    {22, CRow::stochastics, crossed<falls, bound<&CRow::iFK, &Params::txtSK1>>, "[FK ", "]-", &Params::txtSK1},
    {23, CRow::stochastics, crossed<falls, bound<&CRow::iFK, &Params::txtSK2>>, "[FK ", "]-", &Params::txtSK2},
    {24, CRow::stochastics, crossed<rises, bound<&CRow::iFK, &Params::txtSK1>>, "[FK ", "]+", &Params::txtSK1},

    {15, CRow::strength, crossed<reaches, bound<&CRow::iRSI, &Params::txtRSI2>>, "[RSI ", "]+", &Params::txtRSI2},
    {17, CRow::strength, crossed<sinksTo, bound<&CRow::iRSI, &Params::txtRSI1>>, "[RSI ", "]-", &Params::txtRSI1},
    {16, CRow::strength, crossed<leaves, bound<&CRow::iRSI, &Params::txtRSI2>>, "[RSI ", "]-", &Params::txtRSI2},
    {18, CRow::strength, crossed<reaches, bound<&CRow::iRSI, &Params::txtRSI1>>, "[RSI ", "]+", &Params::txtRSI1},
};

}

void CRows::SetArrN(int first, int last)
{
    m_chosen.assign(static_cast<std::size_t>(std::max(last, 0)) + 1, false);
    for (int number = std::max(first, 0); number <= last; ++number)
        m_chosen[static_cast<std::size_t>(number)] =
            text::contains(tp.Notifications, "|" + std::to_string(number) + "|");
}

bool CRows::UpdateNotifications(int rows)
{
    bool any = false;
    for (int position = std::min(rows, Count() - 1); position >= 1; --position) {
        ::CRow& now = Item(position);
        const ::CRow& before = Item(position + 1);
        std::string& text = now.iNotifications;
        text.clear();
        for (const Code& code : codes) {
            const auto number = static_cast<std::size_t>(code.number);
            if (number >= m_chosen.size() || !m_chosen[number] || !before.has(code.needs) ||
                !code.holds(now, before, tp))
                continue;
            text.append(text.empty() ? "" : " ").append(code.begin);
            for (const auto parameter : {code.first, code.second})
                text += parameter ? text::fromNumber(tp.*parameter) : "";
            text += code.end;
        }
        any |= !text.empty();
    }
    return any;
}
