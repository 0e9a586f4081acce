#include "shared/pricefiles/dRow.h"

#include <algorithm>
#include <cmath>

#include "platform/text/Error.h"
#include "platform/text/Numbers.h"
#include "shared/settings/Configuration.h"

std::int64_t dRow::day() const
{
    return Configuration::GetDays(Configuration::GetDate(idate));
}

void dRow::widen(const dRow& next)
{
    ihigh = std::max(ihigh, next.ihigh);
    ilow = std::min(ilow, next.ilow);
    iclose = next.iclose;
    ivolume += next.ivolume;
}

std::optional<dRow> dRow::read(std::string_view line)
{
    double fields[6];
    for (double& field : fields) {
        const std::size_t end = std::min(line.find(','), line.size());
        const std::optional<double> number = text::number(line.substr(0, end));
        if (!number)
            return std::nullopt;
        field = *number;
        line.remove_prefix(std::min(end + 1, line.size()));
    }
    constexpr double largestDate = 0x7fffffff;
    if (!(std::abs(fields[0]) <= largestDate))
        return std::nullopt;
    return dRow{text::whole(fields[0]), fields[1], fields[2], fields[3], fields[4], fields[5]};
}

dRow dRow::strict(std::string_view line)
{
    if (const std::optional<dRow> row = read(line))
        return *row;
    throw Error(errors::typeMismatch, "Not a price row: \"" + std::string(line.substr(0, 60)) + "\"");
}

std::string dRow::Record() const
{
    std::string line = text::fromNumber(idate);
    for (const double number : {iopen, ihigh, ilow, iclose, ivolume})
        line.append(",").append(text::fromNumber(number));
    return line;
}

std::string dRow::fennickRow() const
{
    const std::string record = Record();
    return text::format(Configuration::GetDate(idate), "YYYY/MM/DD,HH:NN") + record.substr(record.find(','));
}

bool isLater(std::int64_t date, std::int64_t other)
{
    return Configuration::GetDate(date) > Configuration::GetDate(other);
}
