#pragma once
// An installation with as many stocks as a whole exchange has: the sample market's, listed again under other names.

#include "server/market/DataFiles.h"
#include "server/market/Market.h"
#include "shared/stock/Scripts.h"
#include "testing/Installation.h"

struct Exchange : Installation {
    static constexpr std::size_t stocks = 2000;

    Exchange()
    {
        constexpr std::int64_t day = 20250;
        const server::Market market(day);
        files::replace(folder / "fire/dtessap", repeated(server::dailyFile(market, day, server::Edition::evening)));
        files::replace(folder / "fire/wtessap", repeated(server::weeklyFile(market, day, server::Edition::evening)));
        scripts.LoadFiles();
        std::string names[] = {"[Settings]\r\n", "[YAHOO]\r\n"};
        for (const Script& record : scripts) {
            names[0] += record.iName + "=NSE:" + record.iName + "\r\n";
            names[1] += record.iName + "=" + record.iName + ".NS\r\n";
        }
        files::replace(folder / "fire/Join.ini", names[0] + names[1]);
    }

    /// A live feed in which every price stands `higher` than in the files.
    std::string feed(double higher) const
    {
        std::string feed = "OK";
        for (const Script& record : scripts) {
            feed += "~" + record.iName;
            for (double figure :
                 {record.dOpen, record.dHigh, record.dLow, record.Price + higher, 100000 * record.dVolume})
                feed += "'" + text::fromNumber(figure);
        }
        return feed;
    }

    Suite suite{root(), clock};
    Scripts scripts{suite};

private:
    static std::string repeated(const std::string& file)
    {
        const std::vector<std::string_view> lines = files::linesIn(file, files::EmptyLines::skip);
        std::string result;
        for (std::size_t i = 0; i < stocks; ++i) {
            const std::string_view line = lines[i % lines.size()];
            const std::string round = std::to_string(i / lines.size());
            result.append(line.substr(0, line.find(',')));
            result.append(round).append(line.substr(line.find(','))).append("\r\n");
        }
        return result;
    }
};
