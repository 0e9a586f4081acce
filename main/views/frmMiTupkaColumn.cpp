#include "main/views/frmMiTupkaColumn.h"

#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QToolButton>

#include "main/views/MiColumn.h"
#include "platform/desktop/DialogParts.h"
#include "platform/desktop/Strings.h"
#include "platform/expression/Expression.h"
#include "platform/text/Numbers.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Scripts.h"
#include "shared/windows/alerts/FormulaFault.h"

using desktop::qt;

namespace {

/// What the label box offers. Each is a formula too.
constexpr std::string_view readyNames =
    "20DMA 20DMA% 20DMADays 20WMA 20WMA% 20WMAWeeks 52WH 52WH% 52WL 52WL% 5DHMA 5DHMA% 5DHMADays 5DLMA 5DLMA% "
    "5DLMADays 5DMA 5DMA% 5DMADays 5DVMA 5DVMA% 5WHMA 5WHMA% 5WHMAWeeks 5WLMA 5WLMA% 5WLMAWeeks 5WMA 5WMA% 5WMAWeeks "
    "5WVMA 5WVMA% BP BP% Call CCP CCP% Cdays Change Change% CP CP% High HP% LDC LDH LDH% LDL LDL% LDO LDV LDV% LMH "
    "LMH% LML LML% Low LP% LWC LWH LWH% LWL LWL% LWO LWV LWV% OC% OH% OL% OP% Open Pi Pi% Price R1 R1% R2 R2% RSI S1 "
    "S1% S2 S2% SP SP% Volume wCall wCCP wCCP% wCdays wChange wChange% wCP wCP% wHigh wHP% wLow wLP% wOC% wOH% wOL% "
    "wOP% wOpen wPi wPi% wR1 wR1% wR2 wR2% wRSI wS1 wS1% wS2 wS2% wVolume";

/// The text as a field of the view's file: one line, without the sign that parts the fields.
std::string field(QString text)
{
    return desktop::utf8(text.remove(u'~').replace(u'\n', u' '));
}

template <class Box>
Box* withTip(Box* box, const char* toolTip)
{
    box->setToolTip(qt(toolTip));
    return box;
}

}

frmMiTupkaColumn::frmMiTupkaColumn(Suite& suite, const Scripts& scripts) : m_suite(suite), m_scripts(scripts) {}

void frmMiTupkaColumn::add(Receiver receiver)
{
    load();
    setCaption("New - Column");
    fill(ColumnRow::read("~~0.00~1000~Right"));
    m_receiver = std::move(receiver);
}

void frmMiTupkaColumn::edit(const ColumnRow& column, Receiver receiver)
{
    load();
    setCaption("Edit - Column");
    cmdAddAndNew->hide();
    cmdOK->setText(qt("&OK"));
    fill(column);
    m_receiver = std::move(receiver);
}

// --- Building

void frmMiTupkaColumn::onLoad()
{
    QVBoxLayout* layout = desktop::dialogLayout(*this);
    layout->addLayout(buildFields(), 1);

    auto* cmdVerify = desktop::newButton("Verify JexScript", [this] { m_tasks.start(verifyAndTell()); });
    cmdAddAndNew = desktop::newButton("Add && New", [this] { m_tasks.start(accept(Then::next)); });
    cmdOK = desktop::newButton("Add && Close", [this] { m_tasks.start(accept(Then::close)); });
    auto* cmdCancel = desktop::newButton("&Cancel", [this] { hide(); });
    layout->addLayout(desktop::buttonRow({cmdVerify, cmdAddAndNew, cmdOK, cmdCancel}));
    setDefaultButton(cmdOK);
    setCancelButton(cmdCancel);
}

