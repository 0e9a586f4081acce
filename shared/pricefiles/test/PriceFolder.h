#pragma once
// A price folder of a test's own, which fills from a local server.

#include <gtest/gtest.h>

#include "server/SampleServer.h"
#include "server/market/Market.h"
#include "shared/pricefiles/dfile.h"
#include "testing/HastyClock.h"
#include "testing/Installation.h"

struct PriceFolder : Installation {
    explicit PriceFolder(const server::Options& options = {.stocks = 20}) : server(options)
    {
        server.writeSettings(iniFile());
        EXPECT_TRUE(events::runToEnd(suite.config.Start()));
        suite.config.Files123Date = suite.config.NewFilesDate; // as loading the data files does
    }

    /// What an update throws; nothing when it doesn't.
    std::optional<UpdateError> errorOf(Task<void> update)
    {
        try {
            events::runToEnd(std::move(update));
            return std::nullopt;
        } catch (const UpdateError& error) {
            return error;
        }
    }
    std::vector<std::string> lines(const std::string& path) { return files::lines(path, files::EmptyLines::keep); }

    server::SampleServer server;
    HastyClock hasty;
    Suite suite{root(), hasty};
    dfile file{suite};
};
