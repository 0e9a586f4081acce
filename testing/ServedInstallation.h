#pragma once

#include "server/SampleServer.h"
#include "server/market/Market.h"
#include "testing/Installation.h"

/// An installation whose addresses all lead to a local server of its own. Its clock starts at the server's time.
struct ServedInstallation : Installation {
    explicit ServedInstallation(const server::Options& options = {.stocks = 20}) : server(options)
    {
        server.writeSettings(iniFile());
        clock.set(server.now());
    }

    server::SampleServer server;
};
