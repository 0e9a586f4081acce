#include "main/filters/frmFilters.h"

#include <QGuiApplication>

#include "main/filters/Filters.h"
#include "platform/text/Numbers.h"
#include "shared/settings/Suite.h"

namespace {

struct Option {
    std::string_view caption;
    std::string_view toolTip;
    double gapAbove;
};

/// In the order of their numbers, from `stopSmartSelection` on.
constexpr Option options[] = {
    {"Filters - Stop Smart Selection",
     "Allows multiple filters selection freely without any order if this options is Selected", 50},
    {"Filters - Select Only One At a Time", "Allow only one filter to select at a time if this option is Selected", 30},
    {"Filters - Remove All", "Removing All Other Selected Filters (Ctrl + R)", 30},
};

}

frmFilters::frmFilters(Suite& suite, Filters& filters) : m_suite(suite), m_filters(filters)
{
    setCaption("Filters - Brackmoor");
}

std::string frmFilters::captionOf(int number)
{
    if (number >= FilterChoice::stopSmartSelection && number <= FilterChoice::removeAll)
        return std::string(options[number - FilterChoice::stopSmartSelection].caption);
    const FilterCondition& condition = filterCondition(number);
    return numbered(condition.row, condition.caption);
}

void frmFilters::onLoad()
{
    Column daily{"Daily Filters"}, weekly{"Weekly Filters"};
    for (const FilterCondition& condition : filterConditions())
        (condition.weekly ? weekly : daily)
            .entries.push_back(
                {condition.number, captionOf(condition.number), condition.toolTip, double(condition.gapAbove)});
    std::vector<Entry> below;
    for (int number = FilterChoice::stopSmartSelection; const Option& option : options)
        below.push_back({number++, std::string(option.caption), option.toolTip, option.gapAbove});

    const int size = m_suite.config.FilterWindowsSize();
    layOut(size == 0 ? Size{4560, 200, 8} : size == 1 ? Size{4590, 210, 9} : Size{5150, 220, 10}, daily, weekly, below);
    restorePlace();
    m_suite.config.FilterFormLoaded = true;
}

void frmFilters::restorePlace()
{
    const auto left = text::number(m_suite.common.ReadIniValue("FilterLeft", "Settings"));
    const auto top = text::number(m_suite.common.ReadIniValue("FilterTop", "Settings"));
    constexpr double beyondAnyScreen = 1e6;
    if (!left || !top || std::abs(*left) + std::abs(*top) > beyondAnyScreen ||
        !QGuiApplication::screenAt({desktop::pixels(*left), desktop::pixels(*top)}))
        return centerOnScreen();
    Left(*left);
    Top(*top);
}

void frmFilters::onUnload()
{
    m_suite.config.FilterFormLoaded = false;
    if (state() != desktop::WindowState::minimized)
        m_suite.common.WriteIniValues(
            {{"FilterTop", text::fromNumber(Top())}, {"FilterLeft", text::fromNumber(Left())}}, "Settings");
}

void frmFilters::onKeyDown(desktop::Key& key)
{
    LabelPicker::onKeyDown(key);
    if (!key.handled)
        m_filters.KeyDown(key);
}

bool frmFilters::isChosen(int number) const
{
    return m_filters.SelectedFilters()[number];
}

void frmFilters::pick(int number)
{
    m_filters.pick(number);
}
