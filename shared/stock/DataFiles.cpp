#include "shared/stock/DataFiles.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <span>
#include <unordered_set>
#include <vector>

#include "platform/files/Files.h"
#include "platform/text/IsFlag.h"
#include "platform/text/Lakh.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "shared/stock/Script.h"

namespace {

using S = ScriptFields;

struct Column {
    void (*read)(Script& record, std::string_view text); // nullptr where the record takes the value from the other file
    void (*write)(const Script& record, std::string& line);
};

template <auto field>
void write(const Script& record, std::string& line)
{
    const auto& value = record.*field;
    if constexpr (std::is_same_v<decltype(value), const std::string&>)
        line += value;
    else if constexpr (std::is_same_v<decltype(value), const bool&>)
        line += value ? "-1" : "0";
    else
        line += text::fromNumber(value);
}

template <std::string S::*field>
void readText(Script& record, std::string_view text)
{
    record.*field = text;
}

template <double S::*field>
void readLenient(Script& record, std::string_view text)
{
    record.*field = text::leadingNumber(text);
}

template <double S::*field>
void readStrict(Script& record, std::string_view text)
{
    if (std::optional<double> value = text::number(text))
        record.*field = *value;
}

bool fits(double value)
{
    return std::fabs(value) < 2147483647;
}

template <int S::*field>
void readWhole(Script& record, std::string_view text)
{
    std::optional<double> value = text::number(text);
    if (value && fits(*value))
        record.*field = text::wholeInt(*value);
}

template <int S::*field>
void readMinute(Script& record, std::string_view text)
{
    double value = text::leadingNumber(text);
    if (fits(value))
        record.*field = text::wholeInt(value);
}

template <bool S::*field>
void readFlag(Script& record, std::string_view text)
{
    if (text::isFlag(text))
        record.*field = text::flag(text);
}

template <std::string S::*field>
constexpr Column textColumn = {readText<field>, write<field>};
template <double S::*field>
constexpr Column lenient = {readLenient<field>, write<field>};
template <double S::*field>
constexpr Column strict = {readStrict<field>, write<field>};
template <int S::*field>
constexpr Column whole = {readWhole<field>, write<field>};
template <int S::*field>
constexpr Column minute = {readMinute<field>, write<field>};
template <bool S::*field>
constexpr Column flag = {readFlag<field>, write<field>};
template <auto field>
constexpr Column onlyWritten = {nullptr, write<field>};

constexpr Column dailyColumns[] = {
    textColumn<&S::iName>,
    strict<&S::Price>,
    lenient<&S::dOpen>,
    lenient<&S::dHigh>,
    lenient<&S::dLow>,
    lenient<&S::dVolume>,
    whole<&S::d4DMAdays>,
    whole<&S::d5DMADays>,
    whole<&S::d5DHMADays>,
    whole<&S::d5DLMADays>,
    whole<&S::d20DMADays>,
    textColumn<&S::dCall>,
    strict<&S::dCP>,
    textColumn<&S::dCdays>,
    strict<&S::dCCP>,
    flag<&S::dYCinC>,
    flag<&S::dYCC>,
    onlyWritten<&S::wxVOL>,
    textColumn<&S::DayOpens>,
    textColumn<&S::DayHighs>,
    textColumn<&S::DayLows>,
    textColumn<&S::DayCloses>,
    textColumn<&S::DayVolumes>,
    minute<&S::xHighTime>,
    minute<&S::xLowTime>,
    strict<&S::BP>,
    strict<&S::SP>,
    strict<&S::TMH>,
    strict<&S::TML>,
    strict<&S::LMH>,
    strict<&S::LML>,
    strict<&S::TYH>,
    strict<&S::TYL>,
    strict<&S::LYH>,
    strict<&S::LYL>,
    strict<&S::d100DMA>,
    strict<&S::LD100DMA>,
    strict<&S::d200DMA>,
    strict<&S::LD200DMA>,
    strict<&S::d52WH>,
    strict<&S::d52WL>,
    strict<&S::dLTP>,
    strict<&S::LDLTP>,
    {[](Script& record, std::string_view text) { record.inBan = text == "-1"; }, write<&S::inBan>},
};

constexpr Column weeklyColumns[] = {
    onlyWritten<&S::iName>,
    onlyWritten<&S::Price>,
    lenient<&S::wOpen>,
    lenient<&S::wHigh>,
    lenient<&S::wLow>,
    lenient<&S::wtVolume>,
    whole<&S::w4DMAdays>,
    whole<&S::w5DMADays>,
    whole<&S::w5DHMADays>,
    whole<&S::w5DLMADays>,
    whole<&S::w20DMADays>,
    textColumn<&S::wCall>,
    strict<&S::wCP>,
    textColumn<&S::wCdays>,
    strict<&S::wCCP>,
    flag<&S::wYCinC>,
    flag<&S::wYCC>,
    lenient<&S::wxVOL>,
    textColumn<&S::WeekOpens>,
    textColumn<&S::WeekHighs>,
    textColumn<&S::WeekLows>,
    textColumn<&S::WeekCloses>,
    textColumn<&S::WeekVolumes>,
};

void read(std::span<const Column> columns, Script& record, std::string_view line)
{
    for (const Column& column : columns) {
        std::size_t end = line.find(',');
        if (column.read)
            column.read(record, line.substr(0, end));
        if (end == std::string_view::npos)
            return;
        line.remove_prefix(end + 1);
    }
}

std::string write(std::span<const Column> columns, const Script& record)
{
    std::string line;
    for (const Column& column : columns) {
        column.write(record, line);
        line += ',';
    }
    line.pop_back();
    return line;
}

/// What `areWhole` compares of the daily and the weekly file.
struct Outline {
    Outline(std::string_view text, std::span<const Column> columns)
        : formed(datafiles::isText(text)), lastLineEnds(text.ends_with('\n'))
    {
        for (std::string_view line : files::linesIn(text, files::EmptyLines::skip)) {
            formed = formed && std::ranges::count(line, ',') + 1 >= std::ssize(columns);
            known.insert(names.emplace_back(line.substr(0, line.find(','))));
        }
        formed = formed && !names.empty();
    }

