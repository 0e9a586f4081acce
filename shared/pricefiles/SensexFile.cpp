#include "shared/pricefiles/SensexFile.h"

#include "platform/files/Files.h"
#include "platform/text/Numbers.h"
#include "shared/pricefiles/dfile.h"
#include "shared/settings/Suite.h"

Task<void> CreateSENSEXFile(Suite& suite, int inDays)
{
    const std::string path = suite.config.fireDir() + "^SENSEX.txt";
    try {
        dfile file(suite, "^SENSEX");
        drows rows(suite);
        co_await file.RefreshGRows(rows, interval::daily, inDays);
        std::vector<std::string> lines{"Date,Open,High,Low,Close,Volume"};
        for (const dRow& row : rows) {
            std::string line = text::format(Configuration::GetDate(row.idate), "DD-MMM-YYYY");
            for (double price : {row.iopen, row.ihigh, row.ilow, row.iclose})
                line += "," + text::fromNumber(price);
            lines.push_back(line + ",0");
        }
        files::replaceLines(path, lines);
    } catch (const Error& error) {
        suite.common.WriteLog("Error Creating Sensex File: " + error.description());
        files::replaceLines(path, {"ERROR - " + error.description()});
    }
}
