#include "main/tradebook/frmTrade.h"

#include <QGridLayout>
#include <QLabel>
#include <cmath>

#include "platform/desktop/Controls.h"
#include "platform/desktop/DialogParts.h"
#include "platform/desktop/Strings.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "shared/settings/Suite.h"

using enum TradeBookLine::Field;
using desktop::qt;

namespace {

using Box = desktop::Control<QLineEdit> frmTrade::*;

struct Input {
    Box box;
    TradeBookLine::Field field;
    int row;
    std::string_view label, hint, initial;
};
constexpr int tradeRow = 1, closedRow = 9;
constexpr Input inputs[] = {
    {&frmTrade::txtName, Name, 0, "Name:"},
    {&frmTrade::txtQuantity, Quantity, 2, "Quantity:", "quantity you traded", "1"},
    {&frmTrade::txtTradePrice, TradePrice, 3, "Trade Price:", "your trade price for buy or sell"},
    {&frmTrade::txtBrokerage, Brokerage, 4, "Brokerage:", "brokerage and tax paid in paisa on your 100 rupees", "0"},
    {&frmTrade::txtTargetGain, TargetGain, 5, "Target Gain:", "your target profit in amount", "100"},
    {&frmTrade::txtTargetStop, TargetStop, 6, "Target Loss:", "maximum loss in amount where you want to stop", "50"},
    {&frmTrade::txtFutPremium, FuturePremium, 7,
     "Future Premium:", "Premium if Future trade else keep it 0 for Cash trade", "0"},
    {&frmTrade::txtClosePrice, Price, 8, "Close Price:", "*square off price or current market price"},
    {&frmTrade::txtReason, TechnicalReason, 10, "Technical Reason:"},
};

/// In the order in which they are checked, after the quantity.
constexpr std::pair<Box, std::string_view> figures[] = {
    {&frmTrade::txtTradePrice, "Please enter correct Trade Price."},
    {&frmTrade::txtFutPremium, "Please enter correct Future Premium Price."},
    {&frmTrade::txtBrokerage, "Please enter correct Brokerage."},
    {&frmTrade::txtTargetGain, "Please enter correct Target Gain Amount."},
    {&frmTrade::txtTargetStop, "Please enter correct Target Stop Amount."},
    {&frmTrade::txtClosePrice, "Please enter correct Close price."},
};

constexpr struct {
    Box box;
    std::string_view key, missing;
} remembered[] = {
    {&frmTrade::txtBrokerage, "txtBrokerage", "0"},
    {&frmTrade::txtTargetGain, "txtTargetGain", "1500"},
    {&frmTrade::txtTargetStop, "txtTargetStop", "3000"},
};

std::string typed(const QLineEdit* box)
{
    return desktop::utf8(box->text().trimmed());
}

}

frmTrade::frmTrade(Suite& suite) : m_suite(suite)
{
    setCaption("Brackmoor - Trade");
    setFrame({.resizable = false});
}

void frmTrade::onLoad()
{
    auto* grid = new QGridLayout;
    grid->setHorizontalSpacing(10);
    grid->setVerticalSpacing(7);
    grid->setColumnStretch(2, 1);
    QVBoxLayout* layout = desktop::dialogLayout(*this);
    layout->addLayout(grid);
    auto addRow = [&](int row, std::string_view label, QWidget* field, std::string_view hint = {}, int span = 1) {
        grid->addWidget(new QLabel(qt(label)), row, 0);
        grid->addWidget(field, row, 1, 1, span);
        if (!hint.empty())
            grid->addWidget(new QLabel(qt(hint)), row, 2);
    };

    QFont font(QStringLiteral("Consolas"));
    font.setStyleHint(QFont::Monospace);
    cboTrade = new QComboBox;
    cboTrade->addItems({QStringLiteral("BUY"), QStringLiteral("SELL")});
    cboTrade->setCurrentIndex(-1);
    chkClosed = new QCheckBox;
    for (const Input& input : inputs) { // from the top, which is the order of Tab
        auto* box = new QLineEdit(qt(input.initial));
        box->setFont(font);
        desktop::selectAllOnFocus(box);
        this->*input.box = box;
        addRow(input.row, input.label, box, input.hint, input.field == TechnicalReason ? 2 : 1);
        if (input.row + 1 == tradeRow)
            addRow(tradeRow, "Trade:", cboTrade);
        if (input.row + 1 == closedRow)
            addRow(closedRow, "Close This Trade:", chkClosed,
                   "Check if you close the position. You cannot open this trade once closed");
    }

    layout->addWidget(new QLabel(qt("* Close Price would be automatically refresh in tradebook for Open Trades")));
    layout->addLayout(desktop::okCancelRow(*this, [this] { m_tasks.start(confirm()); }));
    desktop::on(chkClosed.get(), &QCheckBox::toggled, [this] { m_tasks.start(closedChanged()); });
}

