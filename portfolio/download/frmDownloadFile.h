#pragma once
// Downloads one address into a file, and shows the size and the date of what arrived.

#include "platform/desktop/Window.h"
#include "platform/http/Client.h"

class QLabel;
class QLineEdit;
class Suite;

namespace portfolio {

class frmDownloadFile : public desktop::Window
{
public:
    explicit frmDownloadFile(Suite& suite);

    /// A failure stands in the status line, and leaves the file as it was.
    Task<void> DownloadInternetFile(std::string url, std::string path);

    desktop::Control<QLineEdit> txtUrl{*this};
    desktop::Control<QLineEdit> txtSaveAs{*this};
    desktop::Control<QLabel> lblStatus{*this};

protected:
    void onLoad() override;

private:
    void showStatus(std::string_view status);

    Suite& m_suite;
    http::Client m_client;
    events::Tasks m_tasks;
};

}
