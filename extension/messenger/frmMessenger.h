#pragma once
// The chat between a user and the author. An administrator has a general window with everybody's messages, and may open
// one for each user.

#include <map>

#include "extension/messenger/Conversation.h"
#include "platform/desktop/Window.h"
#include "shared/windows/list/ListTools.h"

class QPlainTextEdit;
class QPushButton;

namespace extension {

class Application;

class frmMessenger : public desktop::Window
{
public:
    static std::string title(std::int64_t partner, std::string_view name);

    frmMessenger(Application& application, std::int64_t partner, std::string name);
    ~frmMessenger() override;

    Task<void> LoadMe();

protected:
    void onLoad() override;
    void onUnload() override;
    void onKeyDown(desktop::Key& key) override;

private:
    enum Column { fromColumn, toColumn, messageColumn, timeColumn };
    struct Line {
        Message message;
        bool wasClicked = false;
    };

    // frmMessenger.cpp
    void layOut();
    void ShowStatus(std::string_view text);
    void append(const std::vector<Message>& messages);
    void paint(desktop::ListRow& row);
    void FlashWindow();
    Task<void> send();
    Task<void> SendMessage();
    bool isOneUsers() const { return m_conversation.HisUid > author; }
    std::vector<frmMessenger*> otherWindows() const;

    // Commands.cpp
    void addCommands();
    /// Null without a current row.
    const Message* current() const;
    Task<void> withUser(std::function<Task<void>(Person user)> command);
    Task<void> open(Message message, std::string sent);
    Task<void> deleteSelected();
    Task<void> pickReadyMessage();
    Task<void> openLinks();

    Application& m_application;
    Suite& m_suite;
    std::string SubUserList;              // "~12~57~": their names are green
    std::map<std::int64_t, Line> m_lines; // the rows' records
    desktop::ListView* lv = new desktop::ListView(body());
    QPlainTextEdit* Text1 = nullptr;
    QPushButton* cmdSend = nullptr;
    ListTools m_tools;
    Conversation m_conversation;
    events::Tasks m_tasks;
};

}
