#pragma once
// Which entries of the filter picker are chosen: the conditions by their numbers, and the three entries below them.

#include <bitset>
#include <string>
#include <string_view>

#include "main/filters/FilterConditions.h"

class FilterChoice
{
public:
    static constexpr int stopSmartSelection = 71; // a condition clears no others
    static constexpr int onlyOne = 72;            // it clears all others
    static constexpr int removeAll = 73;

    bool operator[](int number) const { return m_chosen.test(std::size_t(number)); }
    bool anyCondition() const;
    /// Whether the stock meets every chosen condition.
    bool allows(const ScriptFields& stock) const;

    /// A click on that entry.
    void pick(int number);
    /// Leaves nothing chosen but "Remove All".
    void clear();
    /// Ends `stopSmartSelection` and `onlyOne`, which last only as long as the picker that shows them.
    void forgetModes();

    /// As the settings file holds a set: "|1||36|".
    std::string text() const;
    static FilterChoice fromText(std::string_view text);

private:
    void set(int number, bool chosen) { m_chosen.set(std::size_t(number), chosen); }

    std::bitset<FilterCondition::highestNumber + 1> m_chosen;
};
