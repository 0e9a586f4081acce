#pragma once
// The program as the main program starts it, with a local server and a clock that the test moves.

#include <QLineEdit>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "platform/desktop/Menu.h"
#include "platform/desktop/StatusBar.h"
#include "portfolio/Words.h"
#include "portfolio/boxes/frmBox.h"
#include "shared/stock/Scripts.h"
#include "testing/ServedInstallation.h"
#include "testing/WindowDriver.h"

namespace portfolio {

inline constexpr std::int64_t sampleDay = server::sampleDay;
inline constexpr const char* quotePage = "/public/yahoo/v7/finance/quote";

inline trade bought(std::string name, double quantity, double price, std::int64_t pid = 1, std::int64_t day = sampleDay)
{
    return {.Pid = pid,
            .iname = std::move(name),
            .quantity = quantity,
            .tradePrice = price,
            .tradeDate = day,
            .status = trade::open,
            .closeDays = usualCloseDays};
}

inline trade sold(trade position, double price)
{
    position.status = trade::closed;
    position.closePrice = price;
    return position;
}

struct Portfolio : testing::Test, ServedInstallation, WindowDriver {
    Portfolio()
    {
        EXPECT_TRUE(events::runToEnd(suite.config.Start()));
        suite.config.Files123Date = suite.config.NewFilesDate;
    }
    ~Portfolio() override
    {
        stop();
        while (!desktop::loadedWindows().empty()) {
            desktop::loadedWindows().front()->unload();
            QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        }
    }

    box db() const { return box(folder / "boxDB.mdb"); }
    std::string value(const std::string& sql) const
    {
        box file = db();
        database::Statement row = file.Cn().query(sql);
        return row.next() ? row.text(0) : "none";
    }

    template <class Window>
    static Window& newest()
    {
        return dynamic_cast<Window&>(*desktop::loadedWindows().back());
    }
    template <class Window = frmBox>
    Window& open(const std::string& word = "#PORT")
    {
        suite.config.FlushIni();
        EXPECT_TRUE(events::runToEnd(start::serve(sibling, tupka, word)));
        return newest<Window>();
    }

    /// Runs a menu line to its end, and types the answers into the input boxes that it opens.
    static void command(ListWindow& window, std::string_view line, const std::vector<std::string>& answers = {})
    {
        window.menus()(line).click();
        for (const std::string& answer : answers) {
            desktop::Window& box = dialog("Tupka");
            box.findChild<QLineEdit*>()->setText(desktop::qt(answer));
            press(box, Qt::Key_Return);
        }
        waitFor([&] { return window.isIdle(); });
    }
    static void chooseGroup(frmBox& window, std::string_view name)
    {
        desktop::ListRow& row = rowOf(*window.lvP, name);
        window.lvP->setCurrent(row);
        window.lvP->onCurrent(row);
    }

    static desktop::ListRow& rowOf(desktop::ListView& list, std::string_view name)
    {
        for (desktop::ListRow& row : list.rows())
            if (row.text() == name)
                return row;
        throw std::runtime_error("no row " + std::string(name));
    }
    /// Each row as its name and these cells, joined by blanks.
    static Names rows(const desktop::ListView* list, const std::vector<std::string_view>& keys = {})
    {
        Names all;
        for (const desktop::ListRow& row : list->rows()) {
            all.push_back(row.text());
            for (std::string_view key : keys)
                all.back() += " " + row.text(list->column(key));
        }
        return all;
    }
    static std::string status(ListWindow& window, int panel = 1) { return window.statusBar().text(panel); }
    std::string lastMessage() const { return screen.boxes.empty() ? "" : screen.boxes.back().text; }

    /// What the main program does once it has the files of the server's day.
    void announceFiles()
    {
        Suite main(root(), clock);
        EXPECT_TRUE(events::runToEnd(main.config.Start()));
        main.config.Files123Date = main.config.NewFilesDate;
        main.config.StoreDaysValues();
    }
    double marketPrice(std::string_view name) const
    {
        return server.market().quote(*server.market().find(name), server.now()).price;
    }
    /// The quote service answers with these records from now on.
    void quote(const std::vector<std::pair<std::string, double>>& prices)
    {
        Names records;
        for (const auto& [symbol, price] : prices)
            records.push_back(R"({"regularMarketPrice":)" + text::fromNumber(price) +
                              R"(,"regularMarketChangePercent":12.5,"regularMarketChange":2,"symbol":")" + symbol +
                              "\"}");
        server.heal();
        server.fail(quotePage, server::Fault::body(R"({"quoteResponse":{"result":[)" + text::join(records, ",") +
                                                   R"(],"error":null}})"));
    }

    Suite suite{root(), clock};
    NotingScreen& screen = NotingScreen::install(suite);
    Scripts scripts{suite};
    start::Sibling sibling{suite, scripts};
};

}