void frmTrade::onActivate()
{
    if (std::exchange(m_activated, true))
        return; // Back from a message, the fields stay as typed, and the keyboard belongs to the one that it named.
    if (txtQuantity->text() == u"0") {
        for (const auto& [box, key, missing] : remembered)
            (this->*box)->setText(qt(m_suite.common.ReadIniValue(key, "Settings", {}, missing)));
    }
    const bool hasQuantity = text::leadingNumber(typed(txtQuantity)) != 0;
    (typed(txtName).empty() ? txtName : hasQuantity ? txtTargetGain : txtQuantity)->setFocus();
}

void frmTrade::propose(const TradeBookLine& trade)
{
    for (const Input& input : inputs) {
        std::string_view value = trade[input.field];
        if (input.field == TargetStop && value.starts_with('-'))
            value.remove_prefix(1);
        (this->*input.box)->setText(qt(value));
        (this->*input.box)->setCursorPosition(0);
    }
    cboTrade->setCurrentIndex(cboTrade->findText(qt(trade[Trade])));
}

TradeBookLine frmTrade::entered() const
{
    TradeBookLine trade;
    for (const Input& input : inputs)
        trade[input.field] = typed(this->*input.box);
    trade[Name] = text::upper(trade[Name]); // as charts and tables know the stock
    trade[Trade] = desktop::utf8(cboTrade->currentText());
    trade[TargetStop] = text::fromNumber(0 - std::abs(text::strictNumber(trade[TargetStop])));
    trade[Date] = text::format(text::fromDays(m_suite.marketTime.today()), "yyyy-mm-dd");
    return trade;
}

std::optional<frmTrade::Fault> frmTrade::firstFault() const
{
    if (typed(txtName).empty())
        return Fault{txtName, "Please enter Script Name."};
    if (cboTrade->currentIndex() < 0)
        return Fault{cboTrade, "Please Select Trade."};
    const std::optional<double> quantity = text::number(typed(txtQuantity));
    if (!quantity)
        return Fault{txtQuantity, "Please enter correct Quantity."};
    if (*quantity <= 0)
        return Fault{txtQuantity, "Please enter Quantity more than 0."};
    for (const auto& [box, message] : figures) {
        if (!text::isNumeric(typed(this->*box)))
            return Fault{this->*box, std::string(message)};
    }
    return std::nullopt;
}

Task<bool> frmTrade::Validated()
{
    if (const std::optional<Fault> fault = firstFault()) {
        co_await m_suite.tell(fault->message);
        chkClosed->setChecked(false); // A locked field can't be mended.
        fault->field->setFocus();
        co_return false;
    }
    if (!chkClosed->isChecked())
        co_return true;
    co_return co_await m_suite.confirm(
        "You are Closing your trade. Once Closed you cannot open it again. Are you sure you want to continue?");
}

Task<void> frmTrade::closedChanged()
{
    const bool closed = chkClosed->isChecked();
    cboTrade->setEnabled(!closed);
    for (const Input& input : inputs)
        (this->*input.box)->setEnabled(!closed || input.field == TechnicalReason);
    if (closed && !co_await Validated())
        chkClosed->setChecked(false);
}

Task<void> frmTrade::confirm()
{
    if (!co_await Validated())
        co_return;
    CloseConfirmed = chkClosed->isChecked();
    OpenConfirmed = !CloseConfirmed;
    files::IniEntries entries;
    for (const auto& each : remembered)
        entries.emplace_back(each.key, typed(this->*each.box));
    m_suite.common.WriteIniValues(entries, "Settings");
    hide();
}