QLayout* frmMiTupkaColumn::buildFields()
{
    txtLabel = new QComboBox;
    txtLabel->setEditable(true);
    txtLabel->setInsertPolicy(QComboBox::NoInsert);
    txtLabel->setCompleter(nullptr); // A label is the user's own: "Vol" must not become "Volume".
    txtLabel->setMaxVisibleItems(20);
    for (std::string_view name : text::split(readyNames, " "))
        txtLabel->addItem(qt(name));
    desktop::on(txtLabel->lineEdit(), &QLineEdit::editingFinished, [this] { leftLabel(); });
    desktop::on(txtLabel, &QComboBox::activated, [this] { leftLabel(); });
    auto* cmdMoveDown = withTip(new QToolButton, "JexScript is Same as Label");
    cmdMoveDown->setText(qt("↓"));
    cmdMoveDown->setFocusPolicy(Qt::NoFocus); // Tab goes from the label to its formula.
    desktop::on(cmdMoveDown, &QToolButton::clicked, [this] {
        leftLabel();
        // In a formula, that one word needs its number of days.
        txtSQL->setPlainText(txtLabel->currentText() == qt("RSI") ? qt("RSI14") : txtLabel->currentText());
    });
    auto* label = new QHBoxLayout;
    label->addWidget(txtLabel, 1);
    label->addWidget(cmdMoveDown);

    QFont courier(qt("Courier New"), 10);
    courier.setStyleHint(QFont::Monospace);
    txtSQL = withTip(new QPlainTextEdit, "JexScript Code to display Value in Column");
    txtSQL->setFont(courier);
    txtSQL->setTabChangesFocus(true);
    txtFormat = withTip(new QLineEdit, "0 for no format or 0.00 for numbers or 0.00% for % value");
    txtWidth = withTip(new QLineEdit, "Column Length");
    cboAlignment = new QComboBox;
    cboAlignment->addItems({qt("Left"), qt("Right"), qt("Center")}); // in the order of desktop::Align
    auto* look = new QHBoxLayout;
    look->addWidget(txtFormat, 1);
    look->addWidget(new QLabel(qt("Width:")));
    look->addWidget(txtWidth, 1);
    look->addWidget(new QLabel(qt("Alignment:")));
    look->addWidget(cboAlignment, 1);

    auto* form = new QFormLayout;
    form->setSpacing(10);
    form->addRow(qt("Label:"), label);
    form->addRow(qt("Value:"), txtSQL);
    form->addRow(qt("Format:"), look);
    form->addRow(qt(""), buildSwitches());
    form->addRow(qt(""), new QLabel(qt("Use Print & Keep First with Expression Or Static Value Only")));
    txtComment = withTip(new QLineEdit, "What is this Column for.");
    form->addRow(qt("Comment:"), txtComment);
    return form;
}

QLayout* frmMiTupkaColumn::buildSwitches()
{
    auto* row = new QHBoxLayout;
    auto add = [row](const char* caption, const char* toolTip) {
        auto* box = withTip(new QCheckBox(qt(caption)), toolTip);
        row->addWidget(box);
        return box;
    };
    chkPrintFirst = add("Print First", "Print First Value till Expression Valid");
    chkKeepFirst = add("Keep First", "Keep First Printed Values always even Expression invalid latter");
    chkAlertFirst =
        add("Alert First", "Alert as soon as Value Printed in Column After First refresh and in Running Market");
    chkApplyColor = add("Apply Color", "Green if + Buy, >0 Up else red");
    chkAlertFirst->setEnabled(false);
    desktop::on(chkPrintFirst, &QCheckBox::toggled, [this](bool on) {
        chkAlertFirst->setEnabled(on);
        if (!on)
            chkAlertFirst->setChecked(false);
    });
    return row;
}

// --- Typing

void frmMiTupkaColumn::onKeyDown(desktop::Key& key)
{
    if (key.code == desktop::keys::enter && focusWidget() == txtSQL)
        key.handled = true; // A formula of a column is one line.
}

/// Only a label that changed proposes a format: the one that a stored column has is its user's choice.
void frmMiTupkaColumn::leftLabel()
{
    const QString label = txtLabel->currentText();
    if (std::exchange(m_label, label) == label || !label.endsWith(u'%'))
        return;
    txtFormat->setText(qt("0.00%"));
    cboAlignment->setCurrentText(qt("Right"));
    chkApplyColor->setChecked(true);
}

