// What users keep on the server: their code filters, and the views that they share.

#include "platform/files/Files.h"
#include "server/pages/ColumnLibrary.h"
#include "server/pages/Pages.h"

namespace server {

namespace {

constexpr std::string_view libraryName = "000001.txt";

}

Reply dataPage(const Call& call)
{
    const std::string stored = call.site.stored(std::string(call.path));
    return {stored.empty() && call.name == libraryName ? columnLibrary() : stored};
}

Reply storeDataPage(const Call& call)
{
    const std::string name = call.value("id");
    if (!files::isSafeName(name))
        return {"Not a name\r\n", 400};
    if (!call.user.mayStore(name))
        return forbidden();
    call.site.store("data/" + name, decoded(call.data()));
    return {"OK"};
}

}
