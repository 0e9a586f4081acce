#pragma once
// A scanner whose command leaves windows open, on a clock that the test moves together with the server's.

#include <QLineEdit>

#include "platform/desktop/Menu.h"
#include "platform/desktop/StatusBar.h"
#include "platform/text/Numbers.h"
#include "scanner/test/Scanner.h"

struct Watching : Scanner {
    explicit Watching(const server::Options& options = {.stocks = 40}) : Scanner(options)
    {
        suite.config.RefreshON = suite.config.ServerTime < suite.config.Files123CloseTime();
        started.standInForAll();
    }
    ~Watching() override
    {
        stop();
        closeAll();
    }

    void closeAll()
    {
        while (!desktop::loadedWindows().empty())
            desktop::loadedWindows().front()->unload();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }

    void send(const std::string& word)
    {
        suite.config.FlushIni();
        start(start::serve(sibling, scanner::zorv, Common::ScrambleText(word + "|NULL", own.config.commandKey())));
    }

    /// The newest one of that class.
    template <class Form>
    static Form* find()
    {
        Form* found = nullptr;
        for (desktop::Window* each : shown())
            if (auto* form = dynamic_cast<Form*>(each))
                found = form;
        return found;
    }
    template <class Form>
    static Form& window()
    {
        if (!waitFor(find<Form>))
            throw std::runtime_error("no such window");
        return *find<Form>();
    }
    template <class Form>
    static Form& settled(Form& form)
    {
        waitFor([&] { return !form.isWorking(); });
        return form;
    }
    template <class Form>
    Form& open(const std::string& word)
    {
        send(word);
        return settled(window<Form>());
    }
    template <class Form>
    static void choose(Form& form, std::string_view menu)
    {
        form.menus()(menu).click();
        settled(form);
    }
    /// Types into the input box of that title.
    static void answer(std::string_view title, const char* text)
    {
        desktop::Window& box = dialog(title);
        box.findChild<QLineEdit*>()->setText(desktop::qt(text));
        press(box, Qt::Key_Return);
    }

    /// The window's work is waited for at every step, or its requests would run out of time.
    template <class Form>
    void liveUntil(Form& form, int hour, int minute)
    {
        while (clock.now() < text::fromMinutes(own.config.Files123Date * 1440 + hour * 60 + minute)) {
            constexpr std::chrono::seconds step(10);
            server.setTime(clock.now() + step);
            clock.advance(step);
            settled(form);
        }
    }

    static std::vector<std::string> names(const desktop::ListView& list)
    {
        std::vector<std::string> found;
        for (const desktop::ListRow& row : list.rows())
            found.push_back(row.key());
        return found;
    }
    static std::string cell(const desktop::ListView& list, const std::string& stock, std::string_view column)
    {
        return list.find(stock) ? list.find(stock)->text(list.column(column)) : "no row";
    }
    /// The rows of a price file, the newest first; none without the file.
    std::vector<dRow> bars(const std::string& stock, int interval)
    {
        std::vector<dRow> rows;
        if (files::exists(path(stock, interval)))
            for (const std::string& line : lines(path(stock, interval)))
                rows.push_back(dRow::strict(line));
        return rows;
    }
    /// All daily files lack their newest days, and the server has none to add.
    void leaveFilesBehind(int days)
    {
        for (const Script& stock : scripts) {
            dfile file(suite);
            file.iname(stock.iName);
            events::runToEnd(file.Update(interval::daily));
            if (!files::exists(file.FilePathDOxa()))
                continue;
            const std::vector<std::string> rows = lines(file.FilePathDOxa());
            files::replaceLines(file.FilePathDOxa(), {rows.begin() + std::min(days, int(rows.size())), rows.end()});
        }
        server.fail("/190/getoxa123.php", server::Fault::empty());
    }
    static std::string percent(double value, double level) { return text::fixed((value / level - 1) * 100, 2) + "%"; }
    std::vector<std::string> told() const
    {
        std::vector<std::string> texts;
        for (const MessageBox& box : screen.boxes)
            texts.push_back(box.text);
        return texts;
    }

    Suite own{root(), clock};
    NotingScreen& screen = NotingScreen::install(own);
    Scripts stocks{own};
    start::Sibling sibling{own, stocks};
};
