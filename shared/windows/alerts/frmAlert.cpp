#include "shared/windows/alerts/frmAlert.h"

#include <QFormLayout>
#include <QStyle>
#include <QTimer>
#include <QToolButton>
#include <algorithm>

#include "platform/desktop/DialogParts.h"
#include "platform/desktop/Strings.h"
#include "platform/files/Files.h"
#include "platform/text/Numbers.h"
#include "shared/alerts/Alert.h"
#include "shared/settings/Suite.h"
#include "shared/settings/TellingErrors.h"
#include "shared/windows/alerts/frmTextFile.h"

namespace {

constexpr int daysOffered = 30;
constexpr double lowestLimit = 100'000;
constexpr int selectedAtFocus = 50; // characters

QString dayText(std::int64_t day)
{
    return desktop::qt(text::format(text::fromDays(day), "DD-MMM-YYYY"));
}

}

frmAlert::frmAlert(Suite& suite, double stockPrice) : m_suite(suite), m_limit(std::max(lowestLimit, 2 * stockPrice))
{
    setFrame({.resizable = false});
}

void frmAlert::onLoad()
{
    txtPrice = new QLineEdit;
    cboExpiry = new QComboBox;
    txtMessage = new QComboBox;
    txtMessage->setEditable(true);
    txtMessage->setInsertPolicy(QComboBox::NoInsert);
    txtMessage->setCompleter(nullptr); // A completer would turn "Sell" into a frequent "Sell half".
    txtMessage->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    txtMessage->setMinimumContentsLength(30);
    auto* cmdtxtFile = new QToolButton;
    cmdtxtFile->setIcon(style()->standardIcon(QStyle::SP_FileDialogDetailedView));
    cmdtxtFile->setToolTip(QStringLiteral("Frequently used messages"));

    auto* messageRow = new QHBoxLayout;
    messageRow->setSpacing(4);
    messageRow->addWidget(txtMessage, 1);
    messageRow->addWidget(cmdtxtFile);
    auto* form = new QFormLayout;
    form->setSpacing(10);
    form->addRow(QStringLiteral("Alert Price:"), txtPrice.get());
    form->addRow(QStringLiteral("Expiry: "), cboExpiry.get());
    form->addRow(QStringLiteral("Message:"), messageRow);
    QVBoxLayout* layout = desktop::dialogLayout(*this);
    layout->addLayout(form);
    layout->addLayout(desktop::okCancelRow(
        *this, [this] { m_tasks.startIfIdle(tellingErrors(m_suite, "", save())); }, "Save", "Cancel"));

    desktop::on(cmdtxtFile, &QToolButton::clicked, [this] { m_tasks.start(editMessages()); });
    txtPrice->installEventFilter(this);
    txtMessage->installEventFilter(this);
    txtPrice->setFocus();
    LoadMe();
}

bool frmAlert::eventFilter(QObject* object, QEvent* event)
{
    if (event->type() == QEvent::FocusIn && static_cast<QFocusEvent*>(event)->reason() == Qt::MouseFocusReason) {
        // Tab selects the text by itself. After a click the selection has to wait, since the click's own handling would
        // undo it.
        QLineEdit* box = object == txtPrice ? txtPrice.get() : object == txtMessage ? txtMessage->lineEdit() : nullptr;
        if (box)
            QTimer::singleShot(0, box, [box] { box->setSelection(0, selectedAtFocus); });
    }
    return Window::eventFilter(object, event);
}

void frmAlert::LoadMe()
{
    const std::int64_t today = m_suite.marketTime.today();
    for (std::int64_t day = today; day <= today + daysOffered; ++day)
        cboExpiry->addItem(dayText(day), qlonglong(day));
    loadMessages();
}

void frmAlert::loadMessages()
{
    const QString typed = txtMessage->currentText();
    txtMessage->clear();
    const std::string content = files::readOrEmpty(m_suite.config.alMessageFile());
    for (std::string_view line : files::linesIn(content, files::EmptyLines::skip)) {
        if (!line.starts_with(frmTextFile::remark))
            txtMessage->addItem(desktop::qt(line));
    }
    txtMessage->setCurrentIndex(-1);
    txtMessage->setEditText(typed);
}

void frmAlert::loadNew(std::string_view name, double price, std::string_view message, int expiryIndex)
{
    setCaption("New Alert - " + std::string(name));
    propose(price, message, m_suite.marketTime.today() + std::clamp(expiryIndex, 0, daysOffered));
}

void frmAlert::loadExisting(const Alert& alert)
{
    setCaption("Edit Alert - " + alert.aName);
    propose(alert.Price, alert.Text2, alert.Expired);
}

void frmAlert::propose(double price, std::string_view message, std::int64_t expiry)
{
    txtPrice->setText(desktop::qt(text::fromNumber(price)));
    txtPrice->selectAll();
    txtMessage->setEditText(desktop::qt(message));
    if (cboExpiry->findData(qlonglong(expiry)) < 0) {
        const bool past = expiry < cboExpiry->itemData(0).toLongLong();
        cboExpiry->insertItem(past ? 0 : cboExpiry->count(), dayText(expiry), qlonglong(expiry));
    }
    cboExpiry->setCurrentIndex(cboExpiry->findData(qlonglong(expiry)));
}

double frmAlert::price() const
{
    return text::strictNumber(desktop::utf8(txtPrice->text()));
}

std::string frmAlert::message() const
{
    return desktop::utf8(txtMessage->currentText());
}

std::int64_t frmAlert::expiry() const
{
    return cboExpiry->currentData().toLongLong();
}

Task<void> frmAlert::save()
{
    const std::optional<double> typed = text::number(desktop::utf8(txtPrice->text()));
    if (typed && *typed > 0 && *typed < m_limit) {
        co_await store.await();
        OKClicked = true;
        hide();
        co_return;
    }
    std::string refusal = "Please enter numeric Price value";
    if (typed)
        refusal = "Please enter Price in range of 1 to " + text::fromNumber(m_limit);
    co_await m_suite.tell(refusal);
    txtPrice->clear();
    txtPrice->setFocus();
}

Task<void> frmAlert::editMessages()
{
    frmTextFile editor(m_suite);
    editor.LoadFile(m_suite.config.alMessageFile(), "---Add frequently used Alert Messages");
    co_await editor.showDialog(this);
    if (editor.OKClicked)
        loadMessages();
}
