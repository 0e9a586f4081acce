#include "shared/pricefiles/tables/CRows.h"

#include <algorithm>

#include "platform/text/Error.h"
#include "platform/text/Numbers.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Script.h"
#include "shared/stock/language/Formulas.h"

const CRow& CRows::Item(int position) const
{
    if (position < 1 || position > Count())
        throw Error(errors::outOfRange, "The chart table has no row " + std::to_string(position));
    return m_rows[static_cast<std::size_t>(position - 1)];
}

void CRows::Remove(int position)
{
    Item(position);
    m_rows.erase(m_rows.begin() + position - 1);
}

void CRows::CalcP()
{
    const auto lasted = [this](auto state) {
        constexpr int longest = 99;
        int rows = 1;
        while (rows < std::min(longest, Count()) && state(Item(rows)) == state(Item(rows + 1)))
            ++rows;
        return rows;
    };
    call_ = lasted([](const ::CRow& row) { return std::string_view(row.iCall); });
    sk = lasted([](const ::CRow& row) { return row.iSK >= 50; });
    RSI = lasted([](const ::CRow& row) { return row.iRSI >= 50; });
    EMA = lasted([](const ::CRow& row) { return row.i520EMAPerc >= 0; });
    macd = lasted([](const ::CRow& row) { return row.iMACD >= 0; });
    signal = lasted([](const ::CRow& row) { return row.iSignal >= 0; });
}

void CRows::SetCPVar(std::string_view ScriptName)
{
    const Suite& suite = m_market->suite;
    const std::string key = std::string(ScriptName) + "." + std::to_string(tp.iMinutes);
    const auto variance = [&](std::string_view side) {
        return text::leadingNumber(
            suite.common.ReadIniValue(key + std::string(side), "Settings", suite.config.foxDir() + "CPVar"));
    };
    m_buyCPVariance = variance(".Buy");
    m_sellCPVariance = variance(".Sell");
}

bool CRows::ExecuteSQL(const std::string& formula) const
{
    if (!os)
        throw Error(errors::invalidArgument, "The chart table has no stock record for \"" + formula + "\"");
    return os->ExecuteSQL(m_market->formulas->FormatScript(formula, m_market->suite.config.AdminUser));
}
