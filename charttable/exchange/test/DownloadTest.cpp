#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <filesystem>
#include <set>
#include <unistd.h>

#include "charttable/exchange/NseRequest.h"
#include "charttable/exchange/frmDownloads.h"
#include "charttable/exchange/test/EndOfDayFixture.h"
#include "platform/files/Zip.h"
#include "platform/text/Numbers.h"
#include "testing/WindowDriver.h"

namespace {

using desktop::qt;
using events::runToEnd;
using server::Fault;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

struct Download : EndOfDayFixture {
    Download() { files::makeFolder(in); }
    const std::string in = folder / "in/";
};

TEST_F(Download, OnlyAWholeCashFileGetsTheDaysName)
{
    const std::string name = "sec_bhavdata_full_11062025.csv", page = "/public/nse/products/content/" + name;
    for (const Fault& fault : {Fault::status(404), Fault::cut(), Fault::errorPage(), Fault::empty(),
                               Fault::body("SYMBOL, SERIES, DATE1\nABC, EQ, 11-Jun-2025\nDEF, E")}) {
        server.fail(page, fault, 1);
        EXPECT_THAT([&] { runToEnd(copies.GetCashCopy(day, in)); },
                    testing::ThrowsMessage<Error>(StartsWith("File not available (0)\r\n")));
        EXPECT_THAT(files::list(in), IsEmpty());
    }
    files::replace(in + name, "<html>what an earlier download left");
    server.clearLog();
    for (int times = 0; times < 2; ++times)
        runToEnd(copies.GetCashCopy(day, in, charttable::GetBhavCopies::Delivery::with));
    EXPECT_EQ(server.requests().size(), 2u);
    EXPECT_THAT(files::list(in), ElementsAre("DEL_11062025.DAT", name));
}

TEST_F(Download, FuturesComeFromTheMirrorOrElseTheExchange)
{
    const std::string mirror = "/bhavcopy/fo11JUN2025bhav.csv.zip";
    const std::string exchange = "/public/nse/content/historical/DERIVATIVES/2025/JUN/fo11JUN2025bhav.csv.zip";
    server.fail("*", Fault::body(files::zip({{"../fo11JUN2025bhav.csv", "INSTRUMENT,\nFUTIDX,\n"}})));
    EXPECT_THROW(runToEnd(copies.GetFnOCopy(day, in)), Error);
    EXPECT_THAT(files::list(in), IsEmpty());
    EXPECT_THAT(files::list(root()), IsEmpty());

    server.heal();
    server.clearLog();
    server.fail(mirror, Fault::errorPage());
    runToEnd(copies.GetFnOCopy(day, in));
    files::remove(in + "fo11JUN2025bhav.csv");
    runToEnd(copies.GetFnOCopy(day, in));
    EXPECT_EQ(server.count(exchange), 1);
    EXPECT_THAT(files::list(in), ElementsAre("fo11JUN2025bhav.csv", "fo11JUN2025bhav.csv.zip"));

    runToEnd(copies.GetFnOCopy(day - 1, in));
    EXPECT_EQ(server.requests().back().path, "/bhavcopy/fo10JUN2025bhav.csv.zip");
}

TEST_F(Download, OnlyTheDaysFileComesOutOfAnArchive)
{
    const std::string name = "fo11JUN2025bhav.csv", rows = "INSTRUMENT,\nFUTIDX,\n";
    files::replace(in + name, "old");
    files::replace(in + "trades.txt", "mine");
    server.fail("*", Fault::body(files::zip({{name, rows, true},
                                             {"./" + name, "theirs"},
                                             {"./TRADES.txt", "theirs"},
                                             {".bash_profile", "theirs"},
                                             {"bin/run", "theirs", true}})));
    runToEnd(copies.GetFnOCopy(day, in));
    EXPECT_EQ(files::read(in + name), rows);
    EXPECT_NE(access((in + name).c_str(), X_OK), 0);
    EXPECT_EQ(files::read(in + "trades.txt"), "mine");
    std::set<std::string> left;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(in))
        left.insert(entry.path().lexically_relative(in));
    EXPECT_THAT(left, ElementsAre(name, name + ".zip", "trades.txt"));
}

