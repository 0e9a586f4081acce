// The author's own copies of the last trading day's data files. Their lines end with CR alone.

#include "platform/text/Text.h"
#include "server/pages/ExchangePages.h"

namespace server {

Reply authorsDailyFile(const Call& call)
{
    if (!call.user.administrator)
        return forbidden();
    return {text::replace(call.site.archive->daily(call.site.lastDay(), Edition::evening), "\r\n", "\r")};
}

Reply authorsWeeklyFile(const Call& call)
{
    if (!call.user.administrator)
        return forbidden();
    return {text::replace(call.site.archive->weekly(call.site.lastDay(), Edition::evening), "\r\n", "\r")};
}

}
