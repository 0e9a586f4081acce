// What users keep on the server: their code filters, and the views that they share.

#include "platform/files/Files.h"
#include "server/pages/Pages.h"

namespace server {

Reply dataPage(const Call& call)
{
    return {call.site.stored(std::string(call.path))};
}

Reply storeDataPage(const Call& call)
{
    const std::string name = call.value("id");
    if (!files::isSafeName(name))
        return {"Not a name\r\n", 400};
    call.site.store("data/" + name, decoded(call.data()));
    return {"OK"};
}

}
