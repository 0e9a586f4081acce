#include "chartfeed/broker/ImportFiles.h"

#include <algorithm>

#include "chartfeed/Session.h"
#include "platform/files/Files.h"
#include "platform/text/Lakh.h"
#include "platform/text/Numbers.h"

namespace chartfeed {

namespace {

constexpr Layout closeLayout{"hollet3.format", "Ticker,Date_YMD,Time,Close"}; // for the user's own imports

bool hasPrices(const dRow& bar)
{
    return std::min({bar.iopen, bar.ihigh, bar.ilow, bar.iclose}) > 0;
}

}

void CreateFormats(const Configuration& config)
{
    for (const Layout& layout : {minuteLayout, dayLayout, closeLayout})
        files::replaceLines(config.foxDir().append(layout.formatFile),
                            {"# Format definition file generated automatically",
                             "# by Brackmoor AmriBroker ASCII Import Wizard", "$FORMAT " + std::string(layout.fields),
                             "$SKIPLINES 1", "$SEPARATOR ,", "$CONT 1", "$GROUP 1", "$AUTOADD 1", "$DEBUG 1"});
}

void appendMinuteRow(std::string& rows, std::string_view ticker, dRow bar)
{
    bar.ivolume = std::max(0.0, bar.ivolume);
    if (hasPrices(bar))
        rows.append(ticker).append(",").append(bar.fennickRow()).append("\r\n");
}

void appendDayRow(std::string& rows, std::string_view ticker, dRow bar)
{
    if (!hasPrices(bar))
        return;
    rows.append(ticker).append(",").append(text::format(Configuration::GetDate(bar.idate), "YYYY/MM/DD"));
    for (const double figure : {bar.iopen, bar.ihigh, bar.ilow, bar.iclose, std::max(0.0, bar.ivolume * text::lakh)})
        rows.append(",").append(text::fromNumber(figure));
    rows.append("\r\n");
}

Task<void> ImportIntoAB(Session& session, std::string path, const Layout& layout)
{
    return session.AB.Import(std::move(path), session.config.foxDir().append(layout.formatFile));
}

Task<void> importRows(Session& session, std::string file, std::string rows, const Layout& layout)
{
    const std::string path = session.config.fireDir() + file;
    files::replace(path, rows);
    co_await ImportIntoAB(session, path, layout);
    co_await session.AB.RefreshAll();
}

}