TEST_F(Download, TheBseArchiveIsUnpackedAndRemoved)
{
    EXPECT_TRUE(runToEnd(copies.GetBSECashCopy(day, in)));
    EXPECT_FALSE(runToEnd(copies.GetBSECashCopy(day, in)));
    EXPECT_FALSE(runToEnd(copies.GetBSECashCopy(text::days(text::moment(2016, 12, 31)), in)));
    EXPECT_THAT(server.requests().back().path, EndsWith("/EQ311216_CSV.ZIP"));
    EXPECT_THAT(files::list(in), ElementsAre("EQ_ISINCODE_110625.CSV"));
    copies.ImportBSECashCopy(day, in);
    EXPECT_THAT(query("SELECT iclose FROM Q WHERE iname = 'M&M'"),
                ElementsAre(text::fromNumber(bar("M&M", day).close)));
}

TEST_F(Download, TheBanListIsOneLine)
{
    const std::pair<Fault, std::string> cases[] = {
        {Fault::body("Securities in Ban For Trade Date 05-DEC-2025:\r\n1,ABC\r\n2,XYZ"),
         "20427,05-DEC-2025,,1,ABC,2,XYZ"},
        {Fault::errorPage(), ""},
        {Fault::status(404), ""},
    };
    Suite patient(root(), clock); // The hasty clock takes a limit of three seconds for a pause.
    for (const auto& [reply, line] : cases) {
        server.heal();
        server.fail("/public/nse/archives/fo/sec_ban/fo_secban_05122025.csv", reply);
        runToEnd(charttable::GetBhavCopies(patient).GetBanFile(20427));
        EXPECT_EQ(files::read(fire + "ban.txt"), line + "\r\n");
    }
}

TEST_F(Download, TheMainSitesClientTriesAFileTwice)
{
    charttable::NseRequest request(suite);
    server.fail("/public/nse", Fault::status(503), 3);
    EXPECT_THROW(runToEnd(request.GetTextInFile(server.url() + "public/nse", "", fire + "home.htm")), NoPage);
    runToEnd(request.GetTextInFile(server.url() + "public/nse", "a=1", fire + "home.htm"));
    EXPECT_THAT(server.requests("/public/nse").back().query, StartsWith("a=1&rnd="));
    EXPECT_THAT(request.GetFileData("home.htm"), HasSubstr("The exchange"));
}

struct DownloadsWindow : Download {
    void open(bool administrator)
    {
        suite.config.AdminUser = administrator;
        window = std::make_unique<charttable::frmDownloads>(suite);
        window->show();
    }
    /// Clicks a button and waits for the end. Returns the last status.
    std::string click(QPushButton* button)
    {
        screen.boxes.clear();
        button->click();
        waitFor([&] { return !window->working(); });
        return desktop::utf8(window->lblStatus->text());
    }
    void setRange(const char* from, const char* to)
    {
        window->txtFolder->setText(qt(folder / "in"));
        window->txtFromDate->setText(qt(from));
        window->txtToDate->setText(qt(to));
    }

    std::unique_ptr<charttable::frmDownloads> window;
};

TEST_F(DownloadsWindow, AUserDownloadsAndConverts)
{
    open(false);
    EXPECT_EQ(window->cboDate->count(), 15);
    EXPECT_EQ(desktop::utf8(window->txtFolder->text()), fire);
    EXPECT_FALSE(window->cmdImport->isVisible() || window->cmdBSEBhavCopy->isVisible() ||
                 window->chkBhavcopyNFO->isChecked());

    window->txtFolder->setText(qt(folder / "none"));
    click(window->cmdDownload);
    EXPECT_THAT(screen.boxes.at(0).text, StartsWith("Folder Not Exists"));

    window->txtFolder->setText(qt(folder / "in"));
    window->chkBhavcopyNFO->setChecked(true);
    window->chkInMetaStock->setChecked(true);
    EXPECT_EQ(click(window->cmdDownload), "Error...."); // The cash conversion has no input.
    EXPECT_THAT(screen.boxes.at(0).text,
                testing::AllOf(HasSubstr(in + "cm11JUN2025bhav.csv is missing"), EndsWith("\r\nPlease try again 23")));

    open(false);
    EXPECT_EQ(desktop::utf8(window->txtFolder->text()), in);
    window->chkBhavcopy->setChecked(false);
    window->chkClose->setChecked(true);
    EXPECT_EQ(click(window->cmdDownload), "Download Process Completed....");
    EXPECT_TRUE(window->isUnloaded());
    EXPECT_THAT(files::read(in + "fno_meta_11Jun2025.csv"), HasSubstr("\nNIFTY-III,NIFTY-FAR MONTH,06/11/2025,"));
    runToEnd(suite.request.backgroundDone());
    EXPECT_THAT(server.logLines(), testing::Contains(HasSubstr("Download - N - Y - Y - 11 Jun 2025")));
}

