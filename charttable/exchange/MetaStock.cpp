// GetBhavCopies: the day's files in MetaStock's import layout. Figures are passed on as the texts that they are.

#include <algorithm>

#include "charttable/exchange/DayFiles.h"
#include "charttable/exchange/GetBhavCopies.h"
#include "platform/files/Files.h"
#include "platform/text/Text.h"

namespace charttable {

namespace {

struct Month {
    std::string_view ticker;
    std::string_view name;
};
/// The contracts of the file's first three lines, in their order.
constexpr Month months[] = {{"-I", "-NEAR MONTH"}, {"-II", "-NEXT MONTH"}, {"-III", "-FAR MONTH"}};

std::string output(const std::string& folder, std::string_view prefix, std::int64_t day)
{
    return folder + std::string(prefix) + text::format(text::fromDays(day), "DDMMMYYYY") + ".csv";
}

std::vector<std::string_view> dataLines(std::string_view text)
{
    std::vector<std::string_view> lines = files::linesIn(text, files::EmptyLines::keep);
    if (!lines.empty())
        lines.erase(lines.begin());
    std::erase_if(lines, [](std::string_view line) { return !text::contains(line, ","); });
    return lines;
}

std::string row(std::string names, const Fields& fields, std::size_t date, std::initializer_list<std::size_t> figures)
{
    names += "," + text::format(fields.date(date), "MM/DD/YYYY");
    for (const std::size_t figure : figures)
        names.append(",").append(fields[figure]);
    return names;
}

}

void GetBhavCopies::ConvertCashToMetaStock(std::int64_t day, const std::string& folder)
{
    const std::string input = folder + oldCashFile.name(day);
    if (!files::exists(input))
        throw Error(errors::fileNotFound,
                    "The conversion needs the exchange's older cash file, which isn't downloaded: " + input +
                        " is missing.");
    const std::string text = files::read(input);
    std::vector<std::string> rows{"<ticker>,<date>,<open>,<high>,<low>,<close>,<volume>"};
    for (const std::string_view line : dataLines(text)) {
        const Fields fields(line);
        rows.push_back(row(std::string(fields[0]), fields, 10, {2, 3, 4, 5, 9}));
    }
    files::replaceLines(output(folder, "nse_meta_", day), rows);
    files::remove(input);
}

void GetBhavCopies::ConvertFnOToMetaStock(std::int64_t day, const std::string& folder)
{
    const std::string input = folder + fnoFile.name(day), text = files::read(input);
    const std::vector<std::string_view> lines = dataLines(text);

    std::vector<std::string_view> expiries;
    const auto placeOf = [&](std::string_view expiry) {
        return std::ranges::find_if(expiries, [&](std::string_view one) { return text::equalNoCase(one, expiry); });
    };
    for (std::size_t i = 0; i < std::size(months); ++i) {
        if (i >= lines.size() || placeOf(Fields(lines[i])[2]) != expiries.end())
            throw Error(errors::duplicateKey, fnoFile.name(day) + " doesn't begin with three expiries");
        expiries.push_back(Fields(lines[i])[2]);
    }

    std::vector<std::string> futures{"<ticker>,<name>,<date>,<open>,<high>,<low>,<close>,<volume>,<o/i>"};
    std::vector<std::string> options = futures;
    for (const std::string_view line : lines) {
        const Fields fields(line);
        const auto expiry = placeOf(fields[2]);
        if (expiry == expiries.end())
            continue;
        const bool future = fields[4] == "XX";
        std::string names;
        if (future) {
            const Month& month = months[expiry - expiries.begin()];
            names.append(fields[1]).append(month.ticker).append(",").append(fields[1]).append(month.name);
        } else {
            names = text::replace(fields[1], "NIFTY", "NFT") + "-" + std::to_string(text::month(fields.date(2))) + "-";
            names.append(fields[3]).append(fields[4]);
            names += "," + names;
        }
        (future ? futures : options).push_back(row(std::move(names), fields, 14, {5, 6, 7, 8, 10, 12}));
    }
    files::replaceLines(output(folder, "fno_meta_", day), futures);
    files::replaceLines(output(folder, "opt_meta_", day), options);
    files::remove(input);
}

}
