#include "scanner/trackers/CallTracker.h"

#include <algorithm>

#include "platform/text/Text.h"
#include "shared/stock/Script.h"

namespace scanner {

bool CallTracker::ExecuteSQL(std::string_view formula) const
{
    using expression::field;
    static constexpr expression::Member members[] = {
        field<&CallTracker::iName>("iName"),
        field<&CallTracker::price>("price"),
        field<&CallTracker::ChangePerc>("ChangePerc"),
#define CALL_VALUE(name, type, source)                                                                                 \
    field<&CallTracker::i5##name>("i5" #name), field<&CallTracker::i30##name>("i30" #name),
#include "scanner/trackers/callvalues.def"
#undef CALL_VALUE
    };
    static constexpr expression::Class record = {"CallTracker", members};
    const expression::Named scope[] = {{"S", &record}};
    return expression::Expression(formula, scope).holds(*this);
}

const CallTracker& CallTrakers::Add(const Script& stock, const CRows& crs5, const CRows& crs30)
{
    if (positionOf(stock.iName) > 0)
        throw Error(errors::duplicateKey, "The calls of " + stock.iName + " are there already");
    CallTracker record{stock.iName, stock.Price, stock.dChangePerc};
    takeMinuteCalls(record, crs5, crs30);
    return m_records.emplace_back(std::move(record));
}

const CallTracker& CallTrakers::Item(int position) const
{
    if (position < 1 || position > Count())
        throw Error(errors::outOfRange, "There are no calls of that stock");
    return m_records[std::size_t(position - 1)];
}

void CallTrakers::Remove(int position)
{
    Item(position);
    m_records.erase(m_records.begin() + position - 1);
}

int CallTrakers::positionOf(std::string_view name) const
{
    const auto found =
        std::ranges::find_if(m_records, [&](const CallTracker& each) { return text::equalNoCase(each.iName, name); });
    return found == m_records.end() ? 0 : int(found - m_records.begin()) + 1;
}

std::string CallTrakers::FormatScript(std::string_view formula)
{
    std::string result = text::replace(formula, "%", "Perc");
    for (std::string_view joint : {" & ", " n "})
        result = text::replaceNoCase(result, joint, " And ");
    for (const std::string minutes : {"5", "30"})
        for (const char* name : {"Call", "SK", "RSI", "EMAPerc", "MACD", "Signal", "CPPerc"})
            result = text::replaceNoCase(result, minutes + name, "i" + minutes + name);
    for (const std::string call : {"Buy", "Sell"})
        result = text::replaceNoCase(result, call, '"' + call + '"');
    return result;
}

}
