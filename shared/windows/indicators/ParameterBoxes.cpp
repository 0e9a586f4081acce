#include "shared/windows/indicators/ParameterBoxes.h"

#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>

#include "platform/desktop/Colors.h"
#include "platform/desktop/Controls.h"
#include "platform/desktop/Events.h"
#include "platform/desktop/Strings.h"
#include "platform/text/Error.h"
#include "platform/text/Numbers.h"
#include "shared/settings/Suite.h"

using desktop::qt;

namespace {

enum class Kind { period, lowerBound, upperBound };

struct Box {
    std::string_view key;
    std::string_view built; // the caches' value, where the price database doesn't name it
    Kind kind = Kind::period;
};

constexpr Box boxes[] = {
    {"i12EMA", "12"},
    {"i26EMA", "26"},
    {"i9EMA", "9"},
    {"iRSI", "14"},
    {"i5EMA", "5"},
    {"i20EMA", "20"},
    {"txtRSI1", "20", Kind::lowerBound},
    {"txtRSI2", "80", Kind::upperBound},
    {"iK", "14"},
    {"iD", "3"},
    {"txtSK1", "20", Kind::lowerBound},
    {"txtSK2", "80", Kind::upperBound},
};

/// A label and the boxes behind it. They stand three to a row.
struct Group {
    std::string_view label;
    std::string_view toolTip;
    std::string_view keys[3];
};

constexpr std::string_view rangeTip = "Slow Stochastic  OB=OverBought OS=OverSold";
constexpr Group groups[] = {
    {"MACD:", "", {"i12EMA", "i26EMA", "i9EMA"}},
    {"RSI/MFI:", "RSI/Money FLow Index", {"iRSI"}},
    {"RSI/MFI Range:", rangeTip, {"txtRSI1", "txtRSI2"}},
    {"EMA:", "", {"i5EMA", "i20EMA"}},
    {"FK/SK:", "Stochastic Oscillator %K %D", {"iK", "iD"}},
    {"FK/SK Range:", rangeTip, {"txtSK1", "txtSK2"}},
};

/// In the order in which they are checked, with their names in the message to the user.
constexpr std::pair<std::string_view, std::string_view> mustBeNumbers[] = {
    {"i12EMA", "first MACD Parameter"},
    {"i26EMA", "second MACD Parameter"},
    {"i9EMA", "third MACD Parameter"},
    {"i5EMA", "EMA1"},
    {"i20EMA", "EMA2"},
    {"iRSI", "RSI"},
};

QLineEdit* makeBox(Kind kind)
{
    auto* box = new QLineEdit;
    box->setFixedWidth(44);
    box->setAlignment(Qt::AlignCenter);
    if (kind == Kind::period)
        return box;
    const bool lower = kind == Kind::lowerBound;
    box->setToolTip(qt(lower ? "Should be in range of 0 to 50" : "Should be in range of 50 to 100"));
    QPalette colors = box->palette();
    colors.setColor(QPalette::Base, desktop::toQColor(lower ? 0xC0E0FF : 0xC0FFC0));
    colors.setColor(QPalette::Text, Qt::black); // in the dark look too
    box->setPalette(colors);
    return box;
}

}

ParameterBoxes::ParameterBoxes()
{
    for (const Box& each : boxes) {
        QLineEdit* edit = m_boxes.emplace_back(makeBox(each.kind));
        desktop::selectAllOnFocus(edit);
        desktop::on(edit, &QLineEdit::textChanged, [this] {
            if (onChange)
                onChange();
        });
    }

    constexpr int perRow = 3;
    auto* grid = new QGridLayout(this);
    grid->setContentsMargins(0, 0, 0, 0);
    for (int place = 0; const Group& group : groups) {
        auto* label = new QLabel(qt(group.label));
        label->setToolTip(qt(group.toolTip));
        grid->addWidget(label, place / perRow, place % perRow * 2, Qt::AlignRight);
        auto* row = new QHBoxLayout;
        grid->addLayout(row, place / perRow, place % perRow * 2 + 1);
        for (std::string_view key : group.keys)
            if (!key.empty())
                row->addWidget(&box(key));
        row->addStretch();
        ++place;
    }
    grid->addWidget(new QLabel(QStringLiteral("Range values should be in 0 to 100")), 2, 4, 1, 2, Qt::AlignRight);
}

QLineEdit& ParameterBoxes::box(std::string_view key) const
{
    const Box* found = std::ranges::find(boxes, key, &Box::key);
    if (found == std::end(boxes))
        throw Error(errors::invalidArgument, "No technical parameter " + std::string(key));
    return *m_boxes[std::size_t(found - boxes)];
}

std::string ParameterBoxes::typed(std::string_view key) const
{
    return desktop::utf8(box(key).text());
}

files::IniEntries ParameterBoxes::entries() const
{
    files::IniEntries entries;
    for (const Box& each : boxes)
        entries.emplace_back(each.key, typed(each.key));
    return entries;
}

void ParameterBoxes::setEntries(const files::IniEntries& entries)
{
    for (const auto& [key, value] : entries)
        box(key).setText(qt(value));
}

void ParameterBoxes::useBuildParameters(Suite& suite, bool on)
{
    for (const Box& each : boxes) {
        if (on)
            box(each.key).setText(
                qt(suite.common.ReadIniValue(each.key, "Standard", suite.config.DBIniFile(), each.built)));
        box(each.key).setEnabled(!on || each.kind != Kind::period);
    }
}

Task<bool> ParameterBoxes::validate(Suite& suite)
{
    for (const auto& [key, name] : mustBeNumbers) {
        if (text::isNumeric(typed(key)))
            continue;
        co_await suite.tell("Please enter proper numeric value in " + std::string(name));
        box(key).setFocus();
        co_return false;
    }
    co_return true;
}
