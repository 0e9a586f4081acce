#pragma once
// The thirty crossing codes of chart tables as check boxes, in two columns. Their numbers are what the parameter file
// stores, and what the tables' notifications go by.

#include <QWidget>
#include <string>
#include <string_view>
#include <vector>

namespace desktop {
class CheckBox2;
}
class ParameterBoxes;

class CrossingChoices : public QWidget
{
public:
    CrossingChoices();

    /// Writes the periods and bounds into the labels: once at the start, and whenever they change.
    void relabel(const ParameterBoxes& parameters);

    /// The list "|1|2|12|"; "|" for none. A number counts only between two bars.
    std::string selected() const;
    void select(std::string_view list);

    desktop::CheckBox2& box(int number) const { return *m_boxes.at(std::size_t(number - 1)); } // 1 to 30

private:
    std::vector<desktop::CheckBox2*> m_boxes;
};
