#pragma once

#include <fcntl.h>
#include <sched.h>
#include <unistd.h>

/// The machine without its network. Connections that are open live on. Only root may pull the plug; and a program whose
/// `WebUrl` is on this machine is always on line.
class Unplugged
{
public:
    Unplugged() : m_network(open("/proc/self/ns/net", O_RDONLY | O_CLOEXEC)) { m_done = unshare(CLONE_NEWNET) == 0; }
    ~Unplugged()
    {
        if (m_done)
            setns(m_network, CLONE_NEWNET);
        ::close(m_network);
    }
    explicit operator bool() const { return m_done; }

private:
    int m_network;
    bool m_done;
};
