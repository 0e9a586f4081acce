#pragma once
// The functions that every formula knows. They are members like those of any object, found after all others, so that an
// object may have a `Join` or a `Round` of its own.

#include <cmath>

#include "platform/expression/Operations.h"
#include "platform/expression/member.h"
#include "platform/text/Text.h"

namespace expression {

struct Functions {
    static const Class& type();

    double Abs(double value) const { return std::abs(value); }
    double Atn(double value) const { return std::atan(value); }
    double Cos(double value) const { return std::cos(value); }
    double Exp(double value) const { return finite(std::exp(value)); }
    double Fix(double value) const { return std::trunc(value); } // towards 0
    double Int(double value) const { return std::floor(value); } // down
    double Log(double value) const;
    double Round(double value, int decimals) const; // halves to even
    double Sgn(double value) const { return (value > 0) - (value < 0); }
    double Sin(double value) const { return std::sin(value); }
    double Sqr(double value) const;
    double Tan(double value) const { return std::tan(value); }

    std::int64_t Len(const std::string& text) const;
    std::string Left(const std::string& text, int length) const;
    std::string Right(const std::string& text, int length) const;
    std::string Mid(const std::string& text, int start, int length) const;
    std::string UCase(const std::string& text) const { return text::upper(text); }
    std::string LCase(const std::string& text) const { return text::lower(text); }
    std::string Trim(const std::string& text) const { return std::string(text::trim(text)); }
    std::string LTrim(const std::string& text) const;
    std::string RTrim(const std::string& text) const;
    /// ([start,] text, part [, 1 to ignore case]): the position from 1, 0 when the part isn't there.
    std::int64_t InStr(Arguments arguments) const;
    /// (text, part, new part [, start [, how often, -1 for all [, 1 to ignore case]]]): the text from `start` on.
    std::string Replace(const std::string& text, const std::string& part, const std::string& with,
                        Arguments more) const;
    // Characters by their number in Windows-1252; one that it hasn't got counts as "?".
    std::string Chr(int code) const;
    int Asc(const std::string& text) const;

    Value Array(Arguments items) const;
    bool CBool(bool value) const { return value; }
    double CDbl(double value) const { return value; }
    std::int64_t CLng(double value) const { return text::whole(value); } // halves to even
    std::string CStr(const std::string& text) const { return text; }
    bool IsEmpty(const Value& value) const { return value.type() == Type::empty; }
    bool IsNull(const Value& value) const { return value.type() == Type::null; }
    bool IsNumeric(const Value& value) const;
};

}
