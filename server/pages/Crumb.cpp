// The quote service's handshake: one page sets cookies, the other gives a crumb to who sends them back.

#include "platform/text/Text.h"
#include "server/pages/Pages.h"

namespace server {

Reply cookiePage(const Call&)
{
    Reply reply = notFound(); // as the real one
    reply.cookies = {"A1=d=AQABBH&S=AQAA; Path=/; HttpOnly", "A3=d=AQABBJ&S=AQAB; Path=/; HttpOnly"};
    return reply;
}

Reply crumbPage(const Call& call)
{
    if (!text::contains(call.cookies, "A3=d=AQABBJ&S=AQAB"))
        return {R"({"finance":{"result":null,"error":{"code":"Unauthorized","description":"Invalid Cookie"}}})", 401};
    return {std::string(quoteCrumb)};
}

}
