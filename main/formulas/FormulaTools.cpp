#include "main/formulas/FormulaTools.h"

#include "main/Program.h"
#include "main/filters/Filters.h"
#include "main/formulas/UnitTest.h"
#include "main/formulas/frmSQLTracker.h"
#include "main/hooks/Hooks.h"
#include "shared/windows/filters/frmSQLFilters.h"

namespace keys = desktop::keys;
using Editor = desktop::WindowRef<frmSQLFilters>;

struct FormulaTools::Editors {
    Editor forFilters;
    Editor forTrackers;
};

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

Editor makeEditor(Suite& suite, FormulaTools& tools)
{
    return desktop::makeWindow<frmSQLFilters>(
        suite, [&tools](const std::string& code, const std::string& title) { tools.OpenCodeTracker(code, title); });
}

}

FormulaTools::FormulaTools(Program& program) : m_program(program), m_editors(std::make_unique<Editors>())
{
    Hooks& hooks = program.hooks;
    hooks.menus.add(menu());
    hooks.menus.add({{1, "mnuUnitTest", "SQL Unit Test", [&program] { return RunUnitTest(program.suite); }}});
    for (int shift = 0; shift <= keys::shift + keys::ctrl + keys::alt; ++shift) {
        if (shift == keys::shift)
            hooks.listKeys.push_back({keys::slash, shift, [this] { OpenCodeTracker("", "MiTest"); }});
        else
            hooks.listKeys.push_back({keys::slash, shift, [this] { ApplySQL(); }});
    }
}

FormulaTools::~FormulaTools() = default;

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
    Editor& editor = m_editors->forFilters;
    if (!editor)
        editor = makeEditor(m_program.suite, *this);
    editor->Initialize(std::move(host), m_program.scripts);
    editor->toFront();
}

void FormulaTools::OpenSQLTrackers()
{
    Editor& editor = m_editors->forTrackers;
    if (!editor) {
        editor = makeEditor(m_program.suite, *this);
        editor->OpenForSQLTrackers();
        editor->Initialize(marketWatchHost(m_program.filters), m_program.scripts);
    }
    editor->toFront();
}

void FormulaTools::OpenCodeTracker(const std::string& code, const std::string& title)
{
    auto tracker = desktop::makeWindow<frmSQLTracker>(m_program);
    tracker->LoadMe(code, title);
    tracker->toFront();
}
