#pragma once
// The feed window, in each of its three kinds: a list of stocks, and buttons that start what `Feeds` does.

#include "chartfeed/feeds/Feeds.h"
#include "chartfeed/windows/FeedList.h"
#include "chartfeed/windows/NameList.h"
#include "platform/desktop/MenuLine.h"
#include "platform/desktop/Window.h"
#include "shared/windows/list/ListTools.h"

class QBoxLayout;
class QPushButton;
namespace start {
class Sibling;
}

namespace chartfeed {

class frmFeed : public desktop::Window
{
public:
    /// Makes a window, connects it behind a loading window, and shows it.
    static Task<void> open(start::Sibling& sibling, const Kind& kind);
    frmFeed(start::Sibling& sibling, const Kind& kind);

    Session session;
    NameList* lv = new NameList;
    bool isIdle() const { return !m_feeds || m_feeds->isIdle(); }

protected:
    void onLoad() override;
    desktop::Closing onClose(desktop::ClosedBy by) override;

private:
    using Pick = std::function<bool(const Script& record)>;

    // frmFeed.cpp
    Task<void> LoadMe();
    void setUpList();
    void addControls(QBoxLayout& column);
    QPushButton* addButton(QBoxLayout& layout, std::string_view caption, std::function<void()> click);
    void addButton(QBoxLayout& layout, Button& state, Task<void> (Feeds::*click)());
    void addLabel(QBoxLayout& layout, Label& state);
    void addChoice(QBoxLayout& layout);
    void run(Task<void> task) { m_feeds->tasks.start(std::move(task)); }
    void openStock();
    Task<void> trySnapFeed();
    Task<void> closeFeed();

    // Menus.cpp
    desktop::MenuLines fileMenu();
    desktop::MenuLines listMenus();
    void checkOnly(Pick pick);
    void offerAdding();
    void addAll(Pick pick, std::string_view done);
    Task<void> SelectAndAdd();
    void saveAndFillNew();
    Task<void> RemoveSelected();
    Task<void> removeAll();

    start::Sibling& m_sibling;
    ListTools m_tools;
    FeedList m_feedList;
    std::vector<QWidget*> m_needBroker; // controls that are of no use without the charting program
    bool m_asksToClose = false;
    std::optional<Feeds> m_feeds{session}; // gone while the window closes
    events::Tasks m_tasks;
};

}
