// Help to find a fault: lines for the server's log, and a scratch file.

#include "platform/files/Files.h"
#include "shared/settings/Suite.h"

void Configuration::PostLog(std::string_view message)
{
    if (m_suite.commandLine == "/log")
        m_suite.common.PostServerLog(std::string(message) + "." + std::to_string(++m_postLogCount), 3);
}

std::ofstream Configuration::GetPostFile()
{
    return std::ofstream(fireDir() + "Post.txt", std::ios::binary | std::ios::trunc);
}

std::string Configuration::GetPostText()
{
    return files::readOrEmpty(fireDir() + "Post.txt");
}
