// The first look of the suite, as figures: colours that can be read and told apart, and a view that fits the screen.

#include <array>
#include <cmath>
#include <gmock/gmock.h>

#include "platform/files/Files.h"
#include "platform/files/IniFile.h"
#include "platform/text/Numbers.h"
#include "server/SampleServer.h"
#include "server/pages/Pages.h"
#include "testing/TestFolder.h"

using namespace server;
using namespace testing;

namespace {

using Colour = std::array<double, 3>; // red, green, blue as amounts of light

/// A file of the server as a program reads it.
class Ini
{
public:
    explicit Ini(const Reply& reply) { files::replace(m_path, reply.body); }
    std::string operator()(std::string_view section, std::string_view key) const
    {
        return files::readIni(m_path, section, key, "");
    }
    Colour colour(std::string_view key) const
    {
        auto number = static_cast<int>(text::strictNumber((*this)("frmGoogle", key)));
        Colour colour;
        for (double& part : colour) {
            const double value = (number & 255) / 255.0;
            part = value <= 0.04045 ? value / 12.92 : std::pow((value + 0.055) / 1.055, 2.4);
            number >>= 8;
        }
        return colour;
    }

private:
    TestFolder m_folder;
    std::string m_path = m_folder / "file.ini";
};

double light(const Colour& colour)
{
    return 0.2126 * colour[0] + 0.7152 * colour[1] + 0.0722 * colour[2];
}

double contrast(const Colour& a, const Colour& b)
{
    const double high = std::max(light(a), light(b)), low = std::min(light(a), light(b));
    return (high + 0.05) / (low + 0.05);
}

// What people see who lack the receptors for red, and for green (Machado, Oliveira and Fernandes, 2009).
using Eye = std::array<Colour, 3>;
constexpr Eye withoutRed = {{{0.152, 1.053, -0.205}, {0.115, 0.786, 0.099}, {-0.004, -0.048, 1.052}}};
constexpr Eye withoutGreen = {{{0.367, 0.861, -0.228}, {0.280, 0.673, 0.047}, {-0.012, 0.043, 0.969}}};

Colour seen(const Eye& eye, const Colour& colour)
{
    Colour result;
    for (std::size_t i = 0; i < 3; ++i)
        result[i] = std::clamp(eye[i][0] * colour[0] + eye[i][1] * colour[1] + eye[i][2] * colour[2], 0.0, 1.0);
    return result;
}

/// How different two colours look (CIE 1976): 2 is just noticeable, 25 can't be missed.
double difference(const Colour& a, const Colour& b)
{
    const auto lab = [](const Colour& c) {
        const auto bent = [](double t) { return t > 0.008856 ? std::cbrt(t) : 7.787 * t + 16.0 / 116; };
        const double x = bent((0.4124 * c[0] + 0.3576 * c[1] + 0.1805 * c[2]) / 0.9505), y = bent(light(c)),
                     z = bent((0.0193 * c[0] + 0.1192 * c[1] + 0.9505 * c[2]) / 1.089);
        return Colour{116 * y, 500 * (x - y), 200 * (y - z)};
    };
    const Colour one = lab(a), other = lab(b);
    return std::hypot(one[0] - other[0], one[1] - other[1], one[2] - other[2]);
}

}

TEST(Themes, ColoursCanBeReadAndToldApartByEveryone)
{
    Site site({.stocks = 1});
    for (const char* name : {"Black.txt", "Gray.txt", "White.txt"}) {
        SCOPED_TRACE(name);
        const Ini theme(themePage({site, "", name, "", ""}));
        const Colour back = theme.colour("BackColor"), green = theme.colour("GreenColor"),
                     red = theme.colour("RedColor");
        for (const char* key : {"TextColor", "GreenColor", "RedColor", "BlueColor"})
            EXPECT_GE(contrast(theme.colour(key), back), 4.5) << key;
        EXPECT_GE(difference(seen(withoutRed, green), seen(withoutRed, red)), 25);
        EXPECT_GE(difference(seen(withoutGreen, green), seen(withoutGreen, red)), 25);
    }
}

TEST(Columns, EveryViewFitsASmallScreen)
{
    Site site({.stocks = 1});
    const Ini columns(columnProfiles({site, "", "", "", ""}));
    for (int view = 1; view <= 6; ++view) {
        const std::string section = "View " + text::fromNumber(view);
        EXPECT_EQ(columns(section, "Set"), "1");
        double width = 0;
        for (int position = 1; !columns(section, text::fromNumber(position)).empty(); ++position)
            width += text::strictNumber(columns(section, columns(section, text::fromNumber(position))));
        EXPECT_LE(width / 15, 1366 - 24) << section << ": room for the scroll bar and the frame";
        EXPECT_GE(width / 15, 1000) << section;
    }
}