    /// Both files list the stocks in one order, so a file that was cut lacks the other's last stocks. A whole file may
    /// lack a few of them too: new listings have no week yet, and stocks that left the exchange have no day. But a file
    /// whose last line has no end may lack none.
    bool isCutAgainst(const Outline& other) const
    {
        auto last = std::find_if(other.names.rbegin(), other.names.rend(),
                                 [this](std::string_view name) { return known.contains(name); });
        std::ptrdiff_t lacking = last - other.names.rbegin();
        return lacking > (lastLineEnds ? std::max<std::ptrdiff_t>(2, std::ssize(other.names) / 20) : 0);
    }

    bool formed; // a text, each line with all its fields
    bool lastLineEnds;
    std::vector<std::string_view> names;
    std::unordered_set<std::string_view, text::NoCaseHash, text::NoCaseEqual> known;
};

}

void datafiles::readDaily(Script& record, std::string_view line)
{
    read(dailyColumns, record, line);
    record.ActualVolume = record.dVolume * text::lakh;
}

void datafiles::readWeekly(Script& record, std::string_view line)
{
    read(weeklyColumns, record, line);
}

std::string Script::dailyFilesRow() const
{
    return write(dailyColumns, *this);
}

std::string Script::weeklyFilesRow() const
{
    return write(weeklyColumns, *this);
}

bool datafiles::isText(std::string_view bytes)
{
    // Counting, unlike searching, goes over many bytes at once.
    return std::ranges::count_if(bytes, [](unsigned char c) { return (c < '\t') | ((c > '\r') & (c < ' ')); }) == 0;
}

bool datafiles::areWhole(std::string_view daily, std::string_view weekly)
{
    const Outline days(daily, dailyColumns), weeks(weekly, weeklyColumns);
    if (!days.formed || !weeks.formed || days.isCutAgainst(weeks) || weeks.isCutAgainst(days))
        return false;
    auto withWeek = std::ranges::count_if(days.names, [&](auto name) { return weeks.known.contains(name); });
    return withWeek * 3 >= std::ssize(days.names) * 2;
}
