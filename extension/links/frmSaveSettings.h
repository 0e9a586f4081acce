#pragma once
// The editor of one link. It stores the link on the server itself, and stays open until the server has taken it.

#include <QLineEdit>

#include "extension/links/LinkList.h"
#include "platform/desktop/Window.h"

namespace extension {

class frmSaveSettings : public desktop::Window
{
public:
    frmSaveSettings(Suite& suite, Link link) : Record(std::move(link)), m_suite(suite) {}

    Link Record; // as it was saved
    bool Saved = false;
    desktop::Control<QLineEdit> txtKey{*this};
    desktop::Control<QLineEdit> txtValue{*this};

protected:
    void onLoad() override;
    desktop::Closing onClose(desktop::ClosedBy by) override;

private:
    Task<void> save();
    Task<void> store(Link link);
    Task<void> decrypt();

    Suite& m_suite;
    events::Tasks m_tasks;
};

}