TEST_F(DownloadsWindow, AnAdministratorImports)
{
    open(true);
    window->cboDate->setCurrentText(qt("12 Jun 2025"));
    EXPECT_EQ(click(window->cmdDownload), "Error....");
    EXPECT_THAT(screen.boxes.at(0).text, testing::AllOf(StartsWith("The exchange has no cash files for 12 Jun 2025"),
                                                        EndsWith("choose an earlier date.")));
    window->chkBhavcopy->setChecked(false);
    click(window->cmdDownload);
    EXPECT_THAT(screen.boxes.at(0).text, StartsWith("The exchange has no F&O files"));
    window->chkBhavcopy->setChecked(true);

    window->cboDate->setCurrentText(qt("11 Jun 2025"));
    EXPECT_EQ(click(window->cmdDownload), "Download Process Completed....");
    EXPECT_EQ(click(window->cmdImport), "NSE data imported successfully...");
    const server::Bar traded = bar("M&M", day);
    EXPECT_THAT(query("SELECT iclose, iv FROM EQ WHERE iname = 'M&M'"),
                ElementsAre(text::fromNumber(traded.close) + "|" + text::fromNumber(traded.volume)));
    EXPECT_THAT(query("SELECT count(*) FROM FNO WHERE iname = '^NIFTY'"), ElementsAre("3"));

    const Rows before = query("SELECT * FROM EQ");
    screen.answer = false;
    window->chkBhavcopy->setChecked(false);
    EXPECT_EQ(click(window->cmdImport), "NSE data imported successfully...");
    window->chkBhavcopyNFO->setChecked(false);
    click(window->cmdImport);
    EXPECT_EQ(screen.boxes.at(1).text, "Files not found. Please extract if downloaded");
    EXPECT_EQ(query("SELECT * FROM EQ"), before);
}

TEST_F(DownloadsWindow, ARangeSkipsHolidaysAndSaysWhatIsMissing)
{
    open(true);
    setRange("11-Apr-2025", "20-Apr-2025"); // The 14th is a fixed holiday, the 18th Good Friday.
    server.fail("/public/nse/products/content/sec_bhavdata_full_16042025.csv", Fault::status(404));
    EXPECT_EQ(click(window->cmdDownLoadRange), "1 of 5 days missing");
    EXPECT_THAT(files::list(in),
                ElementsAre(HasSubstr("_1104"), HasSubstr("_1504"), HasSubstr("_1704"), HasSubstr("_1804")));
    EXPECT_THAT(log(), HasSubstr("16-Apr-2025, Wednesday File not exists"));
    server.heal();
    EXPECT_EQ(click(window->cmdDownLoadRange), "done...");

    runToEnd(copies.GetBSECashCopy(day - 1, in));
    setRange("09-Jun-2025", "11-Jun-2025");
    EXPECT_EQ(click(window->cmdBSEBhavCopy), "2 of 3 days missing");
    EXPECT_THAT(query("SELECT DISTINCT itimestamp FROM Q"), ElementsAre("2025-06-10"));
    EXPECT_THAT(log(), HasSubstr("09-Jun-2025, Monday File not exists"));
}

TEST_F(DownloadsWindow, ARangeEndsWithTheWindowOrTheNetwork)
{
    open(true);
    setRange("01-Jun-2024", "01-Jun-2025");
    window->cmdDownLoadRange->click();
    waitFor([&] { return files::list(in).size() >= 2; });
    WindowDriver::press(*window, Qt::Key_Escape);
    EXPECT_TRUE(window->isUnloaded());
    EXPECT_FALSE(window->working());

    open(true);
    setRange("01-Jun-2023", "01-Jun-2024");
    server.stop();
    click(window->cmdDownLoadRange);
    EXPECT_THAT(screen.boxes.at(0).text, HasSubstr("did not answer"));
}

}
