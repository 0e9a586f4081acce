#include "scanner/database/Tuning.h"

#include <algorithm>
#include <limits>

#include "platform/files/Files.h"
#include "scanner/loop/TimeFrames.h"
#include "shared/pricefiles/dfile.h"

namespace scanner {

bool IsValidPriceFile(std::string_view content)
{
    constexpr int commas = 5;
    std::int64_t newer = std::numeric_limits<std::int64_t>::max();
    for (std::string_view line : files::linesIn(content, files::EmptyLines::keep)) {
        const std::optional<dRow> row = dRow::read(line);
        if (!row || std::ranges::count(line, ',') != commas || row->idate >= newer)
            return false;
        if (row->iopen == 0 || row->ihigh == 0 || row->ilow == 0 || row->iclose == 0)
            return false;
        newer = row->idate;
    }
    return true;
}

void DeleteFileAndCache(const std::string& path)
{
    files::remove(path);
    files::remove(path + ".C");
}

void DeleteDB(const dfile& file)
{
    for (const TimeFrame& frame : timeFrames)
        DeleteFileAndCache(file.FilePath(frame.interval));
}

void Tuner::TuneFile(const std::string& path)
{
    const std::optional<Moment> changed = files::changed(path);
    if (!changed)
        return;
    const Stamp stamp{*changed, files::size(path)};
    if (const auto known = m_valid.find(path); known != m_valid.end() && known->second == stamp)
        return;
    // What can't be read counts as empty, which is valid.
    const std::string content = files::readOrEmpty(path);
    if (!IsValidPriceFile(content))
        DeleteFileAndCache(path);
    else if (!content.empty())
        m_valid[path] = stamp;
}

}
