#include "shared/windows/indicators/CrossingChoices.h"

#include <QGridLayout>
#include <algorithm>

#include "platform/desktop/CheckBox2.h"
#include "platform/text/Text.h"
#include "shared/pricefiles/tables/ScanCodes.h"
#include "shared/windows/indicators/ParameterBoxes.h"

namespace {

constexpr int familyBegins[] = {9, 15, 19, 25};
constexpr std::size_t codeWidth = 15; // characters

std::string filledIn(std::string_view pattern, const files::IniEntries& values)
{
    std::string label(pattern);
    for (const auto& [key, value] : values)
        label = text::replace(label, "{" + key + "}", value);
    return label;
}

}

CrossingChoices::CrossingChoices()
{
    QFont even(QStringLiteral("Courier New")); // so that the descriptions line up
    even.setStyleHint(QFont::Monospace);
    even.setPointSizeF(font().pointSizeF());
    auto* grid = new QGridLayout(this);
    grid->setContentsMargins(0, 0, 0, 0);
    grid->setVerticalSpacing(1);
    grid->setColumnStretch(0, 1);
    grid->setColumnStretch(1, 1);

    int row = -1;
    for (int number = 1; number <= lastScanCode; ++number) {
        if (std::ranges::find(familyBegins, number) != std::end(familyBegins))
            grid->setRowMinimumHeight(++row, 3);
        const bool left = number % 2 == 1;
        row += left;
        auto* choice = m_boxes.emplace_back(new desktop::CheckBox2);
        choice->setFont(even);
        choice->onKeyDown = [this, number](desktop::Key& key) {
            const int step = key.is(desktop::keys::down) ? 1 : key.is(desktop::keys::up) ? -1 : 0;
            key.handled = step != 0;
            if (key.handled)
                box(std::clamp(number + step, 1, lastScanCode)).setFocus();
        };
        grid->addWidget(choice, row, left ? 0 : 1);
    }
}

void CrossingChoices::relabel(const ParameterBoxes& parameters)
{
    const files::IniEntries values = parameters.entries();
    for (const ScanCode& each : scanCodes()) {
        std::string code = filledIn(each.code, values);
        code.resize(codeWidth, ' ');
        box(each.number).Text(code + filledIn(each.description, values));
    }
}

std::string CrossingChoices::selected() const
{
    std::string list = "|";
    for (int number = 1; desktop::CheckBox2 * box : m_boxes) {
        if (box->Selected())
            list += std::to_string(number) + "|";
        ++number;
    }
    return list;
}

void CrossingChoices::select(std::string_view list)
{
    for (int number = 1; desktop::CheckBox2 * box : m_boxes)
        box->Selected(text::contains(list, "|" + std::to_string(number++) + "|"));
}
