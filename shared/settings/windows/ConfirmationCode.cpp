#include "shared/settings/windows/ConfirmationCode.h"

#include <QLabel>
#include <QLineEdit>
#include <algorithm>

#include "platform/desktop/Controls.h"
#include "platform/desktop/DialogParts.h"
#include "platform/desktop/Strings.h"
#include "platform/desktop/Window.h"
#include "platform/text/Text.h"
#include "shared/settings/Suite.h"

using desktop::qt;

namespace {

constexpr desktop::Color orange = desktop::rgb(255, 128, 0);

/// One of the ten codes, by the clock's second.
std::string codeOfNow(const Suite& suite)
{
    std::string codes = suite.config.setting(defaults::ConfirmationCodes);
    int second = int(Configuration::GetSeconds(suite.clock.now()) % 10);
    return std::string(text::piece(codes, ' ', second));
}

/// Shows a code and waits until the user has typed it, or gives up.
class frmConfirmationCode : public desktop::Window
{
public:
    frmConfirmationCode(Suite& suite, std::string code);

    bool OKClicked = false;

protected:
    void onLoad() override;
    void onActivate() override { txtCode->setFocus(); }

private:
    Task<void> check();
    Task<void> giveUp();

    Suite& m_suite;
    const std::string m_code;
    QLineEdit* txtCode = nullptr;
    events::Tasks m_tasks;
};

}

frmConfirmationCode::frmConfirmationCode(Suite& suite, std::string code) : m_suite(suite), m_code(std::move(code))
{
    setCaption("Confirmation");
    setFrame({.resizable = false, .closeBox = false, .taskbar = false});
    setTopMost(true);
}

void frmConfirmationCode::onLoad()
{
    auto* Text1 = desktop::inBold(new QLabel(qt("Please enter below following confirmation code:")));
    auto* Code = new QLabel(qt(m_code));
    txtCode = new QLineEdit;
    txtCode->setMaxLength(int(m_code.size()));
    auto* Label1 = new QLabel(qt("Please note that the code is case sensitive"));
    auto* cmdOK = desktop::newButton("&OK", [this] { m_tasks.start(check()); });
    auto* cmdCancel = desktop::newButton("&Cancel", [this] { m_tasks.start(giveUp()); });

    QFont font = Text1->font();
    font.setPointSizeF(std::max(12.0, font.pointSizeF()));
    QPalette colored;
    colored.setColor(QPalette::Text, desktop::toQColor(orange));
    colored.setColor(QPalette::WindowText, desktop::toQColor(orange));
    for (QWidget* control : std::initializer_list<QWidget*>{Code, txtCode}) {
        control->setFont(font);
        control->setPalette(colored);
    }
    font = Label1->font();
    font.setItalic(true);
    Label1->setFont(font);

    QVBoxLayout* layout = desktop::dialogLayout(*this);
    for (QWidget* control : std::initializer_list<QWidget*>{Text1, Code, txtCode, Label1})
        layout->addWidget(control);
    layout->addLayout(desktop::buttonRow({cmdOK, cmdCancel}));

    setDefaultButton(cmdOK);
    setCancelButton(cmdCancel);
}

Task<void> frmConfirmationCode::check()
{
    OKClicked = desktop::utf8(txtCode->text()) == m_code;
    if (OKClicked) {
        hide();
        co_return;
    }
    co_await m_suite.common.ShowMsgBox("Invalid Code entered. Please try again");
    txtCode->clear();
    txtCode->setFocus();
}

Task<void> frmConfirmationCode::giveUp()
{
    co_await m_suite.common.ShowMsgBox("Process Aborted. Please try again...");
    hide();
}

Task<bool> AskConfirmationCode(Suite& suite, int length, desktop::Window* owner)
{
    if (suite.config.AdminUser)
        co_return true;
    frmConfirmationCode dialog(suite, codeOfNow(suite).substr(0, std::size_t(length)));
    co_await dialog.showDialog(owner);
    co_return dialog.OKClicked;
}
