#include "shared/stock/Scripts.h"

#include "platform/files/Files.h"
#include "platform/text/Error.h"
#include "shared/settings/Suite.h"
#include "shared/stock/language/Formulas.h"

Scripts::Scripts(Suite& suite) : m_market(suite) {}

::Script* Scripts::find(std::string_view name) const
{
    auto found = m_byName.find(name);
    return found == m_byName.end() ? nullptr : found->second;
}

::Script& Scripts::Item(std::string_view name) const
{
    if (::Script* record = find(name))
        return *record;
    throw Error(errors::invalidArgument, "There is no stock named \"" + std::string(name) + "\"");
}

::Script& Scripts::Item(int position) const
{
    if (position < 1 || position > Count())
        throw Error(errors::invalidArgument, "There is no stock number " + std::to_string(position));
    return *m_order[position - 1];
}

bool Scripts::Exists(std::string_view name) const
{
    const ::Script* record = find(name);
    return record && record->iName == name;
}

std::string Scripts::ScriptNames() const
{
    std::string names;
    for (const ::Script& record : *this)
        names += "'" + record.iName;
    return names.empty() ? names : names + "'";
}

::Script& Scripts::Add(std::string_view name, std::string_view key)
{
    if (find(key))
        throw Error(errors::duplicateKey, "There is a stock named \"" + std::string(key) + "\" already");
    ::Script& record = *m_records.emplace_back(std::make_unique<::Script>(m_market));
    record.iName = name;
    m_order.push_back(&record);
    if (!key.empty())
        m_byName.emplace(key, &record);
    return record;
}

void Scripts::remove(::Script& record)
{
    // Only the collection forgets it: whoever uses the record can go on.
    std::erase(m_order, &record);
    std::erase_if(m_byName, [&record](const auto& entry) { return entry.second == &record; });
}

void Scripts::MakeAllUnFavorite()
{
    for (::Script& record : *this)
        record.inFavorite = false;
}

void Scripts::LoadPrimes()
{
    m_market.primes = {};
    const std::string text = files::readOrEmpty(m_market.suite.config.PrimesFile());
    for (std::string_view line : files::linesIn(text, files::EmptyLines::stop))
        m_market.primes.add(line);
}

std::string Scripts::FormatScript(std::string_view formula) const
{
    return m_market.formulas->FormatScript(formula, m_market.suite.config.AdminUser);
}