void frmMiTupkaColumn::fill(const ColumnRow& column)
{
    m_label = qt(column.fields[ColumnRow::label]);
    txtLabel->setCurrentIndex(-1);
    txtLabel->setEditText(m_label);
    txtSQL->setPlainText(qt(column.fields[ColumnRow::formula]));
    txtFormat->setText(qt(column.fields[ColumnRow::format]));
    txtWidth->setText(qt(column.fields[ColumnRow::width]));
    cboAlignment->setCurrentIndex(Common::GetAlignment(column.fields[ColumnRow::alignment]));
    chkPrintFirst->setChecked(column.isOn(ColumnRow::printFirst));
    chkKeepFirst->setChecked(column.isOn(ColumnRow::keepFirst));
    chkAlertFirst->setChecked(column.isOn(ColumnRow::alertFirst));
    chkApplyColor->setChecked(column.isOn(ColumnRow::applyColor));
    txtComment->setText(qt(column.fields[ColumnRow::comment]));
    txtLabel->setFocus();
}

/// The column as it will be stored, which is what every check looks at.
ColumnRow frmMiTupkaColumn::typed() const
{
    auto mark = [](const QCheckBox* box) { return std::string(box->isChecked() ? ColumnRow::mark : ""); };
    return {{field(txtLabel->currentText()), field(txtSQL->toPlainText()), field(txtFormat->text()),
             desktop::utf8(txtWidth->text()), field(cboAlignment->currentText()), mark(chkPrintFirst),
             mark(chkKeepFirst), mark(chkAlertFirst), mark(chkApplyColor), field(txtComment->text())}};
}

// --- Checking

Task<bool> frmMiTupkaColumn::VerifySQL()
{
    MiColumn column;
    column.SQL(typed().fields[ColumnRow::formula], m_scripts);
    std::string failure;
    try {
        if (column.kind() == MiColumn::Kind::formula)
            tryFormula(m_scripts, column.frSQL, Wanted::value);
        co_return true;
    } catch (const expression::FormulaError& error) {
        const std::string shown = desktop::utf8(txtSQL->toPlainText());
        const FormulaFault fault = placeFault(error, column.frSQL, shown);
        QTextCursor word = txtSQL->textCursor();
        word.setPosition(int(qt(shown.substr(0, fault.begin)).size()));
        word.setPosition(int(qt(shown.substr(0, fault.begin + fault.length)).size()), QTextCursor::KeepAnchor);
        txtSQL->setTextCursor(word);
        failure = fault.description;
    } catch (const Error& error) {
        failure = error.description();
    }
    co_await refuse("Error in SQL: " + failure, txtSQL);
    co_return false;
}

Task<void> frmMiTupkaColumn::verifyAndTell()
{
    if (co_await VerifySQL())
        co_await m_suite.tell("Code Verified Successfully. No Errors");
}

Task<void> frmMiTupkaColumn::refuse(std::string message, QWidget* box)
{
    box->setFocus();
    return m_suite.tell(std::move(message));
}

Task<void> frmMiTupkaColumn::accept(Then then)
{
    const ColumnRow column = typed();
    if (text::trim(column.fields[ColumnRow::label]).empty())
        co_return co_await refuse("Please enter Column Name", txtLabel);
    if (text::trim(column.fields[ColumnRow::formula]).empty())
        co_return co_await refuse("Please enter SQL to display Value", txtSQL);
    if (!co_await VerifySQL())
        co_return co_await refuse("There is error in SQL. Please correct and try again", txtSQL);
    if (!text::isNumeric(column.fields[ColumnRow::width]))
        co_return co_await refuse("Please enter Length for the Column to display", txtWidth);
    if (!m_receiver(column))
        co_return co_await m_suite.tell("You have already added 50 Columns in View.");
    if (then == Then::close)
        co_return hide();
    fill({{"", "", "0.00", column.fields[ColumnRow::width], column.fields[ColumnRow::alignment]}});
}
