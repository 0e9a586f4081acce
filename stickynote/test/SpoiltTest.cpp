#include <gtest/gtest.h>

#include "stickynote/frmSticky.h"
#include "testing/ServedInstallation.h"
#include "testing/Spoilt.h"
#include "testing/Waiting.h"

namespace {

struct SpoiltNote : testing::Test, ServedInstallation {
    /// The address and the file that end the command stay as they are.
    void show(const std::string& fields)
    {
        std::optional<Note> note = Note::fromCommand(fields + "||", iniFile());
        if (!note)
            return;
        note->chartAddress = server.url() + "public/chart/";
        note->joinFile = folder / "fire/Join.ini";
        files::remove(note->joinFile);
        Suite suite(root(), clock);
        suite.config.GetIniSettings();
        frmSticky window(*note, suite);
        window.show();
        spoilt::lookAtWindows();
        clock.advance(std::chrono::seconds(6));
        waitFor([&] { return !window.isRefreshing(); });
        spoilt::lookAtWindows();
    }
};

TEST_F(SpoiltNote, CommandQuoteAndLayout)
{
    const std::string good = "ACC|ACC.NS|1900.5|1890|True";
    Suite suite(root(), clock);
    spoilt::text(good, 30, [&](const std::string& fields) { show(fields); });
    spoilt::page(suite, server, "/public/chart/ACC.NS", 30, [&] { show(good); });
    files::writeIni(iniFile(), "Settings", "StickyHr", "0");
    spoilt::file(iniFile(), spoilt::few, [&] { show(good); });
}

}
