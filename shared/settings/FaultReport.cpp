#include "shared/settings/FaultReport.h"

#include "platform/events/Faults.h"
#include "shared/settings/Suite.h"

FaultReport::FaultReport(Suite& suite) : m_suite(suite)
{
    events::setFaultHandler([this](const std::exception_ptr& fault) { report(fault); });
}

FaultReport::~FaultReport()
{
    events::setFaultHandler({});
}

void FaultReport::report(const std::exception_ptr& fault)
{
    std::string description = "Unknown error";
    try {
        std::rethrow_exception(fault);
    } catch (const std::exception& error) {
        description = error.what();
    } catch (...) {
    }
    m_suite.common.WriteLog(text::format(m_suite.clock.now(), "dd-MMM-yyyy hh:mm:ss") + " " + description);
    if (!m_showing)
        m_tasks.start(show(std::move(description)));
}

Task<void> FaultReport::show(std::string description)
{
    m_showing = true;
    try {
        co_await m_suite.common.ShowMsgBox(std::move(description));
    } catch (const std::exception&) {
        // The box itself failed; the log has the fault.
    }
    m_showing = false;
}
