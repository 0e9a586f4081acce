#include "shared/settings/Fields.h"

#include <algorithm>

#include "platform/text/Error.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "shared/settings/Common.h"

namespace settings {

namespace {

struct Assignment {
    ConfigurationFields& fields;
    std::string_view text;
    double number;

    void operator()(std::string ConfigurationFields::*field) const { fields.*field = text; }
    void operator()(bool ConfigurationFields::*field) const { fields.*field = number != 0; }
    void operator()(int ConfigurationFields::*field) const
    {
        constexpr int most = 1'000'000; // Minutes, seconds and counts, whose sums and products must fit too.
        fields.*field = std::clamp(text::wholeInt(number), -most, most);
    }
    void operator()(std::int64_t ConfigurationFields::*field) const { fields.*field = text::wholeInt(number); }
};

double trueFalse(std::string_view value)
{
    if (text::equalNoCase(value, "True"))
        return 1;
    if (text::equalNoCase(value, "False"))
        return 0;
    return text::strictNumber(value);
}

void assign(ConfigurationFields& fields, Field field, Form form, std::string_view value, std::string_view commandKey)
{
    auto toText = [&](std::string_view text) { std::visit(Assignment{fields, text, 0}, field); };
    auto toNumber = [&](double number) { std::visit(Assignment{fields, {}, number}, field); };
    switch (form) {
    case Form::text:
        return toText(value);
    case Form::scrambled:
        return toText(Common::UnscrambleText(value, commandKey));
    case Form::version:
        return toText(text::fromNumber(text::leadingNumber(value)));
    case Form::number:
        return toNumber(text::strictNumber(value));
    case Form::leading:
        return toNumber(text::leadingNumber(value));
    case Form::trueFalse:
        return toNumber(trueFalse(value));
    case Form::oneZero:
        return toNumber(text::leadingNumber(value) == 1);
    case Form::minusOneZero:
        return toNumber(value == "-1");
    }
}

struct AsText {
    const ConfigurationFields& fields;
    Form form;

    std::string operator()(std::string ConfigurationFields::*field) const { return fields.*field; }
    std::string operator()(int ConfigurationFields::*field) const { return text::fromNumber(fields.*field); }
    std::string operator()(std::int64_t ConfigurationFields::*field) const { return text::fromNumber(fields.*field); }
    std::string operator()(bool ConfigurationFields::*field) const
    {
        bool on = fields.*field;
        if (form == Form::trueFalse)
            return on ? "True" : "False";
        if (form == Form::minusOneZero)
            return on ? "-1" : "0";
        return on ? "1" : "0";
    }
};

}

bool read(ConfigurationFields& fields, Field field, Form form, std::string_view value, std::string_view commandKey)
{
    try {
        assign(fields, field, form, value, commandKey);
        return true;
    } catch (const Error&) {
        return false;
    }
}

std::string write(const ConfigurationFields& fields, Field field, Form form, std::string_view commandKey)
{
    std::string text = std::visit(AsText{fields, form}, field);
    return form == Form::scrambled ? Common::ScrambleText(text, commandKey) : text;
}

}
