#include "shared/stock/Script.h"

#include "shared/settings/Suite.h"
#include "shared/stock/language/Formulas.h"

namespace {

/// A line of a price file: the day number and five prices and volumes.
std::string priceRow(std::int64_t date, std::initializer_list<double> values)
{
    std::string row = text::fromNumber(date);
    for (double value : values)
        row += "," + text::format(value, text::Pattern::decimals2);
    return row;
}

}

std::string Script::dRow() const
{
    return priceRow(m_market->suite.config.Files123Date, {dOpen, dHigh, dLow, Price, dVolume});
}

std::string Script::wRow() const
{
    return priceRow(m_market->suite.config.Files123Date, {wOpen, wHigh, wLow, Price, wVolume()});
}

std::string Script::DBVersion() const
{
    Suite& suite = m_market->suite;
    return suite.common.ReadIniValue(iName, "Version", suite.config.DBIniFile());
}

void Script::DBVersion(std::string_view version)
{
    Suite& suite = m_market->suite;
    suite.common.WriteIniValue(iName, version, "Version", suite.config.DBIniFile());
}

bool Script::ExecuteSQL(std::string_view formula) const
{
    return m_market->formulas->ExecuteSQL(*this, formula);
}

std::string Script::Eval(std::string_view formula) const
{
    return m_market->formulas->Eval(*this, formula);
}

bool Script::ScriptExists(std::string_view formula, int d1, int d2, bool AllExists) const
{
    Window window = OrderRange(d1, d2);
    return m_market->formulas->ScriptExists(*this, formula, window.first, window.last, AllExists);
}
