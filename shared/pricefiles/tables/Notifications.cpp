// The notifications of chart rows: short codes for what turned or crossed between a row and the one before it.

#include <algorithm>

#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "shared/pricefiles/tables/CRows.h"
#include "shared/pricefiles/tables/Crossing.h"
#include "shared/pricefiles/tables/ScanCodes.h"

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

constexpr ScanCode codes[] = {
    {9, "[{i5EMA}EMA]+", "Price Cross {i5EMA}EMA in North", CRow::call,
     crossed<reaches, line<&CRow::iclose, &CRow::i5EMA>>},
    {10, "[{i5EMA}EMA]-", "Price Cross {i5EMA}EMA in South", CRow::call,
     crossed<leaves, line<&CRow::iclose, &CRow::i5EMA>>},
    {11, "[{i20EMA}EMA]+", "Price Cross {i20EMA}EMA in North", CRow::call,
     crossed<reaches, line<&CRow::iclose, &CRow::i20EMA>>},
    {12, "[{i20EMA}EMA]-", "Price Cross {i20EMA}EMA in South", CRow::call,
     crossed<leaves, line<&CRow::iclose, &CRow::i20EMA>>},
    {13, "[{i5EMA}{i20EMA}EMA]+", "{i5EMA}EMA Cross {i20EMA}EMA in North", CRow::call,
     crossed<reaches, zero<&CRow::i520EMAPerc>>},
    {14, "[{i5EMA}{i20EMA}EMA]-", "{i5EMA}EMA Cross {i20EMA}EMA in South", CRow::call,
     crossed<sinksTo, zero<&CRow::i520EMAPerc>>},

    {1, "[MACD BUY]", "MACD Cross Signal In North", CRow::call, crossed<rises, call>},
    {2, "[MACD SELL]", "MACD Cross Signal In South", CRow::call, crossed<falls, call>},
    {3, "[CONF. BUY]", "Price Cross CP In North", CRow::call, buyConfirmed},
    {4, "[CONF. SELL]", "Price Cross CP In South", CRow::call, sellConfirmed},
    {5, "[MACD]+", "MACD Cross 0 In North", CRow::call, crossed<reaches, zero<&CRow::iMACD>>},
    {6, "[MACD]-", "MACD Cross 0 In South", CRow::call, crossed<leaves, zero<&CRow::iMACD>>},
    {7, "[Signal]+", "Signal Cross 0 In North", CRow::call, crossed<reaches, zero<&CRow::iSignal>>},
    {8, "[Signal]-", "Signal Cross 0 In South", CRow::call, crossed<leaves, zero<&CRow::iSignal>>},

    {25, "[SK BUY]", "SK% Cross SD% in North", CRow::stochastics, crossed<rises, line<&CRow::iSK, &CRow::iSD>>},
    {26, "[SK SELL]", "SK% Cross SD% in South", CRow::stochastics, crossed<falls, line<&CRow::iSK, &CRow::iSD>>},
    {27, "[SK {txtSK2}]+", "SK% Crossed {txtSK2} In North", CRow::stochastics,
     crossed<rises, bound<&CRow::iSK, &Params::txtSK2>>},
    {28, "[SK {txtSK1}]-", "SK% Crossed {txtSK1} In South", CRow::stochastics,
     crossed<falls, bound<&CRow::iSK, &Params::txtSK1>>},
    {29, "[SK {txtSK2}]-", "SK% Crossed {txtSK2} In South", CRow::stochastics,
     crossed<falls, bound<&CRow::iSK, &Params::txtSK2>>},
    {30, "[SK {txtSK1}]+", "SK% Crossed {txtSK1} In North", CRow::stochastics,
     crossed<rises, bound<&CRow::iSK, &Params::txtSK1>>},
    {19, "[FK BUY]", "FK% Cross SK% in North", CRow::stochastics, crossed<rises, line<&CRow::iFK, &CRow::iSK>>},
    {20, "[FK SELL]", "FK% Cross SK% in South", CRow::stochastics, crossed<falls, line<&CRow::iFK, &CRow::iSK>>},
    {21, "[FK {txtSK2}]+", "FK% Crossed {txtSK2} In North", CRow::stochastics,
     crossed<rises, bound<&CRow::iFK, &Params::txtSK2>>},
    {22, "[FK {txtSK1}]-", "FK% Crossed {txtSK1} In South", CRow::stochastics,
     crossed<falls, bound<&CRow::iFK, &Params::txtSK1>>},
    {23, "[FK {txtSK2}]-", "FK% Crossed {txtSK2} In South", CRow::stochastics,
     crossed<falls, bound<&CRow::iFK, &Params::txtSK2>>},
    {24, "[FK {txtSK1}]+", "FK% Crossed {txtSK1} In North", CRow::stochastics,
     crossed<rises, bound<&CRow::iFK, &Params::txtSK1>>},

    {15, "[RSI {txtRSI2}]+", "RSI Crossed {txtRSI2} In North", CRow::strength,
     crossed<reaches, bound<&CRow::iRSI, &Params::txtRSI2>>},
    {17, "[RSI {txtRSI1}]-", "RSI Crossed {txtRSI1} In South", CRow::strength,
     crossed<sinksTo, bound<&CRow::iRSI, &Params::txtRSI1>>},
    {16, "[RSI {txtRSI2}]-", "RSI Crossed {txtRSI2} In South", CRow::strength,
     crossed<leaves, bound<&CRow::iRSI, &Params::txtRSI2>>},
    {18, "[RSI {txtRSI1}]+", "RSI Crossed {txtRSI1}  In North", CRow::strength,
     crossed<reaches, bound<&CRow::iRSI, &Params::txtRSI1>>},
};
static_assert(std::size(codes) == lastScanCode);

/// With the values of the parameters that it names.
void append(std::string& text, std::string_view code, const Params& params)
{
    for (std::size_t brace = code.find('{'); brace != std::string_view::npos; brace = code.find('{')) {
        const std::size_t end = code.find('}');
        text.append(code.substr(0, brace)) += text::fromNumber(params.value(code.substr(brace + 1, end - brace - 1)));
        code.remove_prefix(end + 1);
    }
    text += code;
}

}

std::span<const ScanCode> scanCodes()
{
    return codes;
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
        for (const ScanCode& code : codes) {
            const auto number = static_cast<std::size_t>(code.number);
            if (number >= m_chosen.size() || !m_chosen[number] || !before.has(code.needs) ||
                !code.holds(now, before, tp))
                continue;
            text.append(text.empty() ? "" : " ");
            append(text, code.code, tp);
        }
        any |= !text.empty();
    }
    return any;
}
