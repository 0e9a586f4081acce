#pragma once
// The user's eyes and hands inside a program. They know Qt's widgets and nothing of the suite's classes but their
// names.

#include <QJsonArray>
#include <QJsonObject>

class QWidget;

namespace probe {

/// "frmGoogle", without its namespace.
QString kindOf(const QWidget& window);

/// What stands in a window's labels, fields, buttons and status bar.
QStringList textsOf(const QWidget& window);

/// The windows that show: id, kind, caption and texts.
QJsonArray shownWindows();

/// Does `order["do"]` to `order["window"]`; RemoteWindow.h says what there is. What a user couldn't do now is refused
/// with std::runtime_error.
QJsonValue carryOut(const QJsonObject& order);

}
