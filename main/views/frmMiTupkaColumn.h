#pragma once
// The dialog in which one column of a view is written. It hands over only a column whose formula has worked on a stock.

#include <functional>
#include <string>

#include "main/views/ViewFile.h"
#include "platform/desktop/Window.h"

class QCheckBox;
class QComboBox;
class QLayout;
class QLineEdit;
class QPlainTextEdit;
class QPushButton;
class Scripts;

class frmMiTupkaColumn : public desktop::Window
{
public:
    frmMiTupkaColumn(Suite& suite, const Scripts& scripts);

    /// Takes the finished column; false when the view has no room for it.
    using Receiver = std::function<bool(const ColumnRow& column)>;
    /// One of these two must be called before the dialog is shown.
    void add(Receiver receiver);
    void edit(const ColumnRow& column, Receiver receiver);

    QComboBox* txtLabel = nullptr;
    QPlainTextEdit* txtSQL = nullptr;
    QLineEdit* txtFormat = nullptr;
    QLineEdit* txtWidth = nullptr;
    QComboBox* cboAlignment = nullptr;
    QCheckBox* chkPrintFirst = nullptr;
    QCheckBox* chkKeepFirst = nullptr;
    QCheckBox* chkAlertFirst = nullptr;
    QCheckBox* chkApplyColor = nullptr;
    QLineEdit* txtComment = nullptr;

protected:
    void onLoad() override;
    void onKeyDown(desktop::Key& key) override;

private:
    enum class Then { close, next };

    QLayout* buildFields();
    QLayout* buildSwitches();
    void leftLabel();
    void fill(const ColumnRow& column);
    ColumnRow typed() const;

    Task<bool> VerifySQL();
    Task<void> verifyAndTell();
    Task<void> refuse(std::string message, QWidget* box);
    Task<void> accept(Then then);

    Suite& m_suite;
    const Scripts& m_scripts;
    Receiver m_receiver;
    QPushButton* cmdAddAndNew = nullptr;
    QPushButton* cmdOK = nullptr;
    QString m_label; // as it was when its box was left last
    events::Tasks m_tasks;
};
