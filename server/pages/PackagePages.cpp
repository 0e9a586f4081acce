// Signed packages in the place of the maker's programs. Each holds a script that only notes how it was started, an
// argument a line, in a file beside itself: "Lorrik.exe.started".

#include "platform/files/Zip.h"
#include "server/pages/Pages.h"

namespace server {

namespace {

constexpr std::pair<std::string_view, const char*> packages[] = {
    {"downloads/Lorrik.zip", "Lorrik.exe"},
    {"downloads/Sabrel.zip", "Sabrel.exe"},
    {"in99/harnock.zip", "harnock"},
    {"in99/vantry.zip", "vantry"},
};

constexpr const char* script =
    "#!/bin/sh\nprintf '%s\\n' \"$@\" > \"$0.starting\" && mv \"$0.starting\" \"$0.started\"\n";

}

Reply packagePage(const Call& call)
{
    for (const auto& [path, program] : packages) {
        const bool signature = call.path == std::string(path) + ".sig";
        if (call.path != path && !signature)
            continue;
        const std::string archive = files::zip({{program, script, true}});
        return {signature ? call.site.signer.sign(archive) : archive, 200, "application/octet-stream"};
    }
    return notFound();
}

}
