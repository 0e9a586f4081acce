#include <gtest/gtest.h>

#include "shared/alerts/CallFile.h"
#include "standins/notifier/frmCard.h"
#include "testing/Installation.h"
#include "testing/Spoilt.h"

TEST(SpoiltNotices, BecomeCards)
{
    Installation installation;
    Suite suite(installation.root(), installation.clock);
    const std::string path = suite.config.fireDir() + "Call.txt";
    AppendCall(path, {"ACC", "ACC - Alert", "North Cross 1900.50", "255", "Price 1901", "0", "6", "0"});
    spoilt::file(path, 40, [&] {
        for (const std::string& line : TakeCalls(path)) {
            frmCard card(suite, Notice(line));
            card.show();
            spoilt::lookAtWindows();
        }
    });
}
