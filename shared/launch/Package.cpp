#include "shared/launch/Package.h"

#include <QTemporaryDir>
#include <algorithm>
#include <filesystem>

#include <openssl/evp.h>

#include "platform/files/Files.h"
#include "platform/files/Zip.h"
#include "platform/programs/Programs.h"
#include "platform/text/Text.h"
#include "shared/launch/PackageKey.h"
#include "shared/settings/Suite.h"

namespace {

constexpr std::size_t keyBytes = 32;

Error refusal(const std::string& reason)
{
    return Error(errors::invalidArgument, reason);
}

const unsigned char* bytesOf(std::string_view text)
{
    return reinterpret_cast<const unsigned char*>(text.data());
}

bool isSigned(std::string_view archive, std::string_view signature, std::string_view publicKey)
{
    const std::unique_ptr<EVP_PKEY, void (*)(EVP_PKEY*)> key(
        EVP_PKEY_new_raw_public_key(EVP_PKEY_ED25519, nullptr, bytesOf(publicKey), publicKey.size()), EVP_PKEY_free);
    const std::unique_ptr<EVP_MD_CTX, void (*)(EVP_MD_CTX*)> check(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    return key && check && EVP_DigestVerifyInit(check.get(), nullptr, nullptr, nullptr, key.get()) == 1 &&
           EVP_DigestVerify(check.get(), bytesOf(signature), signature.size(), bytesOf(archive), archive.size()) == 1;
}

Task<std::string> download(Suite& suite, const Package::Source& source)
{
    return suite.request.GetFile(source.address, source.query, source.seconds, {}, source.useBackAddress);
}

}

Package::Package(Suite& suite) : m_suite(suite)
{
    files::makeFolder(suite.config.fireDir());
    m_folder = std::make_unique<QTemporaryDir>(QString::fromStdString(suite.config.fireDir() + "package-XXXXXX"));
    if (!m_folder->isValid())
        throw Error(errors::fileNotFound, "Can't write into " + suite.config.fireDir());
}

Package::Package(Package&&) noexcept = default;
Package::~Package() = default;

std::string Package::path(std::string_view name) const
{
    return m_folder->path().toStdString() + "/" + std::string(name);
}

Task<Package> Package::fetch(Suite& suite, Source source)
{
    const std::string key =
        QByteArray::fromHex(QByteArray::fromStdString(suite.config.setting(defaults::PackageKey))).toStdString();
    if (key.size() != keyBytes)
        throw refusal("This installation has no key to check the download with");

    // The signature's name is the archive's, whatever query the address brings along.
    if (const std::size_t question = source.address.find('?'); question != std::string::npos) {
        if (question + 1 < source.address.size())
            source.query = source.address.substr(question + 1) + "&" + source.query;
        source.address.erase(question);
    }
    Package package(suite);
    const std::string archive = co_await download(suite, source);
    source.address += ".sig";
    std::string signature;
    try {
        signature = co_await download(suite, source);
    } catch (const NoPage&) {
        throw refusal("The download's signature did not come");
    }
    if (!isSigned(archive, signature, key))
        throw refusal("The download is not signed by Brackmoor");

    const std::vector<files::ZipEntry> entries = files::readZip(archive);
    files::makeFolder(package.path("files"));
    files::unpack(entries, package.path("files"));
    for (const files::ZipEntry& entry : entries)
        if (const std::string name = std::filesystem::path(entry.name).lexically_normal(); !package.holds(name))
            package.m_names.push_back(name);
    co_return std::move(package);
}

bool Package::holds(std::string_view name) const
{
    return std::ranges::any_of(m_names, [name](const std::string& held) { return text::equalNoCase(held, name); });
}

Task<void> Package::install(Installing how)
{
    namespace fs = std::filesystem;
    if (!holds(how.program))
        throw Error(errors::fileNotFound, how.program + " not found");
    fs::permissions(files::find(path("files/" + how.program)), fs::perms::owner_exec, fs::perm_options::add);

    if (m_suite.siblings)
        co_await m_suite.siblings->end(how.ending);
    for (const std::string& file : how.deleting)
        Common::DeleteFile(file);
    for (const std::string& name : std::exchange(m_names, {})) {
        const std::string place = how.folder + (text::equalNoCase(name, how.program) ? how.program : name);
        files::makeFolder(fs::path(place).parent_path());
        files::move(path("files/" + name), place);
    }
}

std::string upgradeFailure(const Suite& suite, std::string_view setup)
{
    return "Upgrade is not successful. Please download the " + std::string(setup) + " from " + suite.config.WebUrl() +
           " and install manually.";
}
