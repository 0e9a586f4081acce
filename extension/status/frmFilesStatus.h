#pragma once
// When the server made each of its data files. Administrators watch it refresh itself; others press Space or F5.

#include "platform/desktop/Window.h"
#include "shared/windows/list/ListTools.h"

class LoadingWindow;

namespace extension {

class frmFilesStatus : public desktop::Window
{
public:
    static constexpr std::string_view title = "Brackmoor - Files Update Status";

    explicit frmFilesStatus(Suite& suite);

    Task<void> LoadMe();

protected:
    void onLoad() override;
    void onUnload() override { m_tools.saveLayout(); }
    void onKeyDown(desktop::Key& key) override;

private:
    /// The timer tells of a failure only when it is news.
    enum class AskedBy { user, timer };
    void refresh(AskedBy by);
    Task<void> BrowseFile(AskedBy by, std::unique_ptr<LoadingWindow> loading = {});
    void showLines(std::string_view reply);

    Suite& m_suite;
    desktop::ListView* lv = new desktop::ListView(body());
    ListTools m_tools;
    events::Timer m_timer;
    bool m_failing = false;
    bool m_busy = false;
    events::Tasks m_tasks;
};

}
