#include "portfolio/positions/frmPosition.h"

#include <QFocusEvent>
#include <QFormLayout>
#include <charconv>
#include <cmath>

#include "platform/desktop/Controls.h"
#include "platform/desktop/DialogParts.h"
#include "platform/desktop/Strings.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "shared/settings/Suite.h"

namespace portfolio {

namespace {

constexpr std::string_view datePattern = "DD-MMM-YYYY";
constexpr double mostCloseDays = 1e9;

std::string typed(const QLineEdit* box)
{
    return std::string(text::trim(desktop::utf8(box->text())));
}

void put(QLineEdit* box, std::string_view value)
{
    box->setText(desktop::qt(value));
}

/// The digits that the entry begins with, read as a whole number since a broker's id may have more of them than a
/// `double` keeps. Nothing when there are too many.
std::optional<std::int64_t> leadingId(std::string_view entry)
{
    std::int64_t id = 0;
    if (std::from_chars(entry.data(), entry.data() + entry.size(), id).ec == std::errc::result_out_of_range)
        return std::nullopt;
    return id;
}

}

frmPosition::frmPosition(Suite& suite) : m_suite(suite)
{
    setCaption("Position");
    setFrame({.resizable = false});
}

void frmPosition::onLoad()
{
    auto* form = new QFormLayout;
    form->setSpacing(8);
    QVBoxLayout* layout = desktop::dialogLayout(*this);
    layout->addLayout(form);
    const auto addBox = [&](const char* label, Box& box) {
        box = new QLineEdit;
        box->setFont(QFont(QStringLiteral("Consolas")));
        box->setMinimumWidth(220);
        box->installEventFilter(this);
        form->addRow(desktop::qt(label), box.get());
        if (&box != &txtTradeID)
            desktop::selectAllOnFocus(box);
    };
    addBox("Name:", txtName);
    addBox("Quantity:", txtQuantity);
    addBox("At Price:", txtTradePrice);
    addBox("Date:", txtDate);
    cboStatus = new QComboBox;
    for (std::string_view name : StatusNames)
        cboStatus->addItem(desktop::qt(name));
    form->addRow(QStringLiteral("Status:"), cboStatus.get());
    desktop::on(cboStatus.get(), &QComboBox::currentIndexChanged, [this] { changeStatus(); });
    addBox("Close Price:", txtClosePrice);
    addBox("Account:", txtAccount);
    addBox("Close Days:", txtCloseDate);
    addBox("Trade ID:", txtTradeID);

    layout->addLayout(desktop::okCancelRow(*this, [this] { m_tasks.start(accept()); }));
    txtName->setFocus();
}

void frmPosition::LoadMe(trade& position)
{
    m_trade = &position;
    m_isClosed = position.status == trade::closed;
    m_price = position.tradePrice;
    m_proposed = text::fromNumber(position.closePrice);
    m_otherwise = m_isClosed         ? text::fromNumber(roundedTarget(position.tradePrice))
                  : position.LTP > 0 ? text::fromNumber(position.LTP)
                                     : "";
    put(txtName, position.iname);
    put(txtQuantity, text::fromNumber(position.quantity));
    put(txtTradePrice, text::fromNumber(position.tradePrice));
    put(txtDate, text::format(text::fromDays(position.tradeDate), datePattern));
    cboStatus->setCurrentIndex(std::clamp(position.status, 0, cboStatus->count() - 1));
    put(txtClosePrice, m_proposed);
    put(txtAccount, position.account);
    put(txtCloseDate, text::fromNumber(position.closeDays));
    put(txtTradeID, text::fromNumber(position.tradeID));
    txtName->selectAll();
}

bool frmPosition::eventFilter(QObject* object, QEvent* event)
{
    if (event->type() == QEvent::FocusOut && object == txtTradePrice) {
        const Qt::FocusReason reason = static_cast<QFocusEvent*>(event)->reason();
        // Another window or a menu may take the focus while the user still types.
        if (reason != Qt::ActiveWindowFocusReason && reason != Qt::PopupFocusReason)
            proposeTarget();
    } else if (event->type() == QEvent::MouseButtonDblClick && (object == txtDate || object == txtCloseDate)) {
        if (object == txtDate)
            put(txtDate, text::format(text::fromDays(m_suite.marketTime.today()), datePattern));
        else
            put(txtCloseDate, text::fromNumber(usualCloseDays));
        return true;
    }
    return Window::eventFilter(object, event);
}

/// Proposes a target for the price, in place of none or of the one that followed from the price before. Any other is
/// the user's own, and stays.
void frmPosition::proposeTarget()
{
    const std::optional<double> price = text::number(typed(txtTradePrice));
    if (!price || m_isClosed)
        return;
    const double before = std::exchange(m_price, *price);
    const double target = text::number(typed(txtClosePrice)).value_or(0);
    const bool follows = target == roundedTarget(before) || target == truncatedTarget(before);
    if (target == 0 || (follows && *price != before)) {
        m_proposed = text::fromNumber(roundedTarget(*price));
        put(txtClosePrice, m_proposed);
    }
}

/// Closing a trade proposes the stock's last price instead of the target, or nothing if that price is unknown; opening
/// it again proposes the target. What the user has typed stays.
void frmPosition::changeStatus()
{
    const bool isClosed = cboStatus->currentIndex() == trade::closed;
    if (std::exchange(m_isClosed, isClosed) == isClosed)
        return;
    const bool isUntouched = typed(txtClosePrice) == m_proposed;
    if (isClosed && !text::equalNoCase(typed(txtName), m_trade->iname))
        m_otherwise.clear(); // The last price is that of another stock.
    std::swap(m_proposed, m_otherwise);
    if (isUntouched)
        put(txtClosePrice, m_proposed);
}

Task<bool> frmPosition::Validated()
{
    const std::optional<double> days = text::number(typed(txtCloseDate));
    const struct {
        QLineEdit* box;
        bool good;
        const char* complaint;
    } checks[] = {
        {txtName, !typed(txtName).empty(), "Please enter Script Name."},
        {txtQuantity, text::isNumeric(typed(txtQuantity)), "Please enter correct Quantity."},
        {txtTradePrice, text::isNumeric(typed(txtTradePrice)), "Please enter correct Trade Price."},
        {txtClosePrice, text::isNumeric(typed(txtClosePrice)), "Please enter correct Close price."},
        {txtDate, text::date(typed(txtDate)).has_value(), "Please enter correct Date."},
        {txtCloseDate, days && std::abs(*days) < mostCloseDays, "Please enter correct Close Days."},
        {txtTradeID, leadingId(typed(txtTradeID)).has_value(), "Please enter correct Trade ID."},
    };
    for (const auto& check : checks) {
        if (check.good)
            continue;
        co_await m_suite.tell(check.complaint);
        check.box->setFocus();
        check.box->selectAll();
        co_return false;
    }
    co_return true;
}

Task<void> frmPosition::accept()
{
    if (!co_await Validated())
        co_return;
    m_trade->iname = text::upper(typed(txtName));
    m_trade->quantity = text::strictNumber(typed(txtQuantity));
    m_trade->tradePrice = text::strictNumber(typed(txtTradePrice));
    m_trade->status = cboStatus->currentIndex();
    m_trade->tradeDate = text::days(*text::date(typed(txtDate)));
    m_trade->account = typed(txtAccount);
    m_trade->closePrice = text::strictNumber(typed(txtClosePrice));
    m_trade->closeDays = text::whole(text::strictNumber(typed(txtCloseDate)));
    m_trade->tradeID = *leadingId(typed(txtTradeID));
    OKClicked = true;
    hide();
}

trade newTrade(const Suite& suite, std::string name, double price)
{
    return {.iname = std::move(name),
            .quantity = 1,
            .tradePrice = price,
            .tradeDate = suite.marketTime.today(),
            .closeDays = usualCloseDays,
            .account = suite.common.ReadIniValue("Box.Account", "Settings"),
            .LTP = price};
}

Task<std::optional<trade>> askPosition(Suite& suite, desktop::Window* owner, trade position)
{
    frmPosition dialog(suite);
    dialog.LoadMe(position);
    dialog.setCaption(position.iD == 0 ? "New Position" : "Edit Position");
    co_await dialog.showDialog(owner);
    if (!dialog.OKClicked)
        co_return std::nullopt;
    co_return position;
}

}
