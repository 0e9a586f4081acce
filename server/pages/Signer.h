#pragma once

#include <string>
#include <string_view>

namespace server {

/// An Ed25519 key for the packages. Each is new and is stored nowhere, so an installation that was given its public
/// half takes programs from this run of the server alone.
class Signer
{
public:
    Signer();

    std::string publicKey() const; // in hexadecimal digits, as the settings hold it
    std::string sign(std::string_view bytes) const;

private:
    unsigned char m_secret[32];
};

}
