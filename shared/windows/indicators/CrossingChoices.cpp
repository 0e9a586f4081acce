#include "shared/windows/indicators/CrossingChoices.h"

#include <QGridLayout>

#include "platform/desktop/CheckBox2.h"
#include "platform/text/Text.h"
#include "shared/windows/indicators/ParameterBoxes.h"

namespace {

/// A key in braces stands for the text of that parameter's box.
struct Choice {
    std::string_view code;
    std::string_view description;
    bool beginsFamily = false;
};

constexpr Choice choices[] = {
    {"[MACD BUY]", "MACD Cross Signal In North"},
    {"[MACD SELL]", "MACD Cross Signal In South"},
    {"[CONF. BUY]", "Price Cross CP In North"},
    {"[CONF. SELL]", "Price Cross CP In South"},
    {"[MACD]+", "MACD Cross 0 In North"},
    {"[MACD]-", "MACD Cross 0 In South"},
    {"[Signal]+", "Signal Cross 0 In North"},
    {"[Signal]-", "Signal Cross 0 In South"},
    {"[{i5EMA}EMA]+", "Price Cross {i5EMA}EMA in North", true},
    {"[{i5EMA}EMA]-", "Price Cross {i5EMA}EMA in South"},
    {"[{i20EMA}EMA]+", "Price Cross {i20EMA}EMA in North"},
    {"[{i20EMA}EMA]-", "Price Cross {i20EMA}EMA in South"},
    {"[{i5EMA}{i20EMA}EMA]+", "{i5EMA}EMA Cross {i20EMA}EMA in North"},
    {"[{i5EMA}{i20EMA}EMA]-", "{i5EMA}EMA Cross {i20EMA}EMA in South"},
    {"[RSI {txtRSI2}]+", "RSI Crossed {txtRSI2} In North", true},
    {"[RSI {txtRSI2}]-", "RSI Crossed {txtRSI2} In South"},
    {"[RSI {txtRSI1}]-", "RSI Crossed {txtRSI1} In South"},
    {"[RSI {txtRSI1}]+", "RSI Crossed {txtRSI1}  In North"},
    {"[FK BUY]", "FK% Cross SK% in North", true},
    {"[FK SELL]", "FK% Cross SK% in South"},
    {"[FK {txtSK2}]+", "FK% Crossed {txtSK2} In North"},
    {"[FK {txtSK1}]-", "FK% Crossed {txtSK1} In South"},
    {"[FK {txtSK2}]-", "FK% Crossed {txtSK2} In South"},
    {"[FK {txtSK1}]+", "FK% Crossed {txtSK1} In North"},
    {"[SK BUY]", "SK% Cross SD% in North", true},
    {"[SK SELL]", "SK% Cross SD% in South"},
    {"[SK {txtSK2}]+", "SK% Crossed {txtSK2} In North"},
    {"[SK {txtSK1}]-", "SK% Crossed {txtSK1} In South"},
    {"[SK {txtSK2}]-", "SK% Crossed {txtSK2} In South"},
    {"[SK {txtSK1}]+", "SK% Crossed {txtSK1} In North"},
};
constexpr int count = std::size(choices);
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
    for (int number = 1; number <= count; ++number) {
        if (choices[number - 1].beginsFamily)
            grid->setRowMinimumHeight(++row, 3);
        const bool left = number % 2 == 1;
        row += left;
        auto* choice = m_boxes.emplace_back(new desktop::CheckBox2);
        choice->setFont(even);
        choice->onKeyDown = [this, number](desktop::Key& key) {
            const int step = key.is(desktop::keys::down) ? 1 : key.is(desktop::keys::up) ? -1 : 0;
            key.handled = step != 0;
            if (key.handled)
                box(std::clamp(number + step, 1, count)).setFocus();
        };
        grid->addWidget(choice, row, left ? 0 : 1);
    }
}

void CrossingChoices::relabel(const ParameterBoxes& parameters)
{
    const files::IniEntries values = parameters.entries();
    for (int number = 1; const Choice& choice : choices) {
        std::string code = filledIn(choice.code, values);
        code.resize(codeWidth, ' ');
        box(number++).Text(code + filledIn(choice.description, values));
    }
}

std::string CrossingChoices::selected() const
{
    std::string list = "|";
    for (int number = 1; number <= count; ++number)
        if (box(number).Selected())
            list += std::to_string(number) + "|";
    return list;
}

void CrossingChoices::select(std::string_view list)
{
    for (int number = 1; number <= count; ++number)
        box(number).Selected(text::contains(list, "|" + std::to_string(number) + "|"));
}

desktop::CheckBox2& CrossingChoices::box(int number) const
{
    return *m_boxes.at(std::size_t(number - 1));
}
