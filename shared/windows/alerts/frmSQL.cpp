#include "shared/windows/alerts/frmSQL.h"

#include <QFormLayout>

#include "platform/desktop/DialogParts.h"
#include "platform/desktop/Strings.h"
#include "shared/settings/Suite.h"
#include "shared/settings/TellingErrors.h"
#include "shared/stock/Scripts.h"
#include "shared/windows/alerts/FormulaFault.h"

namespace {

QString boxText(std::string_view formula)
{
    return desktop::qt(text::replace(formula, "\r\n", "\n"));
}

}

frmSQL::frmSQL(Suite& suite, const Scripts& scripts) : m_suite(suite), m_scripts(scripts)
{
    setCaption("New Code - Brackmoor");
}

void frmSQL::onLoad()
{
    QFont codeFont(QStringLiteral("Courier New"), 10);
    codeFont.setStyleHint(QFont::Monospace);
    txtName = new QLineEdit;
    txtName->setFont(codeFont);
    txtSQL = new QPlainTextEdit;
    txtSQL->setFont(codeFont);
    txtSQL->setTabChangesFocus(true);
    txtSQL->setMinimumWidth(64 * txtSQL->fontMetrics().averageCharWidth());
    lblName = new QLabel(QStringLiteral("Name:"));
    auto* lblCode = new QLabel(QStringLiteral("Code:"));
    lblCode->setToolTip(QStringLiteral("Stock Query Language"));
    cmdVerify = desktop::newButton("&Verify", [this] { m_tasks.start(VerifyScript()); });

    auto* form = new QFormLayout;
    form->setSpacing(10);
    form->addRow(lblName.get(), txtName.get());
    form->addRow(lblCode, txtSQL.get());
    QVBoxLayout* layout = desktop::dialogLayout(*this);
    layout->addLayout(form, 1);
    layout->addLayout(desktop::okCancelRow(*this, [this] { m_tasks.startIfIdle(tellingErrors(m_suite, "", accept())); },
                                           "&OK", "&Cancel", {cmdVerify}));

    txtName->setFocus();
}

void frmSQL::LoadForSQLAlert()
{
    m_forAlert = true;
    setCaption("Alert - Code");
    lblName->setText(QStringLiteral("Message:"));
    cmdVerify->setText(QStringLiteral("Verify"));
}

std::string frmSQL::name() const
{
    return desktop::utf8(txtName->text());
}

void frmSQL::name(std::string_view text)
{
    txtName->setText(desktop::qt(text));
}

std::string frmSQL::formula() const
{
    return text::replace(desktop::utf8(txtSQL->toPlainText()), "\n", "\r\n");
}

void frmSQL::formula(std::string_view text)
{
    txtSQL->setPlainText(boxText(text));
}

desktop::Closing frmSQL::onClose(desktop::ClosedBy by)
{
    return by == desktop::ClosedBy::user ? desktop::Closing::hide : desktop::Closing::unload;
}

void frmSQL::onKeyDown(desktop::Key& key)
{
    if (key.is(desktop::keys::f1)) {
        key.handled = true;
        m_suite.common.PostServerLog("Help - SQL Help", 3);
        m_tasks.start(
            m_suite.common.ShowWebPage(m_suite.config.WebUrl() + "help/sql.mht", "Brackmoor Help", 8000, 16000));
    } else if (key.is('F', desktop::keys::ctrl) && focusWidget() == txtSQL) {
        key.handled = true;
        m_tasks.start(m_suite.tell(m_scripts.FormatScript(formula())));
    }
}

Task<void> frmSQL::accept()
{
    if (txtName->text().trimmed().isEmpty()) {
        co_await m_suite.tell("Please Add Script Name");
        txtName->setFocus();
    } else if (txtSQL->toPlainText().trimmed().isEmpty()) {
        co_await m_suite.tell("Please Add Script");
        txtSQL->setFocus();
    } else if (!m_forAlert || co_await formulaWorks()) {
        std::string tidy = formula();
        while (text::contains(tidy, "  "))
            tidy = text::replace(tidy, "  ", " ");
        formula(tidy);
        co_await store.await();
        OKClicked = true;
        hide();
    }
}

Task<bool> frmSQL::formulaWorks()
{
    const std::string typed = formula();
    const std::optional<FormulaFault> fault = findFormulaFault(m_scripts, typed);
    if (!fault)
        co_return true;

    auto position = [&](std::size_t byte) { return int(boxText(std::string_view(typed).substr(0, byte)).size()); };
    QTextCursor place = txtSQL->textCursor();
    place.setPosition(position(fault->begin));
    place.setPosition(position(fault->begin + fault->length), QTextCursor::KeepAnchor);
    txtSQL->setTextCursor(place);
    txtSQL->setFocus();
    co_await m_suite.tell(fault->message());
    co_return false;
}
