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

using R = CRow;
using P = Params;

constexpr ScanCode codes[] = {
    {9, "[{i5EMA}EMA]+", "Price Cross {i5EMA}EMA in North", R::call, crossed<reaches, line<&R::iclose, &R::i5EMA>>},
    {10, "[{i5EMA}EMA]-", "Price Cross {i5EMA}EMA in South", R::call, crossed<leaves, line<&R::iclose, &R::i5EMA>>},
    {11, "[{i20EMA}EMA]+", "Price Cross {i20EMA}EMA in North", R::call, crossed<reaches, line<&R::iclose, &R::i20EMA>>},
    {12, "[{i20EMA}EMA]-", "Price Cross {i20EMA}EMA in South", R::call, crossed<leaves, line<&R::iclose, &R::i20EMA>>},
    {13, "[{i5EMA}{i20EMA}EMA]+", "{i5EMA}EMA Cross {i20EMA}EMA in North", R::call,
     crossed<reaches, zero<&R::i520EMAPerc>>},
    {14, "[{i5EMA}{i20EMA}EMA]-", "{i5EMA}EMA Cross {i20EMA}EMA in South", R::call,
     crossed<sinksTo, zero<&R::i520EMAPerc>>},

    {1, "[MACD BUY]", "MACD Cross Signal In North", R::call, crossed<rises, call>},
    {2, "[MACD SELL]", "MACD Cross Signal In South", R::call, crossed<falls, call>},
    {3, "[CONF. BUY]", "Price Cross CP In North", R::call, buyConfirmed},
    {4, "[CONF. SELL]", "Price Cross CP In South", R::call, sellConfirmed},
    {5, "[MACD]+", "MACD Cross 0 In North", R::call, crossed<reaches, zero<&R::iMACD>>},
    {6, "[MACD]-", "MACD Cross 0 In South", R::call, crossed<leaves, zero<&R::iMACD>>},
    {7, "[Signal]+", "Signal Cross 0 In North", R::call, crossed<reaches, zero<&R::iSignal>>},
    {8, "[Signal]-", "Signal Cross 0 In South", R::call, crossed<leaves, zero<&R::iSignal>>},

    {25, "[SK BUY]", "SK% Cross SD% in North", R::stochastics, crossed<rises, line<&R::iSK, &R::iSD>>},
    {26, "[SK SELL]", "SK% Cross SD% in South", R::stochastics, crossed<falls, line<&R::iSK, &R::iSD>>},
    {27, "[SK {txtSK2}]+", "SK% Crossed {txtSK2} In North", R::stochastics, crossed<rises, bound<&R::iSK, &P::txtSK2>>},
    {28, "[SK {txtSK1}]-", "SK% Crossed {txtSK1} In South", R::stochastics, crossed<falls, bound<&R::iSK, &P::txtSK1>>},
    {29, "[SK {txtSK2}]-", "SK% Crossed {txtSK2} In South", R::stochastics, crossed<falls, bound<&R::iSK, &P::txtSK2>>},
    {30, "[SK {txtSK1}]+", "SK% Crossed {txtSK1} In North", R::stochastics, crossed<rises, bound<&R::iSK, &P::txtSK1>>},
    {19, "[FK BUY]", "FK% Cross SK% in North", R::stochastics, crossed<rises, line<&R::iFK, &R::iSK>>},
    {20, "[FK SELL]", "FK% Cross SK% in South", R::stochastics, crossed<falls, line<&R::iFK, &R::iSK>>},
    {21, "[FK {txtSK2}]+", "FK% Crossed {txtSK2} In North", R::stochastics, crossed<rises, bound<&R::iFK, &P::txtSK2>>},
    {22, "[FK {txtSK1}]-", "FK% Crossed {txtSK1} In South", R::stochastics, crossed<falls, bound<&R::iFK, &P::txtSK1>>},
    {23, "[FK {txtSK2}]-", "FK% Crossed {txtSK2} In South", R::stochastics, crossed<falls, bound<&R::iFK, &P::txtSK2>>},
    {24, "[FK {txtSK1}]+", "FK% Crossed {txtSK1} In North", R::stochastics, crossed<rises, bound<&R::iFK, &P::txtSK1>>},

    {15, "[RSI {txtRSI2}]+", "RSI Crossed {txtRSI2} In North", R::strength,
     crossed<reaches, bound<&R::iRSI, &P::txtRSI2>>},
    {17, "[RSI {txtRSI1}]-", "RSI Crossed {txtRSI1} In South", R::strength,
     crossed<sinksTo, bound<&R::iRSI, &P::txtRSI1>>},
    {16, "[RSI {txtRSI2}]-", "RSI Crossed {txtRSI2} In South", R::strength,
     crossed<leaves, bound<&R::iRSI, &P::txtRSI2>>},
    {18, "[RSI {txtRSI1}]+", "RSI Crossed {txtRSI1}  In North", R::strength,
     crossed<reaches, bound<&R::iRSI, &P::txtRSI1>>},
};
static_assert(std::size(codes) == lastScanCode);

/// Appends the code, with values in place of the parameters that it names.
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
