#pragma once
// The exchanges' pages, and the maker's copies of day files.

#include "server/pages/Page.h"

namespace server {

// ExchangeFiles.cpp
Reply cashFile(const Call&);
Reply deliveryFile(const Call&);
Reply indexFile(const Call&);
Reply fnoFile(const Call&);
Reply fnoMirror(const Call&);
Reply bseFile(const Call&);

// ExchangeLive.cpp
Reply exchangeHome(const Call&);
Reply preOpenTable(const Call&);
Reply preOpenIndex(const Call&);
Reply sensexPage(const Call&);

// AuthorsFiles.cpp
Reply authorsDailyFile(const Call&);
Reply authorsWeeklyFile(const Call&);

}
