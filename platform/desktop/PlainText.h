#pragma once

#include <QObject>

namespace desktop {

/// An event filter for the application, with which labels, tool tips and message boxes show their texts as they are. Qt
/// would guess which ones are markup, and much of what is shown came from outside: its pictures could be any file of
/// this computer. A label whose caller builds markup, and escapes what it puts in, says so with `setTextFormat`.
class PlainText final : public QObject
{
public:
    using QObject::QObject;
    bool eventFilter(QObject* object, QEvent* event) override;
};

}
