#pragma once
// The local end-of-day database: EQ (a row for each stock or index and day), EQ3 (for each name and year), Q (the BSE's
// stocks) and FNO (the futures of one day). A missing or empty file gets its tables.

#include "platform/database/Database.h"

class Suite;

database::Connection openEndOfDay(const Suite& suite);

/// Where Q is kept: the same file, but "…bse.mdb" beside one that is named "…eq.mdb".
database::Connection openBseEndOfDay(const Suite& suite);
