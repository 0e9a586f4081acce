#pragma once
// What the extension program can be asked for. Each start serves one command, and lasts as long as its windows.

#include <cstdint>
#include <string>

#include "platform/desktop/Window.h"
#include "shared/windows/start/Sibling.h"

namespace extension {

class frmHistory;

extern const start::Program ostryn;

class Application
{
public:
    explicit Application(start::Sibling& sibling);

    /// `page` is address, height, width, left, top and caption, joined by "&&". With "&&ie=1" behind the address it
    /// opens in the user's browser.
    Task<void> BrowseWeb(std::string page);
    /// Shows the history in the one history window of this process. A failure leaves that window as it is.
    Task<void> ShowHistory(int days);
    /// Partner 0: the general window.
    Task<void> Messenger(std::int64_t partner, std::string name);
    Task<void> GetLinks();
    Task<void> FilesStatus();
    Task<void> LoadFutures();

    // Commands for the admin tool.
    Task<void> Log(int count, std::int64_t user);
    Task<void> EditUser(std::int64_t user);
    Task<void> NewMail(std::int64_t user);

    Suite& suite;
    Scripts& scripts;
    StockActions actions;

private:
    /// Brings new quotes into the stock records, whose prices are those of the main program's last refresh. Returns a
    /// notice when none come.
    Task<std::string> takeQuotes();
    Task<void> startAdminTool(std::string word, std::int64_t argument, std::int64_t user);

    desktop::WindowRef<frmHistory> m_history;
    int m_historyRequests = 0;
    Moment LastQuoteRefresh;
};

}
