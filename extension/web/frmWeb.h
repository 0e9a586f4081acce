#pragma once
// The web window: one page, for the help and the maker's other pages.

#include "extension/web/Browser.h"
#include "platform/desktop/Window.h"

class Suite;

namespace extension {

struct WebPage {
    /// An error when a field is missing, a size is no number, or the address is no web address.
    static WebPage read(std::string_view command);

    std::string address;
    double height = 0, width = 0; // twips
    std::string caption;
};

/// An error when the module is missing.
Browser* loadBrowser(const Suite& suite);

class frmWeb : public desktop::Window
{
public:
    /// Takes over the browser.
    frmWeb(Suite& suite, Browser* browser);

    Task<void> OpenWeb(WebPage page);

protected:
    void onLoad() override;
    void onKeyDown(desktop::Key& key) override;
    desktop::Closing onClose(desktop::ClosedBy) override;

private:
    bool isChat() const;
    Task<void> leavePage();

    Suite& m_suite;
    Browser* Web;
    bool PageLoaded = false;
    bool m_hasLeft = false;
    events::Tasks m_tasks;
};

}
