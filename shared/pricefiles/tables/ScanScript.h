#pragma once
// Questions that users ask of chart tables, a condition a line: "1.Close > 1.20DMA", "RSI+(50, 5)", "{inNifty}".
//
//     const ScanScript script(CRows::FormatScript(text));
//     for (const CRows& table : tables)
//         if (table.ExecuteScanScript(script)) …

#include <string_view>

#include "platform/expression/Expression.h"

class CRows;

/// A question as CRows::FormatScript has rewritten it, compiled once for all tables.
class ScanScript
{
public:
    /// A mistake or an unknown name is an error here.
    explicit ScanScript(std::string_view rewritten);

    bool holds(const CRows& table) const;

private:
    expression::Expression m_expression;
    bool m_namesLongAverage;
};
