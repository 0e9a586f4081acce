#pragma once
// Dates and times: a naive local clock counted from 1970-01-01 00:00. No time zone is ever applied, and month and day
// names are English in every locale.

#include <chrono>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

/// A point on the suite's clock.
using Moment = std::chrono::local_time<std::chrono::milliseconds>;

namespace text {

Moment moment(int year, int month, int day, int hour = 0, int minute = 0, int second = 0);

// Whole units since 1970-01-01 00:00, rounded down.
std::int64_t seconds(Moment when);
std::int64_t minutes(Moment when);
std::int64_t days(Moment when);
std::int64_t weeks(Moment when);  // of seven days, from Thursday to Wednesday
std::int64_t months(Moment when); // calendar months

Moment fromSeconds(std::int64_t seconds);
Moment fromMinutes(std::int64_t minutes);
Moment fromDays(std::int64_t days);

int year(Moment when);
int month(Moment when);
int day(Moment when);
int hour(Moment when);
int minute(Moment when);
int second(Moment when);
int weekday(Moment when); // 1 is Sunday, 7 is Saturday
bool isWeekend(std::int64_t day);

/// Writes a date by a pattern such as "dd.mm.yyyy", "DD-MMM-YYYY", "dddd dd-MMM-YYYY", "hh:mm AMPM" or
/// "YYYYMMDDHHNNSS". The letters' case doesn't matter; "mm" right after hours, or before seconds, means minutes; "nn"
/// always does.
std::string format(Moment when, std::string_view pattern);

/// Reads a text that was written by `pattern`; nothing when it doesn't fit or names no real date.
std::optional<Moment> date(std::string_view text, std::string_view pattern);

/// Reads the date forms that files and pages of the suite hold ("2026-12-24", "24-Dec-2026", "24.12.2026",
/// "24/12/2026", each with an optional time), whatever the locale.
std::optional<Moment> date(std::string_view text);

}
