#include "platform/http/Address.h"

#include <cctype>
#include <cstring>

#include <QUrl>

namespace http {

namespace {

struct Server {
    explicit Server(const std::string& address)
    {
        QUrl url = QUrl::fromEncoded(QByteArray::fromStdString(encodeAddress(address)));
        encrypted = url.scheme() == QLatin1String("https");
        if (encrypted || url.scheme() == QLatin1String("http"))
            host = url.host();
        port = url.port(encrypted ? 443 : 80);
    }
    bool operator==(const Server&) const = default;

    bool encrypted;
    QString host; // empty: no web address
    int port;
};

}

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
    return !Server(address).host.isEmpty();
}

bool sameServer(const std::string& from, const std::string& to)
{
    const Server a(from), b(to);
    bool moved = a.host == b.host && !a.encrypted && a.port == 80 && b.encrypted && b.port == 443;
    return !a.host.isEmpty() && (a == b || moved);
}

bool stepsDown(const std::string& from, const std::string& to)
{
    return Server(from).encrypted && !Server(to).encrypted;
}

}
