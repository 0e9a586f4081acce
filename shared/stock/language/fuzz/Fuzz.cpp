// Formulas come from other people. Whatever stands in them may end in an `Error`, and in nothing else: no crash, no
// undefined behaviour, no text that grows without end. `fuzz/run` looks for one that does.

#include <cstdint>
#include <cstdlib>

#include "platform/expression/Expression.h"
#include "shared/stock/language/Rewriting.h"

namespace {

using namespace expression;

struct Record {
    double Price = 104.5;
    double dClose = 100;
    int d5DMADays = -3;
    bool inNifty = true;
    std::string iName = "M&M";
    std::string dCall = "Buy";

    double DMA(int days, int from) const { return days + from / 10.0; }
    double DayClose(int day) const
    {
        if (day < 0 || day > 250)
            throw Error(errors::outOfRange, "There is no such day");
        return day;
    }
    double Max(Arguments values) const { return values.empty() ? 0 : values.back().toNumber(); }
    std::string Join(const Value& items) const
    {
        std::string text;
        for (const Value& item : items.toArray())
            text += item.toText();
        return text;
    }
    ObjectRef Item(int row) const;
    Value Any(const Value& value) const { return value; }
};

constexpr Member members[] = {
    field<&Record::Price>("Price"),     field<&Record::dClose>("dClose"),   field<&Record::d5DMADays>("d5DMADays"),
    field<&Record::inNifty>("inNifty"), field<&Record::iName>("iName"),     field<&Record::dCall>("dCall"),
    function<&Record::DMA>("DMA", 1),   function<&Record::DMA, 1>("RSI"),   function<&Record::DayClose>("DayClose", 1),
    function<&Record::Max>("Max"),      function<&Record::Join>("Join", 1), function<&Record::Item>("Item", 1),
    function<&Record::Any>("Any"),
};
constexpr Class record = {"Record", members, "Item"};

ObjectRef Record::Item(int) const
{
    return {this, &record};
}

void evaluate(const std::string& formula)
{
    constexpr Named scope[] = {{"S", &record}};
    try {
        const Expression expression(formula, scope);
        const Record object;
        expression.holds(object);
        expression.value(object).toText();
    } catch (const Error&) {
    }
}

}

/// A text that begins with "=" goes to the evaluator as it is, which is quick; any other is rewritten first.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size)
{
    const std::string formula(reinterpret_cast<const char*>(data), size);
    if (formula.starts_with('=')) {
        evaluate(formula.substr(1));
        return 0;
    }
    for (const bool administrator : {false, true}) {
        const std::string rewritten = language::FormatScript(formula, administrator);
        if (rewritten.size() > 1000 * (size + 1))
            std::abort();
        evaluate(rewritten);
    }
    return 0;
}
