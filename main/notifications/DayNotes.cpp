#include "main/notifications/DayNotes.h"

#include "platform/files/Files.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "shared/settings/Configuration.h"

namespace {

constexpr std::string_view separator = " --- ";
constexpr int white = 0xFFFFFF;

/// The text may hold the separator itself: the name ends at the first, the colour follows the last.
NoteRow readRow(std::string_view line)
{
    const std::size_t first = line.find(separator);
    NoteRow row{std::string(line.substr(0, first))};
    if (first == std::string_view::npos)
        return row;
    const std::string_view rest = line.substr(first + separator.size());
    const std::size_t last = rest.rfind(separator);
    row.text = rest.substr(0, last);
    if (last != std::string_view::npos) {
        const double color = text::leadingNumber(rest.substr(last + separator.size()));
        if (color >= 0 && color <= white)
            row.color = text::wholeInt(color);
    }
    return row;
}

}

void DayNotes::putOnTop(NoteRow row)
{
    row.text = text::onOneLine(row.text);
    m_rows.push_back(std::move(row));
    m_savedAs.clear();
}

void DayNotes::clear()
{
    m_rows.clear();
    m_savedAs.clear();
}

void DayNotes::load()
{
    const std::string path = file();
    const std::string content = files::exists(path) ? files::read(path) : std::string();
    std::vector<NoteRow> stored;
    for (std::string_view line : files::linesIn(content, files::EmptyLines::keep))
        stored.push_back(readRow(line));
    m_savedAs = m_rows.empty() && !stored.empty() ? path : std::string();
    m_rows.insert(m_rows.begin(), std::move_iterator(stored.begin()), std::move_iterator(stored.end()));
    m_day = day();
    m_loaded = true;
}

void DayNotes::unload()
{
    clear();
    m_loaded = false;
}

void DayNotes::save()
{
    const std::string path = file();
    if (!m_loaded || (path == m_savedAs && files::exists(path)))
        return;
    std::string content;
    for (const NoteRow& row : m_rows) {
        if (!row.name.empty())
            content.append(row.name).append(separator).append(row.text).append(separator).append(
                std::to_string(row.color));
        content.append("\r\n");
    }
    files::replace(path, content);
    m_savedAs = path;
}

std::int64_t DayNotes::day() const
{
    return m_loaded ? m_day : m_config.Files123Date;
}

std::string DayNotes::file() const
{
    return m_config.fireDir() + (m_config.Simulating ? "note2." : "note.") +
           text::format(Configuration::GetDate(day()), "yyyymmdd") + ".txt";
}
