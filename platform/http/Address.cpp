#include "platform/http/Address.h"

#include <cctype>
#include <cstring>

#include <QUrl>

namespace http {

std::string encodeAddress(std::string_view address)
{
    // Qt's own way encodes every "%" again as soon as one of them stands alone.
    auto isHex = [&](std::size_t i) { return std::isxdigit(static_cast<unsigned char>(address[i])) != 0; };
    std::string result;
    for (std::size_t i = 0; i < address.size(); ++i) {
        char c = address[i];
        bool escape = c == '%' && i + 2 < address.size() && isHex(i + 1) && isHex(i + 2);
        bool plain = c > ' ' && c < 127 && !std::strchr("%\"<>\\^`{|}", c);
        if (escape || plain)
            result += c;
        else
            result += '%' + QByteArray(1, c).toHex().toUpper().toStdString();
    }
    return result;
}

bool isWebAddress(const std::string& address)
{
    QUrl url = QUrl::fromEncoded(QByteArray::fromStdString(encodeAddress(address)));
    bool web = url.scheme() == QLatin1String("http") || url.scheme() == QLatin1String("https");
    return web && !url.host().isEmpty();
}

}
