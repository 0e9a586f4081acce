#pragma once
// An exchange with chart tables, and price files for them.

#include <string>
#include <string_view>
#include <vector>

#include "platform/text/Numbers.h"
#include "shared/pricefiles/tables/CRows.h"
#include "shared/pricefiles/tables/ScanCodes.h"
#include "shared/pricefiles/tables/test/Sheet.h"
#include "testing/Exchange.h"

/// One of the sheets: its column names, and the rows as texts, newest first.
struct Sheet {
    explicit Sheet(std::string_view text)
    {
        for (const std::string_view line : files::linesIn(text, files::EmptyLines::skip))
            rows.push_back(text::split(line, ","));
        names = rows.front();
        rows.erase(rows.begin());
    }
    std::vector<std::string_view> names;
    std::vector<std::vector<std::string_view>> rows;
};

struct Tables : Exchange {
    CRows table() const
    {
        CRows result(scripts.market());
        result.tp.LoadParameters(suite.config.CSettingsIni(), "Settings");
        for (int code = 1; code <= lastScanCode; ++code)
            result.tp.Notifications += std::to_string(code) + "|";
        result.SetArrN();
        return result;
    }

    /// The sheets' bars as lines of a price file, newest first.
    static std::vector<std::string> bars()
    {
        std::vector<std::string> lines;
        for (const auto& row : Sheet(sheets::full).rows)
            lines.push_back(text::join({row.begin(), row.begin() + 6}, ","));
        return lines;
    }

    std::string priceFile = folder / "fire/ABC.doxa";
    void write(const std::vector<std::string>& lines) const { files::replaceLines(priceFile, lines); }
};
