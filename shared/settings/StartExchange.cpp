// What the maker's server says about the day, and about the data files.

#include <algorithm>
#include <unordered_map>

#include "platform/text/Error.h"
#include "platform/text/Text.h"
#include "shared/settings/Fields.h"
#include "shared/settings/Scramble.h"
#include "shared/settings/ServerClock.h"
#include "shared/settings/Suite.h"

using settings::Field;
using settings::Form;
using Fields = ConfigurationFields;

namespace {

/// What the other programs find in the settings file after an exchange.
enum class Keep {
    no,
    value,  // as the field holds it
    asSent, // still scrambled
};

struct ReplyRow {
    std::string_view key;
    Field field;
    Form form;
    Keep keep = Keep::no;
};

constexpr ReplyRow replyRows[] = {
    {"Author", &Fields::Author, Form::text},
    {"Email", &Fields::Email, Form::text},
    {"Phone", &Fields::Phone, Form::text},
    {"LiveVersion", &Fields::LiveVersion, Form::text},
    {"LiveVersionMessage", &Fields::LiveVersionMessage, Form::text},
    {"ShowStartPage", &Fields::ShowStartPage, Form::trueFalse},
    {"PannelText", &Fields::PannelText, Form::text},
    {"AdminUser", &Fields::AdminUser, Form::trueFalse},
    {"LogLevel", &Fields::LogLevel, Form::number},
    {"MaxAlerts", &Fields::mvarMaxAlerts, Form::number},
    {"HelpUrl", &Fields::HelpUrl, Form::text},
    {"StartUrl", &Fields::StartUrl, Form::text},
    {"SetupUrl", &Fields::SetupUrl, Form::text},
    {"NewFilesDate", &Fields::NewFilesDate, Form::leading},
    {"NewFilesVersion", &Fields::NewFilesVersion, Form::version},
    {"EODFilesDate", &Fields::EODFilesDate, Form::leading},
    {"EODFilesVersion", &Fields::EODFilesVersion, Form::version},
    {"MARKET_OPEN_MINUTE", &Fields::MARKET_OPEN_MINUTE, Form::leading},
    {"MARKET_CLOSE_MINUTE", &Fields::MARKET_CLOSE_MINUTE, Form::leading},
    {"TIMEZONE_OFFSET", &Fields::TIMEZONE_OFFSET, Form::leading},
    {"id", &Fields::UID, Form::text},
    {"userEmail", &Fields::userEmail, Form::text},
    {"userPhone", &Fields::userPhone, Form::text},
    {"userName", &Fields::UserName, Form::text},
    {"userCity", &Fields::userCity, Form::text},
    {"CNBCTV18Url", &Fields::CNBCTV18Url, Form::text},
    {"CNBCAwaajUrl", &Fields::CNBCAwaajUrl, Form::text},
    {"ChatUrl", &Fields::ChatUrl, Form::text},
    {"WOxa123Date1", &Fields::WOxa123Date1, Form::number, Keep::value},
    {"WOxa123Date2", &Fields::WOxa123Date2, Form::number, Keep::value},
    {"DOxa123Date1", &Fields::DOxa123Date1, Form::number, Keep::value},
    {"DOxa123Date2", &Fields::DOxa123Date2, Form::number, Keep::value},
    {"RequestHeader", &Fields::RequestHeader, Form::text},
    {"GlobalWindowHeight", &Fields::GlobalWindowHeight, Form::text},
    {"HoliDayUrl", &Fields::HoliDayUrl, Form::text, Keep::value},
    {"NextHoliday", &Fields::NextHoliday, Form::text},
    {"HolidayDesc", &Fields::HolidayDesc, Form::text},
    {"BackFillingInterval", &Fields::BackFillingInterval, Form::number},
    {"tickSource", &Fields::tickSource, Form::number},
    {"useBackUrl", &Fields::useBackUrl, Form::number},
    {"BackUrl", &Fields::backUrl, Form::text},
    {"GlobalPricesUrl", &Fields::GlobalPricesUrl, Form::text},
    {"nseUrl", &Fields::nseUrl, Form::text},
    {"MiTupkaHelpUrl", &Fields::MiTupkaHelpUrl, Form::text},
    {"tradingviewUrl", &Fields::tradigViewUrl, Form::text},
    {"UPDATING", &Fields::Updating, Form::leading},
    {"useWorldTime", &Fields::useWorldTime, Form::oneZero, Keep::value},
    {"trackIDs", &Fields::trackIDs, Form::text},
    {"trackIdsLogLevel", &Fields::trackIDsLogLevel, Form::text},
    {"encrKey11", &Fields::encrKey11, Form::scrambled, Keep::asSent},
    {"notifyEmail", &Fields::notifyEmail, Form::scrambled},
    {"Source1", &Fields::Source1, Form::scrambled, Keep::asSent},
    {"Source2", &Fields::Source2, Form::scrambled, Keep::asSent},
    {"Source3", &Fields::Source3, Form::scrambled, Keep::asSent},
    {"YahooChartUrl", &Fields::YahooChartUrl, Form::scrambled, Keep::asSent},
    {"YahooCrumb", &Fields::YahooCrumb, Form::scrambled},
};

/// The rows that `LoadSettings` asks for again.
constexpr std::string_view fileKeys[] = {"NewFilesDate",    "NewFilesVersion", "EODFilesDate",
                                         "EODFilesVersion", "WOxa123Date1",    "WOxa123Date2",
                                         "DOxa123Date1",    "DOxa123Date2",    "UPDATING"};

using Values = std::unordered_map<std::string_view, std::string_view, text::NoCaseHash, text::NoCaseEqual>;

std::string_view valueOf(const Values& values, std::string_view key, std::string_view missing = "")
{
    auto found = values.find(key);
    return found == values.end() ? missing : found->second;
}

/// A value that the server left out empties its field, or sets it to 0.
std::string_view valueOf(const Values& values, const ReplyRow& row)
{
    return valueOf(values, row.key, row.form == Form::number || row.form == Form::trueFalse ? "0" : "");
}

/// What the log may hold of a line with this key: of a secret, only its name.
std::string_view loggable(std::string_view line, std::string_view key)
{
    auto row = std::ranges::find_if(replyRows, [&](const ReplyRow& r) { return text::equalNoCase(r.key, key); });
    bool isSecret = row != std::end(replyRows) && (row->form == Form::scrambled || row->key == "RequestHeader");
    return isSecret ? key : line;
}

}

