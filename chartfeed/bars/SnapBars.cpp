#include "chartfeed/bars/SnapBars.h"

#include "platform/files/Files.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "shared/settings/Configuration.h"

namespace chartfeed {

namespace {

constexpr std::int64_t kept = 30 * 1440; // longer than any fill by minutes goes back

std::string fileOf(const Configuration& config)
{
    return config.fireDir() + "fennick/snaps.txt";
}

}

std::vector<SnapSpan> snapSpans(const Configuration& config)
{
    std::vector<SnapSpan> spans;
    const std::string content = files::readOrEmpty(fileOf(config));
    for (const std::string_view line : files::linesIn(content, files::EmptyLines::skip)) {
        const auto minute = [&](int place) { return text::whole(text::leadingNumber(text::piece(line, ',', place))); };
        spans.push_back({std::string(text::piece(line, ',', 0)), minute(1), minute(2)});
    }
    return spans;
}

void noteSnapBars(const Configuration& config, std::set<std::string> stocks, std::int64_t minute)
{
    std::vector<std::string> lines;
    const auto write = [&](const std::string& stock, std::int64_t first, std::int64_t last) {
        lines.push_back(stock + "," + text::fromNumber(first) + "," + text::fromNumber(last));
    };
    for (const SnapSpan& span : snapSpans(config)) {
        const bool goesOn = span.last == minute - 1 && stocks.erase(span.stock) > 0;
        if (span.last > minute - kept)
            write(span.stock, span.first, goesOn ? minute : span.last);
    }
    for (const std::string& stock : stocks)
        write(stock, minute, minute);
    files::makeFolder(config.fireDir() + "fennick");
    files::replaceLines(fileOf(config), lines);
}

}
