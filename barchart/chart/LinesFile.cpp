#include "barchart/chart/LinesFile.h"

#include <cmath>
#include <optional>

#include "barchart/chart/Bars.h"
#include "platform/files/Files.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "shared/settings/Configuration.h"

namespace barchart {

namespace {

std::optional<DrawnLine> readRecord(std::string_view record, int interval)
{
    constexpr double largest = 0x7fffffff;
    const bool horizontal = text::piece(record, '\'', 0) == "H";
    double fields[4] = {};
    for (int i = 0; i < (horizontal ? 2 : 4); ++i) {
        const std::optional<double> number = text::number(text::piece(record, '\'', i + 1));
        if (!number || !(std::abs(*number) <= largest))
            return std::nullopt;
        fields[i] = *number;
    }
    if (fields[0] <= 0)
        return std::nullopt;
    // The key is worked out from the date, so that a weekly line that names a day finds its week.
    const std::int64_t key = barKey(Configuration::GetDate(text::whole(fields[0])), interval);
    return DrawnLine{horizontal ? DrawnLine::Kind::horizontal : DrawnLine::Kind::trend, key, fields[1] == 1, fields[2],
                     fields[3]};
}

std::string record(const DrawnLine& line)
{
    const std::string anchor = text::fromNumber(line.key) + (line.atHigh ? "'1" : "'0");
    if (line.kind == DrawnLine::Kind::horizontal)
        return "H'" + anchor;
    return "T'" + anchor + "'" + text::fromNumber(line.length) + "'" + text::fromNumber(line.price);
}

}

LinesFile LinesFile::read(const std::string& path, int interval)
{
    LinesFile file;
    if (!files::exists(path))
        return file;
    for (std::string& text : files::lines(path, files::EmptyLines::skip)) {
        if (const std::optional<DrawnLine> line = readRecord(text, interval))
            file.lines.push_back(*line);
        else
            file.unread.push_back(std::move(text));
    }
    return file;
}

void LinesFile::write(const std::string& path) const
{
    std::vector<std::string> records;
    for (const auto kind : {DrawnLine::Kind::horizontal, DrawnLine::Kind::trend}) {
        for (const DrawnLine& line : lines) {
            if (line.kind == kind)
                records.push_back(record(line));
        }
    }
    records.insert(records.end(), unread.begin(), unread.end());
    files::saveLines(path, records);
}

}
