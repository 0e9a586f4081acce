#include "main/startup/frmSplash.h"

#include <QFrame>
#include <QHBoxLayout>
#include <QPainter>
#include <QScreen>
#include <QToolButton>
#include <QVBoxLayout>

#include "main/Program.h"
#include "main/marketwatch/frmGoogle.h"
#include "main/startup/DataFiles.h"
#include "main/startup/Preparation.h"
#include "main/startup/Startup.h"
#include "main/upgrade/Upgrade.h"
#include "platform/desktop/Application.h"
#include "platform/desktop/Controls.h"
#include "platform/desktop/Strings.h"
#include "platform/files/Files.h"
#include "platform/programs/Programs.h"
#include "platform/text/Error.h"
#include "shared/settings/Suite.h"
#include "shared/settings/windows/ColorSettings.h"
#include "shared/settings/windows/Look.h"
#include "shared/stock/Scripts.h"

using namespace std::chrono_literals;

namespace {

/// A market that rises, in the colours of the market watch.
class Picture : public QWidget
{
public:
    explicit Picture(const Suite& suite) : m_suite(suite) { setFixedSize(210, 84); }

protected:
    void paintEvent(QPaintEvent*) override
    {
        // Open and close, and how far the day went beyond them: a 100th of the picture's height each.
        struct Day {
            int open, close, above, below;
        };
        constexpr Day days[] = {{14, 22, 6, 6}, {22, 17, 4, 8}, {17, 31, 6, 5}, {31, 38, 9, 4}, {38, 29, 5, 9},
                                {29, 43, 5, 5}, {43, 52, 8, 4}, {52, 46, 5, 8}, {46, 41, 6, 7}, {41, 57, 7, 4},
                                {57, 66, 6, 5}, {66, 60, 5, 9}, {60, 74, 8, 4}, {74, 85, 7, 5}};
        const GridColors colors = ReadColorSettings(m_suite, "frmGoogle").colors;
        const int step = width() / int(std::size(days));
        const auto y = [this](int value) { return height() * (100 - value) / 100; };
        QPainter painter(this);
        int middle = step / 2;
        for (const Day& day : days) {
            painter.setOpacity(0.2 + 0.8 * middle / width()); // The past fades.
            const QColor color = desktop::toQColor(day.close > day.open ? colors.GreenColor : colors.RedColor);
            const int high = std::max(day.open, day.close), low = std::min(day.open, day.close);
            painter.fillRect(QRect(QPoint(middle - 4, y(high)), QPoint(middle + 4, y(low))), color);
            painter.fillRect(QRect(QPoint(middle, y(high + day.above)), QPoint(middle, y(low - day.below))), color);
            middle += step;
        }
    }

private:
    const Suite& m_suite;
};

QLabel* label(std::string_view text, double size, QPalette::ColorRole color)
{
    auto* label = new QLabel(desktop::qt(text));
    QFont font = label->font();
    font.setPointSizeF(font.pointSizeF() * size);
    label->setFont(font);
    label->setForegroundRole(color);
    return label;
}

}

void frmSplash::open(Program& program, Start start)
{
    auto splash = desktop::makeWindow<frmSplash>(program, start);
    splash->load();
    splash->centerOnScreen();
    const QRect space = splash->screen()->geometry();
    splash->Top(desktop::twips(space.top()) + desktop::twips(space.height()) * 0.5 - splash->Height() * 1.8);
    splash->show();
    program.suite.common.WriteIniValue("cm", "1", "Settings");
}

frmSplash::frmSplash(Program& program, Start start) : m_program(program), m_start(start)
{
    setFrame({.border = false, .resizable = false});
    setTopMost(files::exists(program.suite.root + "run6.txt"));
    setAttribute(Qt::WA_ShowWithoutActivating); // Until the main window comes, the user may be typing elsewhere.
}

void frmSplash::onLoad()
{
    setCaption("Brackmoor");
    QFrame* card = desktop::newCard(QPalette::Mid);
    auto* outside = new QVBoxLayout(body());
    outside->setContentsMargins(0, 0, 0, 0);
    outside->addWidget(card);

    auto* texts = new QVBoxLayout;
    texts->setSpacing(2);
    texts->addWidget(label("Brackmoor", 2.2, QPalette::Text));
    texts->addWidget(label(Configuration::VersionNumber, 1, QPalette::PlaceholderText)); // lblVersion
    texts->addStretch();
    lblStatus = label("loading...", 1, QPalette::Text);
    lblStatus->setMinimumWidth(lblStatus->fontMetrics().averageCharWidth() * 32);
    texts->addWidget(lblStatus);

    auto* pictures = new QVBoxLayout;
    pictures->setSpacing(6);
    pictures->addWidget(new Picture(m_program.suite));
    pictures->addWidget(label("For Study Only...", 1, QPalette::PlaceholderText), 0, Qt::AlignRight); // Label1

    // The way out of a start that waits for a server.
    auto* cmdClose = new QToolButton;
    cmdClose->setText(desktop::qt("×"));
    cmdClose->setToolTip(desktop::qt("Close Brackmoor"));
    cmdClose->setAutoRaise(true);
    cmdClose->setFocusPolicy(Qt::NoFocus);
    desktop::on(cmdClose, &QToolButton::clicked, [this] {
        giveUp();
        unload();
    });
    setCancelButton(cmdClose);

    auto* inside = new QHBoxLayout(card);
    inside->setContentsMargins(24, 4, 4, 14);
    inside->setSpacing(0);
    texts->setContentsMargins(0, 12, 20, 0);
    pictures->setContentsMargins(0, 12, 0, 0);
    inside->addLayout(texts, 1);
    inside->addLayout(pictures);
    inside->addWidget(cmdClose, 0, Qt::AlignTop);

    m_tasks.start(run());
}

