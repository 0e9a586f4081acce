#include "chartfeed/broker/Connecting.h"

#include "chartfeed/Session.h"
#include "platform/files/Files.h"

namespace chartfeed {

namespace {

constexpr Setting downloadPage{"Addresses", "ChartingProgram", "https://www.charting.example/download.html"};

Task<void> offerDownload(Session& session)
{
    const std::string address = session.config.setting(downloadPage);
    const std::string text = "AmiBroker not found in system...\n\nPlease download & install Amibroker and try again\n" +
                             address + "\n\nClick Download button below to goto this page";
    if (!co_await session.suite.common.ShowMsgBox(text, Common::twoButtons, "Download", "Cancel"))
        co_return;
    co_await session.suite.common.ShowWebPage(address + "&&ie=1", "AmiBroker Download", 8000, 16000);
    session.log("Downloads Page", 5);
}

void report(Session& session, LoadingWindow* loading, std::string_view text)
{
    if (loading)
        loading->text(text);
    else
        session.ShowMessage(text);
}

Task<void> bringToScreen(Session& session, LoadingWindow* loading)
{
    Broker& AB = session.AB;
    if (co_await AB.Visible()) {
        report(session, loading, "Connected");
        session.log("Broker Exists", 3);
        co_return;
    }

    report(session, loading, "Opening Amibroker");
    const std::string BrokerPath = co_await AB.GetBrokerPath();
    if (files::exists(BrokerPath)) {
        co_await AB.restart(BrokerPath);
        session.log("Shell$ BrokerPath", 2);
        co_await AB.show();
        co_return;
    }

    // Without its file the program could not be started again, so the running one stays.
    session.log("Path Not Found", 2);
    session.log(BrokerPath, 2);
    co_await AB.show();
    if (session.is(Feed::minute))
        report(session, loading, "Almost done...");
    const bool shown = co_await AB.Visible();
    session.log(shown ? "Visible" : "Hidden", 2);
    if (!shown)
        co_await session.suite.tell("If AmiBroker not running in TaskBar then please \n\n"
                                    "1. Close Brackmoor AmiBroker Feed\n2. Run AmiBroker manually\n"
                                    "3. Open database created for Brackmoor\n4. Run again Brackmoor AmiBroker Feed");
}

}

Task<void> CreateBroker(Session& session, LoadingWindow* loading)
{
    report(session, loading, "Connecting Amibroker");
    bool created = false;
    try {
        co_await session.AB.create();
        created = true;
        co_await bringToScreen(session, loading);
        session.ABConnected = true;
        co_return;
    } catch (const Error&) {
        if (created)
            session.log("Not Exists", 2);
    }
    co_await offerDownload(session);
}

Task<bool> isBrokerShown(Session& session)
try {
    co_return co_await session.AB.Visible();
} catch (const Error&) {
    co_return false;
}

Task<void> CreateAB(Session& session)
{
    const auto turn = co_await session.connecting.enter();
    if (co_await isBrokerShown(session))
        co_return;
    session.log("CreateAB", 5);
    co_await CreateBroker(session, nullptr);
}

}
