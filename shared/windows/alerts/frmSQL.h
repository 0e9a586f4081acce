#pragma once

#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>

#include "platform/desktop/Action.h"
#include "platform/desktop/Window.h"

class QPushButton;
class Scripts;
class Suite;

/// Asks for a formula and its name; after `LoadForSQLAlert`, for a code alert and its message, and takes only a formula
/// that works:
///
///     frmSQL dialog(suite, scripts);
///     dialog.setCaption("Code - Edit");
///     dialog.name(...);
///     dialog.formula(...);
///     dialog.store = [&] { ... }; // or afterwards, what can't fail
///     co_await dialog.showDialog(this);
///     if (dialog.OKClicked) ... dialog.name(), dialog.formula()
class frmSQL : public desktop::Window
{
public:
    frmSQL(Suite& suite, const Scripts& scripts);

    void LoadForSQLAlert();

    desktop::Action store; // OK calls it. After an error, which the user is told, the dialog stays open.
    bool OKClicked = false;
    std::string name() const;
    void name(std::string_view text);
    /// Its lines end with CR LF, as the formula language has them.
    std::string formula() const;
    void formula(std::string_view text);

    desktop::Control<QLineEdit> txtName{*this};
    desktop::Control<QPlainTextEdit> txtSQL{*this};

protected:
    void onLoad() override;
    desktop::Closing onClose(desktop::ClosedBy by) override;
    void onKeyDown(desktop::Key& key) override;

private:
    Task<void> accept();
    Task<void> VerifyScript() { co_await formulaWorks(); }
    Task<bool> formulaWorks(); // false: the user was told what is wrong

    Suite& m_suite;
    const Scripts& m_scripts;
    bool m_forAlert = false;
    desktop::Control<QLabel> lblName{*this};
    desktop::Control<QPushButton> cmdVerify{*this};
    events::Tasks m_tasks;
};
