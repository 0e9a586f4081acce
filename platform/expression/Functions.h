#pragma once
// The functions that every formula knows. They are members like those of any object, found after all others, so that an
// object may have a `Join` or a `Round` of its own.

#include "platform/expression/member.h"

namespace expression {

struct Functions {
    static const Class& type();

    double Abs(double value) const;
    double Atn(double value) const;
    double Cos(double value) const;
    double Exp(double value) const;
    double Fix(double value) const; // towards 0
    double Int(double value) const; // down
    double Log(double value) const;
    double Round(double value, int decimals) const; // halves to even
    double Sgn(double value) const;
    double Sin(double value) const;
    double Sqr(double value) const;
    double Tan(double value) const;

    std::int64_t Len(const std::string& text) const;
    std::string Left(const std::string& text, int length) const;
    std::string Right(const std::string& text, int length) const;
    std::string Mid(const std::string& text, int start, int length) const;
    std::string UCase(const std::string& text) const;
    std::string LCase(const std::string& text) const;
    std::string Trim(const std::string& text) const;
    std::string LTrim(const std::string& text) const;
    std::string RTrim(const std::string& text) const;
    /// ([start,] text, part [, 1 to ignore case]): the position from 1, 0 when the part isn't there.
    std::int64_t InStr(Arguments arguments) const;

    Value Array(Arguments items) const;
    bool CBool(bool value) const;
    double CDbl(double value) const;
    std::int64_t CLng(double value) const; // halves to even
    std::string CStr(const std::string& text) const;
    bool IsEmpty(const Value& value) const;
    bool IsNull(const Value& value) const;
    bool IsNumeric(const Value& value) const;
};

}
