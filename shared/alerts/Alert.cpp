#include "shared/alerts/Alert.h"

#include <algorithm>

#include "platform/text/Error.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"

namespace {

constexpr std::string_view separator = "~~~";

// Each line of a formula is a condition of its own, so its line breaks count. The file has this in their place.
constexpr std::string_view storedLineBreak = "\v";

/// A user's text can neither hold the separator nor lengthen the one behind it, and stays on its line.
std::string field(std::string_view text)
{
    std::string result = text::decode(text);
    for (std::size_t i = 0; i < result.size(); ++i) {
        if (result[i] == '\r' || result[i] == '\n')
            result[i] = ' ';
        else if (result[i] == '~' && (i + 1 == result.size() || result[i + 1] == '~'))
            result[i] = '-';
    }
    return result;
}

}

std::string Alert::Row() const
{
    return text::join({field(iD), text::fromNumber(aType), field(aName), text::fromNumber(Price),
                       text::fromNumber(Expired), text::fromNumber(Status), text::fromNumber(CROSS), field(Text1),
                       field(Text2), text::fromNumber(Fired), text::fromNumber(Created), text::fromNumber(FireCounter),
                       field(text::replace(SQL, "\r\n", storedLineBreak)), field(frSQL)},
                      separator);
}

void Alert::Row(std::string_view line)
{
    auto values = text::split(line, separator);
    if (values.size() < 13)
        throw Error(errors::outOfRange, "not a line of the alerts file");

    auto whole = [&](int index) { return text::whole(text::strictNumber(values[index])); };
    // Each field is decoded by itself: a text in an old encoding must not garble its neighbours.
    auto decoded = [&](int index) { return text::decode(values[index]); };
    Alert read;
    read.iD = decoded(0);
    read.aType = int(whole(1));
    read.aName = decoded(2);
    read.Price = text::strictNumber(values[3]);
    read.Expired = whole(4);
    read.Status = int(whole(5));
    read.CROSS = int(whole(6));
    read.Text1 = decoded(7);
    read.Text2 = decoded(8);
    read.Fired = text::strictNumber(values[9]);
    read.Created = whole(10);
    read.FireCounter = int(whole(11));
    read.SQL = text::replace(decoded(12), storedLineBreak, "\r\n");
    *this = std::move(read);
}

bool Alert::isPassed(double price) const
{
    return CROSS == north ? price >= Price : price <= Price;
}

bool Alert::isMet(double before, double now) const
{
    const bool cameFromItsSide = CROSS == north ? before <= Price : before >= Price;
    return before > 0 && cameFromItsSide && isPassed(now);
}

void Alert::Fire(Moment now)
{
    FireCounter = std::min(FireCounter + 1, 255); // all that the file's readers have room for
    Fired = double(text::minutes(now));
    if (FireCounter >= 10)
        Status = 0;
}

std::string Alert::GetExpiryDate() const
{
    return text::format(text::fromDays(Expired), "YYYY-MM-DD");
}

std::string_view Alert::GetAlertTypeText() const
{
    constexpr std::string_view texts[] = {"Alert", "S.Alert", "Jex.Alert", "Note"}; // in the order of Type
    return aType >= price && aType <= note ? texts[aType] : "";
}

std::string_view Alert::StatusText(std::int64_t today) const
{
    if (Expired < today)
        return FireCounter ? "Fired & Expired" : "Expired";
    if (Status == 1)
        return FireCounter ? "Fired & ON" : "ON";
    return Status == 0 ? "OFF" : "";
}
