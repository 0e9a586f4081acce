#include "main/filters/FilterChoice.h"

#include <algorithm>

namespace {

std::string inBars(int number)
{
    return "|" + std::to_string(number) + "|";
}

}

bool FilterChoice::anyCondition() const
{
    return std::ranges::any_of(filterConditions(),
                               [this](const FilterCondition& each) { return (*this)[each.number]; });
}

bool FilterChoice::allows(const ScriptFields& stock) const
{
    return std::ranges::all_of(filterConditions(), [&](const FilterCondition& condition) {
        return !(*this)[condition.number] || condition.holds(stock);
    });
}

void FilterChoice::pick(int number)
{
    if (number == removeAll) {
        if (anyCondition())
            clear();
        set(removeAll, true);
        return;
    }
    if ((*this)[number]) {
        set(number, false);
        return;
    }

    if (number == onlyOne || (*this)[onlyOne]) {
        for (const FilterCondition& condition : filterConditions())
            set(condition.number, false);
        set(stopSmartSelection, false);
    }
    set(number, true);
    if (number == onlyOne)
        return;
    set(removeAll, false);
    if (number == stopSmartSelection)
        set(onlyOne, false);
    else if (!(*this)[stopSmartSelection])
        for (int other : filterCondition(number).clears)
            set(other, false);
}

void FilterChoice::clear()
{
    m_chosen.reset();
    set(removeAll, true);
}

void FilterChoice::forgetModes()
{
    set(stopSmartSelection, false);
    set(onlyOne, false);
}

std::string FilterChoice::text() const
{
    FilterChoice saved = *this;
    saved.forgetModes();
    std::string text;
    for (int number = 1; number <= FilterCondition::highestNumber; ++number)
        if (saved[number])
            text += inBars(number);
    return text;
}

FilterChoice FilterChoice::fromText(std::string_view text)
{
    FilterChoice choice;
    for (int number = 1; number <= FilterCondition::highestNumber; ++number)
        choice.set(number, text.find(inBars(number)) != std::string_view::npos);
    choice.forgetModes();
    return choice;
}
