#include "shared/settings/Common.h"

#include "platform/files/Files.h"
#include "platform/text/Error.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "shared/settings/Suite.h"

namespace {

constexpr std::int64_t largestLog = 10000000;

constexpr int marketOpen = 9 * 60 + 15;
constexpr int tradingMinutes = 375;

/// What an address or a form can't hold as it is.
constexpr std::string_view reserved = "%=&?$;,:^ @<>~\"#/\\|[]\t+";

}

// --- Settings files

std::string Common::DefaultIniFile() const
{
    return m_suite.root + "fox/Brackmoor.ini";
}

std::string Common::ReadIniValue(std::string_view key, std::string_view section, std::string_view file,
                                 std::string_view missing) const
{
    try {
        return files::readIni(file.empty() ? DefaultIniFile() : std::string(file), section, key, missing);
    } catch (const Error&) {
        return std::string(missing);
    }
}

void Common::WriteIniValue(std::string_view key, std::string_view value, std::string_view section,
                           std::string_view file) const
{
    WriteIniValues({{std::string(key), std::string(value)}}, section, file);
}

void Common::WriteIniValues(const files::IniEntries& entries, std::string_view section, std::string_view file) const
{
    try {
        write(entries, section, file);
    } catch (const Error&) {
        // A read-only or missing folder: the program goes on with what it has.
    }
}

void Common::StoreChoice(std::string_view key, std::string_view value, std::string_view section, std::string_view file)
{
    StoreChoices({{std::string(key), std::string(value)}}, section, file);
}

void Common::StoreChoices(const files::IniEntries& entries, std::string_view section, std::string_view file)
{
    try {
        if (write(entries, section, file))
            m_choiceLost = false;
    } catch (const Error& error) {
        if (!std::exchange(m_choiceLost, true))
            m_tasks.start(m_suite.tell("Your choice can't be stored.\n" + error.description()));
    }
}

/// Returns what `files::writeIni` returns, and throws as it does.
bool Common::write(const files::IniEntries& entries, std::string_view section, std::string_view file) const
{
    try {
        if (file.empty())
            files::makePrivate(DefaultIniFile()); // It holds the login and the keys.
    } catch (const Error&) {
        // Some file systems know no owners.
    }
    return files::writeIni(file.empty() ? DefaultIniFile() : std::string(file), section, entries);
}

// --- Logs

void Common::PostServerLog(std::string message, int level)
{
    const Configuration& config = m_suite.config;
    if (level > config.LogLevel)
        return;
    std::string body = "data=" + URLEncode(config.ComputerName) + "~~~" + URLEncode(config.UserName) + "~~~" +
                       std::string(config.VersionNumber) + "~~~" + text::replace(message, "'", "''");
    m_suite.request.PostLogLine(config.aspUrl() + "log123.php", "uid=" + config.UID, std::move(body));
}

void Common::WriteLog(std::string_view text)
{
    std::string file = m_suite.config.fireDir() + "log.txt";
    try {
        if (files::size(file) > largestLog)
            files::remove(file);
        files::append(file, std::string(text) + "\r\n");
    } catch (const Error&) {
    }
}

// --- Stocks at the outside services

std::string Common::GetGoogleSymbol(std::string_view name) const
{
    return ReadIniValue(name, "Settings", m_suite.config.JoinFile(), "NSE:" + std::string(name));
}

std::string Common::GetYahooSymbol(std::string_view name) const
{
    std::string symbol = ReadIniValue(name, "YAHOO", m_suite.config.JoinFile());
    if (symbol.empty())
        symbol = std::string(name) + ".NS";
    return text::replace(symbol, "&", "%26");
}

// --- Texts, time, files

int Common::MinuteIndex(int clockTime)
{
    int minute = clockTime / 100 * 60 + clockTime % 100 - marketOpen;
    return clockTime % 100 < 60 && minute > 0 && minute <= tradingMinutes ? minute : 0;
}

std::string Common::TrimLeadingLF(std::string text)
{
    if (text.starts_with('\n'))
        text.erase(0, 1);
    return text;
}

std::string Common::URLEncode(std::string_view text)
{
    constexpr std::string_view digits = "0123456789ABCDEF";
    std::string result;
    result.reserve(text.size());
    for (std::size_t i = 0; i < text.size(); ++i) {
        auto byte = static_cast<unsigned char>(text[i]);
        if (text.substr(i).starts_with("\r\n")) {
            result += "%0D%0A";
            ++i;
        } else if (reserved.find(text[i]) != std::string_view::npos) {
            result += {'%', digits[byte / 16], digits[byte % 16]};
        } else {
            result += text[i];
        }
    }
    return result;
}

std::string Common::SQLQuote(std::string_view text)
{
    return "'" + text::replace(text::replace(text::trim(text), "'", "''"), "\r\n", " - ") + "'";
}

bool Common::ContainsText(std::string_view text, std::string_view part)
{
    return !text.empty() && text::containsNoCase(text, part);
}

int Common::GetAlignment(std::string_view word)
{
    if (text::equalNoCase(word, "LEFT"))
        return 0;
    return text::equalNoCase(word, "CENTER") ? 2 : 1;
}

Task<void> Common::WaitSeconds(int seconds)
{
    return events::pause(m_suite.clock, std::chrono::seconds(seconds));
}

double Common::ElapsedMinutes(Moment since) const
{
    std::int64_t seconds = text::seconds(m_suite.clock.now()) - text::seconds(since);
    return text::round2(static_cast<double>(seconds / 60) + static_cast<double>(seconds % 60) / 100);
}

void Common::DeleteFile(const std::string& path)
{
    std::size_t name = path.rfind('/') + 1;
    try {
        if (path.find_first_of("*?", name) == std::string::npos)
            files::remove(path);
        else
            files::removeMatching(path.substr(0, name), path.substr(name));
    } catch (const Error&) {
    }
}
