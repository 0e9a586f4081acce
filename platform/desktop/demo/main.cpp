// A window of this layer to look at and to try: a live list of 2,000 rows by 66 columns that goes on moving while
// dialogs are open and while a task waits.

#include <QBoxLayout>
#include <QPushButton>

#include "platform/desktop/Application.h"
#include "platform/desktop/Clipboard.h"
#include "platform/desktop/Dialogs.h"
#include "platform/desktop/Menu.h"
#include "platform/desktop/Sound.h"
#include "platform/desktop/StatusBar.h"
#include "platform/desktop/Strings.h"
#include "platform/desktop/Window.h"
#include "platform/desktop/demo/Market.h"
#include "platform/events/Clock.h"

using namespace desktop;
using namespace std::chrono_literals;

namespace {

class DemoWindow : public Window
{
public:
    explicit DemoWindow(events::Clock& clock) : m_clock(clock), m_timer(clock, [this] { tick(); }) {}

protected:
    void onLoad() override
    {
        setCaption("Window layer");
        Width(1280 * 15);
        Height(700 * 15);
        menus().add({
            {0, "mnuFile", "&File"},
            {1, "mnuAsk", "Ask for a name...", "Ctrl+N"},
            {1, "mnuOpen", "Open..."},
            {1, "mnuWait", "Wait for 5 seconds"},
            {1, "", "-"},
            {1, "mnuExit", "E&xit"},
            {0, "mnuLook", "&Look"},
            {1, "mnuDark", "Dark"},
            {1, "mnuGrid", "Grid lines"},
            {1, "mnuChecks", "Check boxes"},
            {1, "mnuMulti", "Select several"},
            {0, "mnuRight", ""},
            {1, "mnurClick", "Copy the name"},
        });
        menus().onClick("mnuAsk", [this](MenuItem&) { m_tasks.start(ask()); });
        menus().onClick("mnuOpen", [this](MenuItem&) { m_tasks.start(open()); });
        menus().onClick("mnuWait", [this](MenuItem&) { m_tasks.start(wait()); });
        menus().onClick("mnuExit", [this](MenuItem&) { unload(); });
        menus().onClick("mnurClick", [this](MenuItem&) { copyText(m_list->current()->text()); });
        for (const char* name : {"mnuDark", "mnuGrid", "mnuChecks", "mnuMulti"})
            menus().onClick(name, [this](MenuItem& item) {
                item.setChecked(!item.checked());
                applyLook();
            });

        m_list = new ListView;
        auto* layout = new QVBoxLayout(body());
        layout->setContentsMargins(0, 0, 0, 0);
        layout->addWidget(m_list);
        showMarket(*m_list, m_market);
        applyLook();
        m_list->onHeaderClick = [this](int column) {
            bool again = m_list->sortColumn() == column && m_list->sortOrder() == SortOrder::descending;
            m_list->sort(column, again ? SortOrder::ascending : SortOrder::descending);
            m_list->scrollIntoView(m_list->row(0));
        };
        m_list->onMouseDown = [this](const ListView::Mouse& mouse) {
            if (mouse.button == 2)
                menus().popup("mnuRight");
        };
        m_list->onDoubleClick = [this](ListRow& row, int) { statusBar().setText(1, row.text() + " double-clicked"); };
        m_list->onCurrent = [this](ListRow& row) { statusBar().setText(2, row.text()); };

        statusBar().addPanel({.text = "ready...", .width = 3000, .stretches = true});
        statusBar().addPanel({.text = "Favorites", .width = 1800, .toolTip = "Click to Favorites"});
        statusBar().addPanel({.text = "03:15 PM", .width = 1200, .align = Align::center, .toolTip = "Server Time"});
        statusBar().onClick = [this](int panel) { statusBar().setText(1, "panel " + std::to_string(panel)); };
        m_timer.start(1s);
    }

    void onKeyDown(Key& key) override
    {
        if (key.code >= '1' && key.code <= '6') {
            statusBar().setText(1, "view " + std::to_string(key.code - '0'));
            key.handled = true;
        }
    }

private:
    void tick()
    {
        m_market.tick();
        m_list->refresh();
        statusBar().setText(3, text::format(m_clock.now(), "hh:mm:ss"));
    }

    void applyLook()
    {
        ListLook look{.fontSize = 9, .gridLines = menus()("mnuGrid").checked()};
        if (menus()("mnuDark").checked()) {
            look.backColor = rgb(28, 30, 34);
            look.textColor = rgb(220, 222, 226);
        }
        m_list->setLook(look);
        m_list->setCheckBoxes(menus()("mnuChecks").checked());
        m_list->setMultiSelect(menus()("mnuMulti").checked());
    }

    Task<void> ask()
    {
        auto name = co_await inputBox(this, {"Name of the view:", "View Save AS", "View 1"});
        statusBar().setText(1, name ? "named " + *name : "cancelled");
    }

    Task<void> open()
    {
        std::string path =
            co_await ShowFileDialog(this, {.title = "Open File", .description = "Code File (*.us)", .pattern = "*.us"});
        statusBar().setText(1, path.empty() ? "cancelled" : path);
    }

    Task<void> wait()
    {
        statusBar().setText(1, "waiting...");
        co_await events::pause(m_clock, 5s);
        statusBar().setText(1, "ready...");
    }

    events::Clock& m_clock;
    demo::Market m_market;
    ListView* m_list = nullptr;
    events::Timer m_timer;
    events::Tasks m_tasks;
};

Task<void> start(events::Clock& clock)
{
    makeWindow<DemoWindow>(clock)->show();
    co_return;
}

}

int main(int argc, char** argv)
{
    Application application(argc, argv);
    events::SystemClock clock;
    return application.run(start(clock));
}
