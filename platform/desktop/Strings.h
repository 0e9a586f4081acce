#pragma once
// The edge between the suite's texts and Qt's.

#include <QString>
#include <string>
#include <string_view>

namespace desktop {

inline QString qt(std::string_view text)
{
    return QString::fromUtf8(text.data(), qsizetype(text.size()));
}

inline std::string utf8(const QString& text)
{
    return text.toStdString();
}

}
