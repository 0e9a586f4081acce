#include "main/filters/FilterChoice.h"

namespace {

std::string inBars(int number)
{
    return "|" + std::to_string(number) + "|";
}

}

bool FilterChoice::anyCondition() const
{
    return (m_chosen << (removeAll - FilterCondition::last)).any();
}

bool FilterChoice::allows(const ScriptFields& stock) const
{
    for (int number = 1; number <= FilterCondition::last; ++number)
        if ((*this)[number] && !filterCondition(number).holds(stock))
            return false;
    return true;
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

    if (number == onlyOne || (*this)[onlyOne])
        clearUpTo(stopSmartSelection);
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

void FilterChoice::clearUpTo(int last)
{
    for (int number = 1; number <= last; ++number)
        set(number, false);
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
    for (int number = 1; number <= removeAll; ++number)
        if (saved[number])
            text += inBars(number);
    return text;
}

FilterChoice FilterChoice::fromText(std::string_view text)
{
    FilterChoice choice;
    for (int number = 1; number <= removeAll; ++number)
        choice.set(number, text.find(inBars(number)) != std::string_view::npos);
    choice.forgetModes();
    return choice;
}
