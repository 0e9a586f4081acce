// What users report and write to each other.

#include "platform/text/Numbers.h"
#include "server/pages/Pages.h"

namespace server {

Reply logPage(const Call& call)
{
    call.site.log(std::string(call.data()));
    return {"OK"};
}

Reply newMessagesPage(const Call& call)
{
    const std::string count = text::fromNumber(call.site.messages(call.number("uid")));
    return {count + "," + count};
}

Reply sendMessagePage(const Call& call)
{
    call.site.sendMessage(call.number("uid2"), decoded(call.data()));
    return {"OK"};
}

}
