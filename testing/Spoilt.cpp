#include "testing/Spoilt.h"

#include <cstdio>
#include <cstdlib>
#include <gtest/gtest.h>
#include <random>
#include <utility>

#include <QCoreApplication>
#include <QLabel>
#include <QScopeGuard>

#include "platform/desktop/ListView.h"
#include "platform/desktop/Window.h"
#include "platform/events/Faults.h"
#include "platform/text/Text.h"
#include "server/SampleServer.h"
#include "testing/Installation.h"

extern "C" [[gnu::weak]] void __sanitizer_set_death_callback(void (*)());

namespace spoilt {

namespace {

constexpr std::string_view separators = ",;|~'\"=:&@[]{}\t\r\n";

// "NaN" and "Infinity" are spelt otherwise than the suite would write them: a list may show a field as it came.
// clang-format off
constexpr std::string_view values[] = {
    "9000000000000000000", "1e-308", "1e308", "-1", "0", "2147483647", "", "-9000000000000000000", "9e29", "NaN",
    "-1e308", "2e-30", "-2147483648", "2000000000", "40000", "0.001", "1", "Infinity", "1e999", "-", "null",
    "31-Feb-2025", "9999-12-31", "01-Jan-1000", "../../up", "%s%n", "\xFF\xC3"};
// clang-format on
constexpr int firstValues = 9; // of those, the ones that are put into all figures at once

/// Raw numbers of the generator only: its distributions differ between libraries.
class Spoiler
{
public:
    explicit Spoiler(const std::string& sample) : m_sample(sample)
    {
        int column = 0;
        for (std::size_t begin = 0; begin < sample.size();) {
            const std::size_t end = std::min(sample.find_first_of(separators, begin), sample.size());
            const std::string_view field = std::string_view(sample).substr(begin, end - begin);
            if (!field.empty())
                m_fields.push_back({begin, field.size(), column++, field.find_first_of("0123456789") != field.npos});
            if (end < sample.size() && sample[end] == '\n')
                column = 0;
            begin = end + 1;
        }
    }

    std::string how;

    std::string make(int number)
    {
        constexpr int plainCases = 4;
        if (number == 0)
            return named("empty", "");
        if (number == 1)
            return cut(m_sample.size() * 2 / 3);
        if (number == 2)
            return named("garbage", garbage(500));
        if (number == 3)
            return named("an error page", server::Fault::errorPage().text);
        if (number < plainCases + firstValues)
            return figures(values[number - plainCases], 1);

        const std::string value =
            below(30) == 0 ? std::string(5000, 'W') : std::string(values[below(std::size(values))]);
        const Field chosen = field();
        const std::size_t end = chosen.begin + chosen.size;
        const std::string place = " at " + std::to_string(chosen.begin);
        switch (below(12)) {
        case 0:
            return cut(below(m_sample.size()));
        case 1:
            return named("no separator" + place, std::string(m_sample).erase(end, 1));
        case 2:
            return named("a doubled separator" + place, std::string(m_sample).insert(end, m_sample.substr(end, 1)));
        case 3: {
            const std::size_t size = std::min(1 + below(8), m_sample.size() - chosen.begin);
            return named("garbage" + place, std::string(m_sample).replace(chosen.begin, size, garbage(size)));
        }
        case 4:
            return figures(value, 2 + below(30));
        case 5:
        case 6:
        case 7:
            return with(value, "the column" + place, [&](const Field& field) {
                return field.column == chosen.column && field.hasDigit == chosen.hasDigit;
            });
        default:
            return with(value, "the field" + place, [&](const Field& field) { return field.begin == chosen.begin; });
        }
    }

private:
    struct Field {
        std::size_t begin, size;
        int column;
        bool hasDigit;
    };

    std::size_t below(std::size_t limit) { return m_random() % limit; }

    /// Mostly a figure, and often of the first or last lines, where the newest rows are.
    Field field()
    {
        constexpr std::size_t edge = 24;
        for (;;) {
            const std::size_t count = m_fields.size(), near = below(std::min(count, edge)), where = below(4);
            const Field& field = m_fields[where == 0 ? near : where == 1 ? count - 1 - near : below(count)];
            if (field.hasDigit || below(4) == 0)
                return field;
        }
    }

    std::string named(std::string name, std::string text)
    {
        how = std::move(name);
        return text;
    }

    std::string cut(std::size_t size) { return named("cut at " + std::to_string(size), m_sample.substr(0, size)); }

    std::string garbage(std::size_t size)
    {
        std::string bytes(size, 0);
        for (char& byte : bytes)
            byte = char(m_random());
        return bytes;
    }

    /// A line's first field stays: it is the name or the date, without which most readers look no further.
    std::string figures(std::string_view value, std::size_t oneOf)
    {
        return with(value, "one figure of " + std::to_string(oneOf),
                    [&](const Field& field) { return field.hasDigit && field.column > 0 && below(oneOf) == 0; });
    }

