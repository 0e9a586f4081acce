#pragma once

#include <QSslConfiguration>
#include <QSslKey>
#include <QSslServer>
#include <stdexcept>
#include <string>

/// A web server with a certificate that nobody vouches for. It needs the event loop.
class Impostor
{
public:
    Impostor()
    {
        QSslConfiguration encryption;
        encryption.setPrivateKey(QSslKey(key, QSsl::Ec));
        encryption.setLocalCertificate(QSslCertificate(certificate));
        m_server.setSslConfiguration(encryption);
        if (!m_server.listen(QHostAddress::LocalHost))
            throw std::runtime_error("no port for the impostor");
    }
    std::string url() const { return "https://127.0.0.1:" + std::to_string(m_server.serverPort()) + "/"; }

private:
    static constexpr char key[] = R"(-----BEGIN PRIVATE KEY-----
MIGHAgEAMBMGByqGSM49AgEGCCqGSM49AwEHBG0wawIBAQQglhBSmLT0I92KqLtP
flynxeXg48XU441D4XVRpuRNL8WhRANCAAQvky8mcYVXBoQwqFHnyP9E6ueLNm1S
zKjAWIUcHBcEEUWRRTfgoIKm+Un/MZxbE7MKfka0rnmDU2YTsy0/3Ygg
-----END PRIVATE KEY-----
)";
    static constexpr char certificate[] = R"(-----BEGIN CERTIFICATE-----
MIIBejCCAR+gAwIBAgIUGDdLJsfvB8aOK10kQY88O0VI6p4wCgYIKoZIzj0EAwIw
ETEPMA0GA1UEAwwGbWFya2V0MCAXDTI2MTIyNjIwMjU0MFoYDzIxMjYxMjAyMjAy
NTQwWjARMQ8wDQYDVQQDDAZtYXJrZXQwWTATBgcqhkjOPQIBBggqhkjOPQMBBwNC
AAQvky8mcYVXBoQwqFHnyP9E6ueLNm1SzKjAWIUcHBcEEUWRRTfgoIKm+Un/MZxb
E7MKfka0rnmDU2YTsy0/3Yggo1MwUTAdBgNVHQ4EFgQUieKyQLN6ouLeCBT9ymyL
YVMfoBswHwYDVR0jBBgwFoAUieKyQLN6ouLeCBT9ymyLYVMfoBswDwYDVR0TAQH/
BAUwAwEB/zAKBggqhkjOPQQDAgNJADBGAiEArju2OUOeYShQ4s/Wa8/r+WgMhFkc
LiGBIjy9dcinstoCIQDXmIRyY0YWp3X/l78jk0oPT7m85D6QPb0GuH7+7dY5Rg==
-----END CERTIFICATE-----
)";

    QSslServer m_server;
};
