// The probe: what a test has inside each of its programs. It sets the program's clock, notes its message boxes and what
// it prints, and looks and clicks as the test says. Talk.h has the files.

#include <QApplication>
#include <QFile>
#include <QFileInfo>
#include <QJsonDocument>
#include <QLocalServer>
#include <QLocalSocket>
#include <QWidget>
#include <csignal>
#include <cstdio>
#include <unistd.h>

#include "platform/events/ProgramClock.h"
#include "wholeday/probe/Hands.h"
#include "wholeday/probe/PacedClock.h"

using namespace Qt::StringLiterals;

namespace probe {

namespace {

/// A program with nothing to save leaves the request to end to the system, and that is in order too.
void endAsAsked(int signal)
{
    for (std::string_view piece : {endedInOrder, "\n"})
        std::ignore = write(STDERR_FILENO, piece.data(), piece.size());
    std::signal(signal, SIG_DFL);
    std::raise(signal);
}

class Probe final : public QObject
{
public:
    explicit Probe(const QString& folder) : QObject(qApp), m_folder(folder + u'/')
    {
        const QString stem = m_folder + QString::number(getpid());
        if (!std::freopen(qPrintable(stem + u'.' + m_program + u".out"_s), "a", stderr))
            std::abort();
        std::setvbuf(stderr, nullptr, _IONBF, 0);
        std::signal(SIGTERM, endAsAsked);

        // Listening first: a change of pace is then either read here or told later.
        connect(&m_door, &QLocalServer::newConnection, this, [this] { letIn(); });
        m_door.listen(stem + u".socket"_s);
        readPace();
        qApp->setProperty(events::probeClockProperty,
                          QVariant::fromValue<void*>(static_cast<events::Clock*>(&m_clock)));
        qApp->installEventFilter(this);
    }
    ~Probe() override { std::fprintf(stderr, "%s\n", endedInOrder); }

private:
    void readPace()
    {
        QFile file(m_folder + u"pace"_s);
        Pace pace;
        if (!file.open(QIODevice::ReadOnly) || file.read(reinterpret_cast<char*>(&pace), sizeof pace) != sizeof pace)
            qFatal("The test's pace can't be read.");
        QFile asleep(m_folder + u"asleep"_s);
        m_clock.follow(pace, asleep.open(QIODevice::ReadOnly) ? asleep.readAll().trimmed().toLongLong() : 0);
    }

    void letIn()
    {
        while (QLocalSocket* test = m_door.nextPendingConnection()) {
            connect(test, &QLocalSocket::disconnected, test, &QObject::deleteLater);
            connect(test, &QLocalSocket::readyRead, this, [this, test] {
                if (!test->canReadLine())
                    return;
                const QJsonObject reply = answer(QJsonDocument::fromJson(test->readLine()).object());
                test->write(QJsonDocument(reply).toJson(QJsonDocument::Compact) + '\n');
                test->flush();
            });
        }
    }

    QJsonObject answer(const QJsonObject& order)
    try {
        if (order["do"_L1] == "look"_L1)
            return {{u"result"_s, shownWindows()}};
        if (order["do"_L1] != "pace"_L1)
            return {{u"result"_s, carryOut(order)}};
        readPace();
        return {};
    } catch (const std::exception& refusal) {
        return {{u"refused"_s, QString::fromUtf8(refusal.what())}};
    }

    /// Notes each message box for the test, since a box may go by itself before the test looks.
    bool eventFilter(QObject* object, QEvent* event) override
    {
        if (event->type() != QEvent::Show || event->spontaneous() || !object->isWidgetType())
            return false;
        const auto& window = static_cast<QWidget&>(*object);
        if (window.isWindow() && (kindOf(window) == "frmAbout"_L1 || window.inherits("QMessageBox"))) {
            QFile boxes(m_folder + u"boxes"_s);
            if (boxes.open(QIODevice::Append))
                boxes.write((m_program + u": "_s + textsOf(window).join(u' ').simplified() + u'\n').toUtf8());
        }
        return false;
    }

    const QString m_folder;
    const QString m_program = QFileInfo(QFile::symLinkTarget(u"/proc/self/exe"_s)).fileName();
    QLocalServer m_door;
    PacedClock m_clock;
};

}

}

extern "C" void qt_testability_init()
{
    if (const QString folder = qEnvironmentVariable(probe::folderVariable); !folder.isEmpty())
        new probe::Probe(folder);
}
