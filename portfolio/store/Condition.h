#pragma once

#include <string>
#include <string_view>

#include "platform/database/Database.h"

namespace portfolio {

/// Which trades a list shows: a condition over `trades t`, `stocks s` and `cal c`, with a value for each "?".
struct Condition {
    std::string sql = "1 = 1";
    database::Values values;

    Condition& also(std::string_view clause, const database::Values& itsValues = {})
    {
        sql.append(" and (").append(clause).append(")");
        values.insert(values.end(), itsValues.begin(), itsValues.end());
        return *this;
    }
    Condition& also(const Condition& other) { return also(other.sql, other.values); }
};

}