Task<bool> Configuration::Start()
{
    const MarketTime& time = m_suite.marketTime;
    time.follow();
    const events::milliseconds computerClock = time.m_computerClock;
    std::string reply;
    NetFault = ConfigurationFields().NetFault;
    try {
        reply = co_await m_suite.request.GetText(aspUrl() + "start.php", {}, 10, setting(defaults::StartHeader));
    } catch (const Untrusted& error) {
        NetFault = error.description() + ".";
        co_return false;
    } catch (const Error&) {
        co_return false;
    }
    if (time.hasJumpedSince(computerClock)) // The reply waited for the computer to wake, and may be of another day.
        co_return false;
    reply = settings::reversed(reply);

    Values values;
    for (std::string_view element : text::split(reply, "~~~")) {
        if (element.empty())
            continue;
        std::vector<std::string_view> pieces = text::split(element, "==");
        std::string_view key = text::trim(pieces[0]);
        PostLog(loggable(element, key));
        if (pieces.size() > 1)
            values.emplace(key, text::trim(pieces[1])); // The first value of a key wins.
    }
    if (valueOf(values, "start") != "1" || valueOf(values, "end") != "1")
        co_return false;

    files::IniEntries kept;
    for (const ReplyRow& row : replyRows) {
        std::string_view value = valueOf(values, row);
        settings::read(*this, row.field, row.form, value, commandKey());
        if (row.keep == Keep::value)
            kept.emplace_back(row.key, settings::write(*this, row.field, row.form, {}));
        else if (row.keep == Keep::asSent)
            kept.emplace_back(row.key, valueOf(values, row.key));
    }
    if (auto seconds = settings::clockReading(valueOf(values, "serverTime"))) {
        m_suite.marketTime.set(*seconds);
        for (auto& entry : settings::clockEntries(*seconds, m_suite.clock))
            kept.push_back(entry);
    }
    m_suite.common.WriteIniValues(kept, "Settings");

    ServerDate = m_suite.marketTime.day();
    std::int64_t midnight = GetMinutes(GetDate(NewFilesDate));
    MarketStartTime = midnight + MARKET_OPEN_MINUTE;
    MarketCloseTime = midnight + MARKET_CLOSE_MINUTE;
    NewFilesUpdateTime = MarketStartTime - 5;
    useYahoo = true;
    if (Source2.empty())
        Source2 = Source1;
    if (Common::ContainsText(trackIDs, "," + UID + ","))
        settings::read(*this, &Fields::LogLevel, Form::leading, trackIDsLogLevel, {});
    NetStarted = true;
    co_return true;
}

Task<bool> Configuration::LoadSettings()
{
    std::string reply;
    std::string row = "Start";
    int step = 1;
    std::string error;
    try {
        reply = co_await m_suite.request.SelectSQL("select * from settings order by id", 1, {}, 60);
        if (reply.empty())
            throw Error(errors::server, "No reply");

        step = 2;
        Values values;
        for (std::string_view line : text::split(reply, "\r\n")) {
            if (line.empty())
                continue;
            std::vector<std::string_view> columns = text::split(line, "~~~");
            std::string_view key = columns.size() > 1 ? text::trim(columns[1]) : "";
            row = loggable(line, key);
            PostLog(row);
            if (columns.size() < 3 || !values.emplace(key, columns[2]).second)
                throw Error(errors::invalidArgument, "Row without a value, or twice the same key");
        }
        row = "Start";

        step = 3;
        for (const ReplyRow& field : replyRows)
            if (std::ranges::find(fileKeys, field.key) != std::end(fileKeys) &&
                !settings::read(*this, field.field, field.form, valueOf(values, field), {}))
                throw Error(errors::typeMismatch, std::string(field.key) + " is not a number");
        co_return true;
    } catch (const Error& caught) {
        error = "LoadSettings - Error - " + caught.description() + " START(" + std::to_string(step) + ")";
    }
    m_suite.common.PostServerLog(error, 3);
    m_suite.common.PostServerLog("LoadSettings - Hint - " + row, 3);
    co_await m_suite.common.ShowMsgBox(
        "Error connecting Brackmoor Server. Please report following error to Author\n\n" + error + "\n\n" +
        setting(defaults::ContactEmail) + "\nOr go to Help - Brackmoor Messenger");
    co_return false;
}
