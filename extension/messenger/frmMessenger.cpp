#include "extension/messenger/frmMessenger.h"

#include <QGridLayout>
#include <QPlainTextEdit>

#include "extension/Application.h"
#include "extension/messenger/Dialogs.h"
#include "extension/messenger/MessageText.h"
#include "platform/desktop/DialogParts.h"
#include "platform/desktop/Ink.h"
#include "platform/desktop/StatusBar.h"
#include "platform/desktop/Strings.h"
#include "platform/files/Files.h"
#include "shared/settings/Suite.h"

using namespace std::chrono_literals;
using desktop::ListRow;

namespace extension {

namespace {

constexpr std::string_view atRest = "Brackmoor! Messenger";
constexpr desktop::Color linkColor = 0x40C0;

}

std::string frmMessenger::title(std::int64_t partner, std::string_view name)
{
    return "Messenger - Brackmoor" + (partner > author ? " - " + std::string(name) : "");
}

frmMessenger::frmMessenger(Application& application, std::int64_t partner, std::string name)
    : m_application(application), m_suite(application.suite),
      m_tools(m_suite, *this, *lv, "frmMessenger", HeaderRule::none), m_conversation(m_suite, partner)
{
    setCaption(title(m_conversation.HisUid, name));
    m_conversation.onStatus = [this](std::string_view text) { ShowStatus(text); };
    m_conversation.onMessages = [this](const std::vector<Message>& messages) { append(messages); };
    m_conversation.onNews = [this] {
        FlashWindow();
        m_suite.common.PlaySound("notify.wav");
        // For the server these messages are read now, so no other window's poll would hear of them.
        for (frmMessenger* other : otherWindows())
            other->m_conversation.loadSoon();
    };
}

/// Stores the setting here and not in `onUnload`, which a program that is asked to end leaves out.
frmMessenger::~frmMessenger()
{
    if (!isOneUsers() || otherWindows().empty())
        m_suite.common.WriteIniValue("cm", "1", "Settings"); // The main program looks for messages again.
}

std::vector<frmMessenger*> frmMessenger::otherWindows() const
{
    std::vector<frmMessenger*> others;
    for (desktop::Window* window : desktop::loadedWindows())
        if (auto* other = dynamic_cast<frmMessenger*>(window); other && other != this)
            others.push_back(other);
    return others;
}

void frmMessenger::onLoad()
{
    using desktop::Align;
    const bool administrator = m_suite.config.AdminUser;
    if (administrator)
        SubUserList = text::piece(files::readOrEmpty(m_suite.config.foxDir() + "subusers.txt"), '\n', 0);
    m_tools.addColumns({{"From", administrator ? 2000. : 1500.},
                        {"To", 2000, Align::left},
                        {"Message", 6000, Align::left},
                        {"Date-Time", 2400, Align::left}});
    lv->setMultiSelect(administrator);
    layOut();
    addCommands();
    Width(m_conversation.HisUid == allUsers ? 12800 : 10800);
    Height(6400);
    centerOnScreen();
    if (!isOneUsers())
        m_tools.loadLayout();
    if (m_conversation.HisUid != allUsers)
        lv->setColumnWidth(toColumn, 0);

    m_tools.onColorsChanged = [this] {
        Text1->setFont(QFont(desktop::qt(lv->look().fontName)));
        for (ListRow& row : lv->rows())
            paint(row);
    };
    m_tools.onColorsChanged();
    lv->onCurrent = [this](ListRow& row) {
        m_lines.at(row.record<Line>().message.id).wasClicked = true;
        paint(row);
    };
    lv->onClick = [this](ListRow* row, int) {
        if (row)
            lv->onCurrent(*row);
    };
}

void frmMessenger::layOut()
{
    Text1 = new QPlainTextEdit;
    Text1->setTabChangesFocus(true);
    Text1->setFixedHeight(Text1->fontMetrics().height() * 3 + 4);
    cmdSend = desktop::newButton("Send", [this] { m_tasks.start(send()); });
    cmdSend->setFixedHeight(Text1->height());
    setDefaultButton(cmdSend);

    auto* layout = new QGridLayout(body());
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(3);
    layout->addWidget(lv, 0, 0, 1, 2);
    layout->addWidget(Text1, 1, 0);
    layout->addWidget(cmdSend, 1, 1);
    layout->setColumnStretch(0, 1);
    Text1->setFocus();
}

Task<void> frmMessenger::LoadMe()
{
    const auto loading = m_suite.common.ShowLoading("Loading - Brackmoor! Messenger...");
    load();
    ShowStatus(atRest);
    co_await m_conversation.LoadMessages();
    if (lv->count() > 0)
        lv->setCurrent(lv->row(lv->count() - 1));
    m_conversation.startPolling();
}

void frmMessenger::onUnload()
{
    if (!isOneUsers())
        m_tools.saveLayout();
}

void frmMessenger::ShowStatus(std::string_view text)
{
    statusBar().setText(1, text);
}

void frmMessenger::FlashWindow()
{
    flash(2s);
}

// --- The list

void frmMessenger::append(const std::vector<Message>& messages)
{
    for (const Message& message : messages) {
        const auto [line, isFirstOfItsId] = m_lines.emplace(message.id, Line{message});
        if (!isFirstOfItsId)
            continue;
        ListRow& row = lv->add(std::to_string(message.id), message.from.name, &line->second);
        row.setText(toColumn, message.to.name);
        row.setToolTip(toColumn, std::to_string(message.to.id));
        row.setText(messageColumn, message.text);
        if (message.time)
            row.setText(timeColumn, text::format(*message.time, "dd-MMM-YY - hh:mm AMPM"));
        if (m_suite.config.AdminUser)
            row.setToolTip(fromColumn, std::to_string(message.from.id));
        if (!linkIn(message.text).empty())
            row.setToolTip(messageColumn, "Double Click to open link in Browser");
        paint(row);
    }
    lv->scrollIntoView(lv->row(lv->count() - 1));
}

void frmMessenger::paint(ListRow& row)
{
    const auto& [message, wasClicked] = row.record<Line>();
    const GridColors& colors = m_tools.colors();
    for (const int column : {fromColumn, toColumn, messageColumn}) {
        row.setColor(column, message.from.id == author ? colors.BlueColor : colors.TextColor);
        row.setBold(column, message.isNew);
    }
    if (text::contains(SubUserList, "~" + std::to_string(message.from.id) + "~"))
        row.setColor(fromColumn, colors.GreenColor);
    if (!linkIn(message.text).empty())
        row.setColor(messageColumn, desktop::inkOn(colors.BackColor, linkColor));
    row.setColor(timeColumn, message.isNew && !wasClicked ? colors.BlueColor : colors.TextColor);
}

// --- Sending

/// Enter sends; with Shift it begins a further line.
void frmMessenger::onKeyDown(desktop::Key& key)
{
    if (key.is(desktop::keys::enter) && Text1->hasFocus()) {
        key.handled = true;
        cmdSend->click();
    }
}

Task<void> frmMessenger::send()
{
    if (!m_suite.common.IsConnected())
        co_return co_await m_suite.tell("Internet not connected to send this message");
    if (Text1->toPlainText().trimmed().isEmpty())
        co_return;
    Text1->setFocus();
    cmdSend->setEnabled(false);
    Text1->setReadOnly(true); // What is typed meanwhile would be cleared with what was sent.
    co_await m_conversation.takeTurn();
    co_await SendMessage();
    Text1->setReadOnly(false);
    co_await m_suite.common.WaitSeconds(1);
    cmdSend->setEnabled(true);
}

Task<void> frmMessenger::SendMessage()
{
    ShowStatus("Sending...");
    std::int64_t to = m_conversation.HisUid;
    if (to == allUsers) {
        frmSendTo chooser(current() ? std::optional(current()->user()) : std::nullopt);
        co_await chooser.showDialog(this);
        if (!chooser.ToUid)
            co_return ShowStatus(atRest);
        to = *chooser.ToUid;
    }
    std::string failure;
    try {
        co_await m_conversation.SendMessage(cleanMessage(desktop::utf8(Text1->toPlainText())), to);
        ShowStatus("Sent Successfully...");
        Text1->clear();
        for (frmMessenger* other : otherWindows())
            other->m_conversation.loadSoon();
        co_return;
    } catch (const Error& error) {
        failure = error.description();
    }
    ShowStatus("Error Sending...");
    co_await m_suite.tell("Error Posting Messages. Please try again\nError: " + failure);
}

}
