#include "extension/common/Addresses.h"

#include "platform/http/Address.h"
#include "platform/text/Text.h"
#include "shared/settings/Suite.h"

namespace extension {

std::string webAddress(std::string_view written)
{
    std::string address(text::trim(written));
    if (text::lower(address).starts_with("www."))
        address.insert(0, "https://");
    while (text::contains(address, "&&"))
        address = text::replace(address, "&&", "&");
    if (address.ends_with('&'))
        address.pop_back();
    if (!http::isWebAddress(address))
        throw Error(errors::invalidArgument, "Not a web address: " + address);
    return address;
}

Task<void> openLink(Suite& suite, std::string written, Opens where)
{
    std::string address, failure;
    try {
        address = webAddress(written);
    } catch (const Error& error) {
        failure = error.description();
    }
    if (address.empty())
        co_return co_await suite.tell(failure);
    // The address is the caption too: an open window with the same one comes to the front instead of a new one.
    const std::string caption = address;
    if (where == Opens::outside)
        address += outsideBrowser;
    co_await suite.common.ShowWebPage(address, caption, 8000, 16000);
}

}