    std::string with(std::string_view value, const std::string& where,
                     const std::function<bool(const Field&)>& isChosen)
    {
        std::string result;
        std::size_t done = 0;
        for (const Field& field : m_fields) {
            if (!isChosen(field))
                continue;
            result.append(m_sample, done, field.begin - done).append(value);
            done = field.begin + field.size;
        }
        return named('"' + std::string(value.substr(0, 24)) + "\" as " + where, result.append(m_sample, done));
    }

    const std::string& m_sample;
    std::vector<Field> m_fields;
    std::mt19937 m_random{1};
};

std::string runningCase;

void expectError(std::exception_ptr fault)
{
    try {
        std::rethrow_exception(fault);
    } catch (const Error&) {
    } catch (const std::exception& other) {
        ADD_FAILURE() << "Thrown: " << other.what();
    }
}

void feed(const std::string& source, const std::string& sample, int cases,
          const std::function<void(const std::string&)>& read)
{
    ASSERT_NE(sample.find_first_not_of(separators), sample.npos) << "No sample of " << source;
    if (const char* times = std::getenv("SPOILT_TIMES"))
        cases *= std::atoi(times);
    if (__sanitizer_set_death_callback)
        __sanitizer_set_death_callback([] { std::fprintf(stderr, "Spoilt case: %s\n", runningCase.c_str()); });
    events::setFaultHandler(expectError);
    const auto tidy = qScopeGuard([] {
        events::setFaultHandler({});
        runningCase = "none";
    });

    runningCase = source + ", unspoilt";
    ASSERT_NO_THROW(read(sample)) << runningCase;
    const testing::TestResult& result = *testing::UnitTest::GetInstance()->current_test_info()->result();
    const int failuresBefore = result.total_part_count();
    Spoiler spoiler(sample);
    for (int number = 0; number < cases && result.total_part_count() < failuresBefore + 3; ++number) {
        const std::string spoilt = spoiler.make(number);
        runningCase = source + ", " + spoiler.how;
        SCOPED_TRACE(runningCase);
        try {
            read(spoilt);
        } catch (...) {
            expectError(std::current_exception());
        }
    }
}

}

void text(const std::string& sample, int cases, const std::function<void(const std::string&)>& read)
{
    feed(sample.substr(0, std::min<std::size_t>(sample.find_first_of("\r\n"), 60)), sample, cases, read);
}

void file(const std::string& path, int cases, const Use& use)
{
    const std::string sample = files::readBytes(path);
    feed(path, sample, cases, [&](const std::string& bytes) {
        files::replace(path, bytes);
        use();
    });
    files::replace(path, sample);
}

void page(Suite& suite, server::SampleServer& server, const std::string& page, int cases, const Use& use,
          std::string sample)
{
    if (sample.empty()) {
        server.clearLog();
        use();
        ASSERT_GT(server.count(page), 0) << page << " is never asked for";
        const server::Request asked = server.requests(page).front();
        const TestFolder folder;
        events::runToEnd(suite.request.GetTextInFile(server.url() + asked.path.substr(1), asked.query, folder / "reply",
                                                     60, asked.header));
        sample = files::readBytes(folder / "reply");
    }
    feed(page, sample, cases, [&](const std::string& reply) {
        server.heal();
        server.fail(page, server::Fault::body(reply));
        use();
    });
    server.heal();
}

void expectFinite(std::string_view text)
{
    const auto isLetter = [&](std::size_t at) { return at < text.size() && std::isalpha((unsigned char)text[at]); };
    for (const std::string_view word : {"nan", "inf"}) {
        for (std::size_t at = text.find(word); at != text.npos; at = text.find(word, at + 1))
            ASSERT_TRUE(isLetter(at - 1) || isLetter(at + word.size())) << text.substr(at < 80 ? 0 : at - 80, 120);
    }
}

void lookAtWindows(NotingScreen* screen)
{
    constexpr int mostRows = 30;
    QCoreApplication::processEvents();
    for (desktop::Window* window : desktop::loadedWindows()) {
        SCOPED_TRACE(window->caption());
        window->grab();
        for (const QWidget* child : window->findChildren<QWidget*>()) {
            if (const auto* label = qobject_cast<const QLabel*>(child))
                expectFinite(label->text().toStdString());
            const auto* list = dynamic_cast<const desktop::ListView*>(child);
            for (int row = 0; list && row < std::min(list->count(), mostRows); ++row) {
                std::string cells;
                for (int column = 0; column < list->columnCount(); ++column)
                    cells.append(list->column(column).key).append("=").append(list->row(row).text(column)) += ' ';
                expectFinite(cells);
            }
        }
    }
    for (const MessageBox& box : screen ? std::exchange(screen->boxes, {}) : std::vector<MessageBox>()) {
        for (const char* ofTheLibrary : {"std::", "vector::", "string::", "string_view::", "map::", "bad optional"})
            EXPECT_FALSE(::text::contains(box.text, ofTheLibrary)) << box.text;
    }
}

void closeWindows()
{
    for (int tries = 0; tries < 100 && !desktop::loadedWindows().empty(); ++tries) {
        desktop::loadedWindows().back()->unload();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }
}

}
