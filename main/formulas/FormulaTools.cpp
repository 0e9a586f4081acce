#include "main/formulas/FormulaTools.h"

#include "main/Program.h"
#include "main/filters/Filters.h"
#include "main/formulas/UnitTest.h"
#include "main/formulas/frmSQLTracker.h"
#include "main/hooks/Hooks.h"
#include "shared/windows/filters/frmSQLFilters.h"

namespace keys = desktop::keys;

namespace {

FilterHost marketWatchHost(Filters& filters)
{
    return {
        .AddFreeScript = [&filters](std::string code) { filters.AddFreeScript(std::move(code)); },
        .ApplyFilter = [&filters] { filters.ApplyFilter(); },
        .SQLScripts = [&filters](std::vector<std::string> codes) { filters.SQLScripts = std::move(codes); },
        .RemoveAllFilters = [&filters] { filters.RemoveAllFilters(); },
        .KeyDown = [&filters](desktop::Key& key) { filters.KeyDown(key); },
    };
}

desktop::WindowRef<frmSQLFilters> makeEditor(Suite& suite, FormulaTools& tools)
{
    return desktop::makeWindow<frmSQLFilters>(
        suite, [&tools](const std::string& code, const std::string& title) { tools.OpenCodeTracker(code, title); });
}

}

FormulaTools::FormulaTools(Program& program) : m_program(program)
{
    Hooks& hooks = program.hooks;
    hooks.menus.add(menu());
    hooks.menus.add({{1, "mnuUnitTest", "SQL Unit Test", [&program] { return RunUnitTest(program.suite); }}});
    // The scanner's reply may bring new minutes. After the close no refresh follows that would choose stocks by them.
    hooks.replyRead.add([](const std::string&) {
        for (desktop::Window* window : desktop::loadedWindows())
            if (auto* tracker = dynamic_cast<frmSQLTracker*>(window))
                tracker->RefreshFilters();
    });
    for (int shift = 0; shift <= keys::shift + keys::ctrl + keys::alt; ++shift) {
        if (shift == keys::shift)
            hooks.listKeys.push_back({keys::slash, shift, [this] { OpenCodeTracker("", "MiTest"); }});
        else
            hooks.listKeys.push_back({keys::slash, shift, [this] { ApplySQL(); }});
    }
}

desktop::MenuLines FormulaTools::menu()
{
    return {
        {1, "mnuSQLFilters", "Code Filters", "F9", [this] { ApplySQL(); }},
        {1, "mnuSQLTrackers", "Code Trackers", "F11", [this] { OpenSQLTrackers(); }},
    };
}

void FormulaTools::ApplySQL()
{
    openEditor(marketWatchHost(m_program.filters));
}

void FormulaTools::openEditor(FilterHost host)
{
    if (!m_filterEditor)
        m_filterEditor = makeEditor(m_program.suite, *this);
    m_filterEditor->Initialize(std::move(host), m_program.scripts);
    m_filterEditor->toFront();
}

void FormulaTools::OpenSQLTrackers()
{
    if (!m_trackerEditor) {
        m_trackerEditor = makeEditor(m_program.suite, *this);
        m_trackerEditor->OpenForSQLTrackers();
        m_trackerEditor->Initialize(marketWatchHost(m_program.filters), m_program.scripts);
    }
    m_trackerEditor->toFront();
}

void FormulaTools::OpenCodeTracker(const std::string& code, const std::string& title)
{
    auto tracker = desktop::makeWindow<frmSQLTracker>(m_program);
    tracker->LoadMe(code, title);
    tracker->toFront();
}