desktop::Closing frmSplash::onClose(desktop::ClosedBy by)
{
    if (by == desktop::ClosedBy::user)
        giveUp();
    return desktop::Closing::unload;
}

void frmSplash::giveUp()
{
    // A first start ends with its only window. Those that outlive "Update Files" would keep the program running
    // without a main window.
    if (m_start == Start::again)
        desktop::Application::end();
}

void frmSplash::showStatus(std::string_view status)
{
    lblStatus->setText(desktop::qt(status));
    repaint(); // The next step may not come back to the event loop for a while.
}

Task<void> frmSplash::run()
{
    Suite& suite = m_program.suite;
    std::string fault;
    try {
        if (!co_await prepare()) {
            co_await suite.request.backgroundDone();
            co_return desktop::Application::end();
        }
        co_await openMainWindow();
    } catch (const std::exception& error) {
        fault = error.what() + (" -  Timer1(" + std::to_string(m_step) + ")");
    }
    if (!fault.empty()) {
        suite.common.PostServerLog("Splash Error - " + fault, 3);
        co_await suite.common.ShowMsgBox("Error in Splash \n" + fault + "\nPlease report this error to Author");
        co_await suite.request.backgroundDone();
        desktop::Application::end(1);
        co_return;
    }

    showStatus("ready...");
    hide(); // It would cover the list, and keep the keyboard.
    suite.common.PostServerLog("Splash - End", 10);
    if (!m_problem.empty()) {
        // A server that proves to be another one isn't the connection's fault, and a full disk isn't the author's.
        const bool mayBeOffLine = suite.config.NetFault == ConfigurationFields().NetFault;
        if (m_isServers)
            m_problem += std::string("\n\nPlease ") + (mayBeOffLine ? "check your internet connection or " : "") +
                         "contact author";
        co_await suite.common.ShowMsgBox(m_problem);
    }
    unload();
}

Task<bool> frmSplash::prepare()
{
    Suite& suite = m_program.suite;
    std::function<void(std::string_view)> show = [this](std::string_view status) { showStatus(status); };

    m_step = 1;
    co_await events::nextTurn(); // Until then a window that was asked to update the files is still there.
    if (m_start == Start::again)
        co_await CloseAllPrograms(m_program);
    if (suite.commandLine == "/log")
        co_await VerifySystem(suite, show);
    m_step = 2;
    PrepareFolders(suite);
    m_step = 3;
    bool online = co_await suite.config.Start(); // The files that are here do without it.

    m_step = 4;
    showStatus("checking for updates...");
    if (!co_await CheckAndUpgradeBrackmoor(m_program, show))
        co_return false;
    if (online)
        co_await DownloadLayoutFiles(suite);
    ApplyLook(suite);
    try {
        co_await CheckAndUpdateFiles(suite, show, m_start == Start::again ? Fetch::always : Fetch::whenOutdated);
        if (std::string names = awaitedListFiles(suite); !names.empty())
            m_problem =
                "The server did not send " + names +
                ". Prices are not affected; older copies serve where there are any, and Brackmoor keeps trying.";
    } catch (const Error& error) {
        m_problem = error.description();
        m_isServers = isServersFault(error);
    }
    co_return true;
}

Task<void> frmSplash::openMainWindow()
{
    m_step = 5;
    showStatus("Loading Scripts...");
    m_program.scripts.LoadFiles();
    m_program.scripts.LoadPrimes();

    m_step = 6;
    showStatus("verifying updates...");
    auto window = desktop::makeWindow<frmGoogle>(m_program);
    window->LoadMe();
    window->show();
    m_program.siblings.onEndAsked([window] {
        if (window)
            window->close();
        else
            desktop::Application::end();
    });
    std::function<bool()> ready = [window] { return !window || window->Activated; };
    co_await events::until(m_program.suite.clock, ready, 10ms);
}
