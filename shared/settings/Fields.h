#pragma once
// How values of the settings object travel as texts: from the server's start page and through the settings file.

#include <string>
#include <string_view>
#include <variant>

#include "shared/settings/Configuration.h"

namespace settings {

/// One public field, whatever its type.
using Field = std::variant<std::string ConfigurationFields::*, bool ConfigurationFields::*, int ConfigurationFields::*,
                           std::int64_t ConfigurationFields::*>;

enum class Form {
    text,
    scrambled,    // with the command key
    number,       // the whole text, or it is refused
    leading,      // the number that the text begins with, else 0
    version,      // the same, kept as text: "0012" is "12"
    trueFalse,    // "True", "False" or a number
    oneZero,      // "1" or anything else
    minusOneZero, // "-1" or anything else
};

/// False, leaving the field as it was, when the value doesn't have the form.
bool read(ConfigurationFields& fields, Field field, Form form, std::string_view value, std::string_view commandKey);

std::string write(const ConfigurationFields& fields, Field field, Form form, std::string_view commandKey);

}
