#include "shared/settings/windows/SuiteScreen.h"

#include <QTimer>
#include <algorithm>
#include <vector>

#include "platform/events/Faults.h"
#include "shared/settings/Suite.h"
#include "shared/settings/windows/frmAbout.h"
#include "shared/settings/windows/frmLoading.h"

namespace {

std::string describe(const std::exception_ptr& fault)
{
    try {
        std::rethrow_exception(fault);
    } catch (const std::exception& error) {
        return error.what();
    } catch (...) {
        return "unknown";
    }
}

bool isSame(const MessageBox& a, const MessageBox& b)
{
    return a.text == b.text && a.title == b.title && a.firstButton == b.firstButton && a.secondButton == b.secondButton;
}

}

/// A box on the screen. When it goes, whoever asked the same meanwhile gets its answer too.
struct SuiteScreen::OpenBox {
    OpenBox(std::list<OpenBox*>& list, const MessageBox& box) : question(box), m_list(list) { m_list.push_back(this); }
    ~OpenBox()
    {
        m_list.remove(this);
        // They get it later, not from here: the task that showed the box may be ending with its window.
        for (const auto& other : others)
            QTimer::singleShot(0, [other, answer = answer] { other.give(answer); });
    }

    const MessageBox& question;
    std::vector<events::Answer<bool>> others;
    bool answer = false;

private:
    std::list<OpenBox*>& m_list;
};

SuiteScreen::SuiteScreen(Suite& suite) : m_suite(suite)
{
    events::setFaultHandler([this](std::exception_ptr fault) { m_tasks.start(tell(fault)); });
}

SuiteScreen::~SuiteScreen()
{
    events::setFaultHandler({});
}

Task<bool> SuiteScreen::ask(MessageBox box)
{
    auto same = std::ranges::find_if(m_open, [&](const OpenBox* open) { return isSame(open->question, box); });
    if (same != m_open.end()) {
        events::Answer<bool> answer;
        (*same)->others.push_back(answer);
        co_return co_await answer;
    }
    OpenBox open(m_open, box);
    frmAbout window(m_suite, box);
    co_await window.showDialog();
    open.answer = window.OKClicked;
    co_return open.answer;
}

std::unique_ptr<LoadingWindow> SuiteScreen::loading(std::string_view message, int left, int top)
{
    return std::make_unique<frmLoading>(message, left, top);
}

Task<void> SuiteScreen::tell(std::exception_ptr fault)
{
    std::string description = describe(fault);
    m_suite.common.WriteLog("Fault: " + description);
    if (m_telling)
        co_return; // One box at a time is enough: a timer may bring the same fault back every second.
    m_telling = true;
    m_suite.common.PostServerLog("Fault: " + description, 3);
    co_await events::nextTurn(); // The fault may come from the middle of painting.
    co_await m_suite.common.ShowMsgBox("Error: " + description);
    m_telling = false;
}
