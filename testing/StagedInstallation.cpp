#include "testing/StagedInstallation.h"

#include <algorithm>
#include <csignal>
#include <filesystem>

#include "server/Installation.h"

StagedInstallation::StagedInstallation(const server::Options& options) : ServedInstallation(options)
{
    // Copies, not links: a program finds its installation by the place of its file.
    std::filesystem::copy(STAGE, root(), std::filesystem::copy_options::recursive);
    server::makeInstallation(root(), server.url(), server.market(), options.day);
}

StagedInstallation::~StagedInstallation()
{
    for (const programs::Running& program : siblings.running())
        kill(program.pid, SIGKILL);
}

std::size_t StagedInstallation::running(std::string_view name) const
{
    return std::size_t(std::ranges::count(siblings.running(), name, &programs::Running::name));
}

bool StagedInstallation::raise(std::string caption)
{
    return events::runToEnd(siblings.raiseWindow(std::move(caption)));
}
