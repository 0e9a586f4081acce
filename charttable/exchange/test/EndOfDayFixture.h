#pragma once
// An installation with its end-of-day database, on the evening of Wednesday, 11 June 2025.

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "charttable/exchange/GetBhavCopies.h"
#include "platform/text/Text.h"
#include "shared/exchange/EndOfDay.h"
#include "testing/HastyClock.h"
#include "testing/ServedInstallation.h"

struct EndOfDayFixture : testing::Test, ServedInstallation {
    using Rows = std::vector<std::string>;
    static constexpr std::int64_t day = server::sampleDay;

    EndOfDayFixture() : ServedInstallation({.at = "18:00", .stocks = 20}) { suite.config.Files123Date = day; }

    /// Each row's columns joined by "|".
    Rows query(std::string_view sql)
    {
        database::Connection db = openEndOfDay(suite);
        Rows rows;
        for (auto row = db.query(sql); row.next();) {
            std::vector<std::string> columns;
            for (int i = 0; i < row.columns(); ++i)
                columns.push_back(row.text(i));
            rows.push_back(text::join(columns, "|"));
        }
        return rows;
    }
    void addRow(std::string_view name, std::int64_t on)
    {
        openEndOfDay(suite).execute("INSERT INTO EQ (iname, idate, iclose) VALUES (?, ?, 1)", {name, on});
    }
    server::Bar bar(std::string_view name, std::int64_t on) const
    {
        return server.market().days(*server.market().find(name), on, 1).at(0);
    }
    std::string log() const { return files::readOrEmpty(fire + "log.txt"); }

    HastyClock hasty{{.speed = 10}};
    Suite suite{root(), hasty};
    NotingScreen& screen = NotingScreen::install(suite);
    charttable::GetBhavCopies copies{suite};
    const std::string fire = suite.config.fireDir();
};
