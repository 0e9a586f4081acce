#include "server/pages/Signer.h"

#include <memory>

#include <openssl/evp.h>
#include <sys/random.h>

#include "platform/text/Error.h"

namespace server {

namespace {

void check(bool worked)
{
    if (!worked)
        throw Error(errors::server, "Can't sign");
}

std::unique_ptr<EVP_PKEY, void (*)(EVP_PKEY*)> keyOf(const unsigned char (&secret)[32])
{
    EVP_PKEY* key = EVP_PKEY_new_raw_private_key(EVP_PKEY_ED25519, nullptr, secret, sizeof secret);
    check(key);
    return {key, EVP_PKEY_free};
}

}

Signer::Signer()
{
    check(getentropy(m_secret, sizeof m_secret) == 0);
}

std::string Signer::publicKey() const
{
    unsigned char bytes[32];
    std::size_t size = sizeof bytes;
    check(EVP_PKEY_get_raw_public_key(keyOf(m_secret).get(), bytes, &size) == 1);
    constexpr std::string_view digits = "0123456789abcdef";
    std::string text;
    for (const unsigned char byte : bytes)
        text += {digits[byte / 16], digits[byte % 16]};
    return text;
}

std::string Signer::sign(std::string_view bytes) const
{
    const auto key = keyOf(m_secret);
    const std::unique_ptr<EVP_MD_CTX, void (*)(EVP_MD_CTX*)> signing(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    unsigned char signature[64];
    std::size_t size = sizeof signature;
    check(EVP_DigestSignInit(signing.get(), nullptr, nullptr, nullptr, key.get()) == 1 &&
          EVP_DigestSign(signing.get(), signature, &size, reinterpret_cast<const unsigned char*>(bytes.data()),
                         bytes.size()) == 1);
    return {signature, signature + size};
}

}
