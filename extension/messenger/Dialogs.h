#pragma once
// The messenger's small dialogs.

#include <QListWidget>

#include "extension/messenger/Conversation.h"
#include "platform/desktop/Window.h"

namespace extension {

/// Asks whom the administrator writes to from the general window.
class frmSendTo : public desktop::Window
{
public:
    /// `selected` is the user of the current row.
    explicit frmSendTo(std::optional<Person> selected) : m_selected(std::move(selected)) {}

    std::optional<std::int64_t> ToUid; // none: cancelled or closed

protected:
    void onLoad() override;

private:
    std::optional<Person> m_selected;
};

/// One message in full.
class frmMessage : public desktop::Window
{
public:
    frmMessage(const Message& message, std::string sent) : m_message(message), m_sent(std::move(sent)) {}

protected:
    void onLoad() override;

private:
    Message m_message;
    std::string m_sent;
};

/// The administrator's ready messages: the lines of a file up to the first empty one.
class frmMessages : public desktop::Window
{
public:
    explicit frmMessages(std::string file) : m_file(std::move(file)) {}

    bool Picked = false;
    desktop::Control<QListWidget> List1{*this};

protected:
    void onLoad() override;
    void onKeyDown(desktop::Key& key) override;

private:
    void pick();

    std::string m_file;
};

}
