#include "scanner/database/Tuning.h"

#include <limits>

#include "platform/files/Files.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"

namespace scanner {

namespace {

/// The line's date; nothing when it isn't valid. In one pass, since an update reads two million lines.
std::optional<double> dateOfValid(std::string_view line)
{
    double fields[6];
    for (double& field : fields) {
        if (&field != fields) {
            if (!line.starts_with(','))
                return std::nullopt;
            line.remove_prefix(1);
        }
        const std::size_t before = line.size();
        field = text::takeNumber(line);
        if (line.size() == before)
            return std::nullopt;
    }
    const auto& [date, open, high, low, close, volume] = fields;
    if (!text::trim(line).empty() || open == 0 || high == 0 || low == 0 || close == 0)
        return std::nullopt;
    return date;
}

}

bool IsValidPriceFile(std::string_view content)
{
    double newer = std::numeric_limits<int>::max();
    for (std::string_view line : files::linesIn(content, files::EmptyLines::keep)) {
        const std::optional<double> date = dateOfValid(line);
        if (!date || *date >= newer)
            return false;
        newer = *date;
    }
    return true;
}

void Tuner::TuneFile(const std::string& path)
{
    const std::optional<Moment> changed = files::changed(path);
    if (!changed)
        return;
    if (const auto known = m_valid.find(path); known != m_valid.end() && known->second == changed)
        return;
    // What can't be read counts as empty, which is valid.
    const std::string content = files::readOrEmpty(path);
    if (!IsValidPriceFile(content)) {
        files::remove(path);
        files::remove(path + ".C");
    } else if (!content.empty())
        m_valid[path] = *changed;
}

}
