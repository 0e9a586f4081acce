// The column profiles of the market watch: six views that each answer one question.

#include <vector>

#include "platform/text/Numbers.h"
#include "server/pages/Pages.h"

namespace server {

namespace {

// Widths in twips, 15 to a pixel.
constexpr int name = 1875;
constexpr int price = 1260; // 164250.75
constexpr int percent = 1170;
constexpr int volume = 1260;
constexpr int days = 1530; // the caption is longer than the figures: 5WHMAweeks
constexpr int strength = 930;
constexpr int call = 990;

struct Column {
    std::string_view key;
    int width;
};

using View = std::vector<Column>;

const View views[] = {
    // What is happening today?
    {{"Name", name},
     {"Price", price},
     {"Change", price},
     {"Change%", percent},
     {"Open", price},
     {"High", price},
     {"Low", price},
     {"Close", price},
     {"OP%", percent},
     {"HL%", percent},
     {"Volume", volume},
     {"LDV%", volume},
     {"RSI", strength},
     {"Call", call},
     {"52WH%", percent},
     {"52WL%", percent}},
    // Between which levels does the price stand?
    {{"Name", name},
     {"Price", price},
     {"Change%", percent},
     {"S2", price},
     {"S1", price},
     {"Pi", price},
     {"R1", price},
     {"R2", price},
     {"Pi%", percent},
     {"LDL", price},
     {"LDH", price},
     {"52WL", price},
     {"52WH", price},
     {"52WL%", percent},
     {"52WH%", percent}},
    // Where does it stand against its averages, and for how long?
    {{"Name", name},
     {"Price", price},
     {"Change%", percent},
     {"5DMA", price},
     {"5DMA%", percent},
     {"5DMAdays", days},
     {"5DHMA%", percent},
     {"5DHMAdays", days},
     {"5DLMA%", percent},
     {"5DLMAdays", days},
     {"20DMA", price},
     {"20DMA%", percent},
     {"20DMAdays", days},
     {"RSI", strength}},
    // How does this week compare with the last one? (Made for the weekly figures; with the daily ones, today and
    // yesterday.)
    {{"Name", name},
     {"Price", price},
     {"Change", price},
     {"Change%", percent},
     {"Open", price},
     {"High", price},
     {"Low", price},
     {"Close", price},
     {"LDH", price},
     {"LDH%", percent},
     {"LDL", price},
     {"LDL%", percent},
     {"Volume", volume},
     {"LDV", volume},
     {"LDV%", volume}},
    // Is there strength behind the move?
    {{"Name", name},
     {"Price", price},
     {"Change%", percent},
     {"Volume", volume},
     {"LDV", volume},
     {"LDV%", volume},
     {"5DVMA", volume},
     {"5DVMA%", volume},
     {"RSI", strength},
     {"OC%", percent},
     {"OP%", percent},
     {"HP%", percent},
     {"LP%", percent},
     {"HL%", percent}},
    // What does the call say, and where does it turn?
    {{"Name", name},
     {"Price", price},
     {"Change%", percent},
     {"Call", call},
     {"Cdays", strength},
     {"CP", price},
     {"CP%", percent},
     {"CCP", price},
     {"CCP%", percent},
     {"RSI", strength},
     {"5DMA%", percent},
     {"20DMA%", percent},
     {"LDH%", percent},
     {"LDL%", percent}},
};

}

Reply columnProfiles(const Call&)
{
    std::string file;
    const auto add = [&file](std::string_view key, std::string_view value) {
        file.append(key).append("=").append(value).append("\r\n");
    };
    int number = 0;
    for (const View& view : views) {
        file += "[View " + text::fromNumber(++number) + "]\r\n";
        int position = 0;
        for (const Column& column : view) {
            add(column.key, text::fromNumber(column.width));
            add(text::fromNumber(++position), column.key);
        }
        add("Set", "1");
    }
    return {file};
}

}
