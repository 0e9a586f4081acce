#include "portfolio/download/frmDownloadFile.h"

#include <QLabel>
#include <QLineEdit>
#include <gmock/gmock.h>

#include "testing/ServedInstallation.h"
#include "testing/WindowDriver.h"

namespace {

using server::Fault;

TEST(Download, OnlyAWholeFileReplacesTheOldOne)
{
    ServedInstallation installation;
    Suite suite(installation.root(), installation.clock);
    portfolio::frmDownloadFile window(suite);
    window.show();
    const std::string path = desktop::utf8(window.txtSaveAs->text());
    files::replace(path, "old");
    auto download = [&](const Fault& fault) {
        installation.server.fail("/in99/JexExcel.zip", fault, 1);
        WindowDriver::click(window, "&Download");
        waitFor([&] { return !window.lblStatus->text().startsWith(u"State"); });
        return desktop::utf8(window.lblStatus->text());
    };

    for (const Fault& fault : {Fault::status(404), Fault::cut()}) {
        EXPECT_THAT(download(fault), testing::StartsWith("Download failed: "));
        EXPECT_EQ(files::read(path), "old");
    }
    EXPECT_THAT(download(Fault::body(std::string(2048000, 'x'))),
                testing::MatchesRegex("File Size: [0-9.]* Mbytes\nLast Modified: \nBinary Data Size: 2048000"));
    EXPECT_THAT(download(Fault::status(500)), testing::HasSubstr("500"));
    EXPECT_EQ(files::size(path), 2048000);
}

}
