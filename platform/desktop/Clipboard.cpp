#include "platform/desktop/Clipboard.h"

#include <QClipboard>
#include <QGuiApplication>

#include "platform/desktop/Strings.h"

namespace desktop {

void copyText(std::string_view text)
{
    QGuiApplication::clipboard()->setText(qt(text));
}

std::string copiedText()
{
    return utf8(QGuiApplication::clipboard()->text());
}

}
