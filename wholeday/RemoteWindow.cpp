#include "wholeday/RemoteWindow.h"

#include <QDeadlineTimer>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QLocalSocket>
#include <QTest>
#include <algorithm>
#include <stdexcept>

#include "platform/desktop/Strings.h"

using namespace Qt::StringLiterals;
using desktop::qt;
using desktop::utf8;

QJsonObject askProbe(const std::string& socket, const QJsonObject& order)
{
    QLocalSocket probe;
    probe.connectToServer(qt(socket));
    if (!probe.waitForConnected(int(patience.count())))
        return {};
    probe.write(QJsonDocument(order).toJson(QJsonDocument::Compact) + '\n');
    while (!probe.canReadLine()) {
        if (probe.waitForReadyRead(int(patience.count())))
            continue;
        if (probe.state() == QLocalSocket::ConnectedState)
            throw std::runtime_error("The program at " + socket + " is frozen.");
        return {};
    }
    return QJsonDocument::fromJson(probe.readLine()).object();
}

std::vector<RemoteWindow> RemoteWindow::allOf(const std::string& socket)
{
    std::vector<RemoteWindow> windows;
    for (const QJsonValue shown : askProbe(socket, {{u"do"_s, u"look"_s}}).value("result"_L1).toArray()) {
        RemoteWindow& window = windows.emplace_back();
        window.m_socket = socket;
        window.m_id = utf8(shown["id"_L1].toString());
        window.kind = utf8(shown["kind"_L1].toString());
        window.caption = utf8(shown["caption"_L1].toString());
        for (const QJsonValue text : shown["texts"_L1].toArray())
            window.texts.push_back(utf8(text.toString()));
    }
    return windows;
}

std::optional<RemoteWindow> RemoteWindow::anew() const
{
    for (RemoteWindow& window : allOf(m_socket))
        if (window.m_id == m_id)
            return window;
    return {};
}

bool RemoteWindow::shows(std::string_view piece) const
{
    auto has = [&](const std::string& text) { return text.find(piece) != std::string::npos; };
    const std::optional<RemoteWindow> now = anew();
    return now && (has(now->caption) || std::ranges::any_of(now->texts, has));
}

QJsonValue RemoteWindow::order(std::string_view action, std::string_view text, std::string_view path, int number) const
{
    const QJsonObject wish{{u"do"_s, qt(action)},
                           {u"window"_s, qt(m_id)},
                           {u"text"_s, qt(text)},
                           {u"path"_s, qt(path)},
                           {u"number"_s, number}};
    QJsonObject reply = askProbe(m_socket, wish);
    for (const QDeadlineTimer end(patience); reply.contains("refused"_L1) && !end.hasExpired();) {
        QTest::qWait(20);
        reply = askProbe(m_socket, wish);
    }
    if (!reply.contains("result"_L1))
        throw std::runtime_error(kind + ", " + std::string(action) + " " + std::string(text) + " " + std::string(path) +
                                 ": " + utf8(reply["refused"_L1].toString(u"its program is gone"_s)));
    return reply["result"_L1];
}

std::vector<RemoteWindow::Row> RemoteWindow::rows(int list) const
{
    std::vector<Row> rows;
    for (const QJsonValue each : order("rows", {}, {}, list).toArray()) {
        Row& row = rows.emplace_back();
        const QJsonObject cells = each.toObject();
        for (auto cell = cells.begin(); cell != cells.end(); ++cell)
            row[utf8(cell.key())] = utf8(cell.value().toString());
    }
    return rows;
}

void RemoteWindow::choose(std::string_view path) const
{
    order("choose", {}, path);
}

void RemoteWindow::click(std::string_view button) const
{
    order("click", button);
}

void RemoteWindow::fill(int field, std::string_view text) const
{
    order("fill", text, {}, field);
}

void RemoteWindow::pick(std::string_view entry) const
{
    order("pick", entry);
}

void RemoteWindow::clickRow(std::string_view row, int list) const
{
    order("clickRow", row, {}, list);
}

void RemoteWindow::doubleClickRow(std::string_view row, int list) const
{
    order("doubleClickRow", row, {}, list);
}

void RemoteWindow::rightClickRow(std::string_view row, std::string_view path, int list) const
{
    order("rightClickRow", row, path, list);
}

void RemoteWindow::rightClick(std::string_view path) const
{
    order("rightClick", {}, path);
}

void RemoteWindow::close() const
{
    order("close", {});
}
