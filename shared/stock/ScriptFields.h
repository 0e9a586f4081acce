#pragma once
// The stored fields of a stock record, from the one table that lists them.

#include <string>

struct ScriptFields {
#define FIELD(name, type, start) type name = start;
#include "shared/stock/fields.def"
#undef FIELD
};
