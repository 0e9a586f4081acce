#include "platform/expression/Expression.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <new>

#include "platform/text/Text.h"

namespace {

int allocations = 0;

}

void* operator new(std::size_t size)
{
    ++allocations;
    if (void* memory = std::malloc(size))
        return memory;
    throw std::bad_alloc();
}

void operator delete(void* memory) noexcept
{
    std::free(memory);
}

void operator delete(void* memory, std::size_t) noexcept
{
    std::free(memory);
}

namespace expression {
namespace {

struct Bar {
    double iclose;
    std::string icall;
};

struct Stock {
    std::string iName = "SBIN";
    double Price = 104;
    double dClose = 100;
    int Days = 3;
    bool inNifty = true;
    std::string Cdays = "12";
    std::string noCall;

    double DMA(int days, int from) const { return days * 10 + from; }
    double RSI(int changes, int day) const { return changes + day / 100.0; }
    double Largest(Arguments values) const
    {
        double largest = 0;
        for (const Value& value : values)
            largest = std::max(largest, value.toNumber());
        return largest;
    }
    std::int64_t Count(const Value& items) const { return static_cast<std::int64_t>(items.toArray().size()); }
    std::string Join(const std::string& left, const std::string& right) const { return left + "|" + right; }
    double Older() const { throw Error(errors::outOfRange, "There is no older day"); }
    Value Nothing() const { return Value::null(); }
    bool Holds(const std::string& formula) const;
};

constexpr Member stockMembers[] = {
    field<&Stock::iName>("iName"),        field<&Stock::Price>("Price"),        field<&Stock::dClose>("dClose"),
    field<&Stock::Days>("Days"),          field<&Stock::inNifty>("inNifty"),    field<&Stock::Cdays>("Cdays"),
    field<&Stock::noCall>("noCall"),      function<&Stock::DMA>("DMA", 1),      function<&Stock::RSI, 1>("RSI"),
    function<&Stock::Largest>("Largest"), function<&Stock::Count>("Count", 1),  function<&Stock::Join>("Join", 2),
    function<&Stock::Older>("Older"),     function<&Stock::Nothing>("Nothing"), function<&Stock::Holds>("Holds", 1),
};
constexpr Class stockClass = {"The stock", stockMembers};
constexpr Named stockScope[] = {{"S", &stockClass}};

bool Stock::Holds(const std::string& formula) const
{
    return Expression(formula, stockScope).holds(*this);
}

std::string eval(std::string_view formula)
{
    return Expression(formula, stockScope).value(Stock()).toText();
}

struct Case {
    const char* formula;
    const char* result;
};

void expectAll(std::span<const Case> cases)
{
    for (const auto& [formula, result] : cases) {
        try {
            EXPECT_EQ(eval(formula), result) << formula;
        } catch (const Error& error) {
            ADD_FAILURE() << formula << ": " << error.description();
        }
    }
}

TEST(Expression, bindsOperatorsFromStrongToWeak)
{
    constexpr Case cases[] = {
        {"-2 ^ 2", "-4"},
        {"2 ^ -1", "0.5"},
        {"2 ^ 3 ^ 2", "64"},
        {"2 * -3 + 10", "4"},
        {"8 \\ 3 * 2", "1"},     // 8 \ 6
        {"17 Mod 10 \\ 4", "1"}, // 17 Mod 2
        {"10 + 7 Mod 4", "13"},
        {"1 & 2 + 3", "15"},
        {"1 & 2 = 12", "True"},
        {"Not 1 = 2", "True"},
        {"False And False Or True", "True"},
        {"True Or True Xor True", "False"},
        {"Not False And False", "False"},
        {"True = Not 1 = 2", "True"},
        {"(1 + 2) * 3 - 4 / 2", "7"},
        {"10 - 4 - 3", "3"},
        {"1e3 + .5", "1000.5"},
        {"3 => 3 and 2 =< 3", "True"},
    };
    expectAll(cases);
}

TEST(Expression, comparesStoredNumbersInEveryOrder)
{
    const struct {
        std::string operation;
        bool below, same, above;
    } cases[] = {{"<", true, false, false}, {">", false, false, true}, {"=", false, true, false},
                 {"<=", true, true, false}, {">=", false, true, true}, {"<>", true, false, true}};
    for (const auto& row : cases) {
        for (const auto& [price, holds] : {std::pair(99, row.below), {100, row.same}, {101, row.above}}) {
            for (const char* other : {"dClose", "100"}) {
                const std::string condition = "Price " + row.operation + other;
                const Stock stock{.Price = double(price)};
                EXPECT_EQ(stock.Holds(condition), holds) << condition << price;
                EXPECT_EQ(stock.Holds(condition + " And dClose = 100"), holds) << condition << price;
            }
        }
    }
}

TEST(Expression, convertsValuesAsTheOperatorNeeds)
{
    constexpr Case cases[] = {
        {"\"12\" * 2 + \"1\"", "25"},
        {"\"12\" + \"1\"", "121"},
        {"\"a\" + Empty", "a"},
        {"True + 1", "0"},
        {"5 And 3", "1"},
        {"5 Or 2", "7"},
        {"Not 5", "-6"},
        {"2.5 And 7", "2"}, // halves to even
        {"inNifty And Days", "3"},
        {"\"true\" And True", "True"},
        {"7.5 \\ 2", "4"},
        {"6.5 \\ 2", "3"},
        {"-7 Mod 3", "-1"},
        {"\"Buy\" = \"BUY\"", "False"},
        {"\"Buy\" < \"Sell\"", "True"},
        {"Cdays = 12", "True"},
        {"Cdays > \"2\"", "False"}, // texts: "1" stands before "2"
        {"noCall = Empty And 0 = Empty", "True"},
        {"inNifty = 1 And inNifty = -1 And 0 <> inNifty", "True"}, // whether it is set
        {"(Price > 5) = 0", "False"},
        {"inNifty = 2 Or inNifty = 3 Or inNifty <> 1", "False"},
        {"inNifty < 0", "True"}, // True is -1
        {"Price > (Days = 3)", "True"},
        {"(100 < Price) < 200", "True"},
        {"(Price > dClose) = Days - 4", "True"},
        {"((Price > dClose) And 4) + ((Price > 200) And 2)", "4"},
        {"Price > dClose = True And Price > dClose = 1 And Price < dClose = 0", "True"},
        {"inNifty = \"True\"", "True"},
        {"\"say \"\"so\"\"\"", "say \"so\""},
        {"0.1 + 0.2 & \"\"", "0.3"},
        {"Empty & True", "True"},
        // A text without a number is neither equal to a number nor above or below it.
        {"noCall > 3 Or noCall < 3 Or noCall = 3", "False"},
        {"noCall <> 3", "True"},
        // Null is not known: it settles nothing unless the other side does.
        {"IsNull(Null = 1) And IsNull(Nothing + 1) And IsNull(Null And True) And IsNull(Not Null)", "True"},
        {"Null And False", "False"},
        {"Null Or True", "True"},
        {"Null & \"a\"", "a"},
        {"", ""},
    };
    expectAll(cases);
}

TEST(Expression, namesMembersWithAndWithoutTheirObject)
{
    constexpr Case cases[] = {
        {"price > S.DCLOSE", "True"},
        {"DMA(5)", "50"},
        {"s.DMA(5, 2)", "52"},
        {"DMA(\"5\", 1.5)", "52"},
        {"RSI", "1.01"}, // left-out arguments are 1 here
        {"RSI()", "1.01"},
        {"RSI(14)", "14.01"},
        {"Largest", "0"},
        {"Largest(1, Price, \"7\", Days)", "104"},
        {"Largest(1,2,3,4,5,6,7,8,9,10,11,12,13,14,15,16,17,18,19,20,21,22,23,24,25,26,27,28,29,30,31,32,Price)",
         "104"},
        {"Count(Array(1, \"a\", Price))", "3"},
        {"Join(iName, inNifty)", "SBIN|True"}, // the object's own members come first
        {"Holds(\"Holds(\"\"Price = 104\"\")\")", "True"},
    };
    expectAll(cases);
}

TEST(Expression, knowsTheFunctionsOfTheLanguage)
{
    constexpr Case cases[] = {
        {"Abs(-2) & Int(-1.5) & Fix(-1.5) & Sgn(-3) & Sqr(16)", "2-2-1-14"},
        {"Round(2.5) & Round(3.5) & Round(-0.4)", "240"},
        {"Round(2.675, 2)", "2.68"},
        {"Round(1.23456, 3)", "1.235"},
        {"Len(\"₹100\") & Left(\"₹100\", 2) & Right(\"₹100\", 9) & Mid(\"₹100\", 2, 2) & Mid(\"₹100\", 3)",
         "4₹1₹1001000"},
        {"Left(iName, 1) = \"S\"", "True"},
        {"UCase(\"aB\") & LCase(\"aB\") & Trim(\" a \") & LTrim(\" b \") & RTrim(\" c \")", "ABabab  c"},
        {"InStr(\"abcb\", \"b\") & InStr(3, \"abcb\", \"b\") & InStr(\"ab\", \"B\") & InStr(1, \"ab\", \"B\", 1)",
         "2402"},
        {"Asc(vbTab) & Chr(65) & Asc(\"abc\") & Chr(128) & Asc(\"€\") & Asc(\"₹\")", "9A97€12863"},
        {R"(Replace("aXaxa", "x", "--") & Replace("aXaxa", "x", "", 2, 1, 1) & Replace("a", "", "b"))", "aXa--aaxaa"},
        {"CDbl(\"1.50\") & CLng(2.5) & CStr(1.50) & CBool(2)", "1.521.5True"},
        {"IsNumeric(\"1.5\") And Not IsNumeric(\"x\") And IsEmpty(Empty)", "True"},
        {"Round(Exp(Log(5)) + Sin(0) + Cos(0) + Tan(0) + Atn(0), 9)", "6"},
    };
    expectAll(cases);
}

TEST(Expression, tellsWhatIsWrongAndWhere)
{
    struct {
        std::string formula;
        int number;
        std::size_t place;
        const char* word; // that the description names
    } const cases[] = {
        {"Price > Prise", errors::undefinedName, 8, "Prise"},
        {" 5dCall = 1", errors::undefinedName, 1, "5dCall"},
        {"DMA(6)3", errors::syntax, 6, "3"},
        {"(1 + 2", errors::syntax, 6, "end"},
        {"1 + ", errors::syntax, 4, "end"},
        {"And 1", errors::syntax, 0, "And"},
        {"1 ; 2", errors::syntax, 2, ";"},
        {"1 + ₹", errors::syntax, 4, "₹"},
        {"\"abc", errors::syntax, 0, "quote"},
        {"1, 2", errors::syntax, 1, ","},
        {"1e999", errors::overflow, 0, ""},
        {"S.Prise", 438, 2, "Prise"},
        {"S(1)", 438, 0, ""},
        {"Price(1)", 450, 0, "Price"},
        {"DMA()", 450, 0, "DMA"},
        {"DMA(1, 2, 3)", 450, 0, "DMA"},
        {"1 + Price / (Days - 3)", errors::divisionByZero, 10, ""},
        {"5 Mod 0.4", errors::divisionByZero, 2, ""},
        {"1e300 * 1e300", errors::overflow, 6, ""},
        {"Exp(1000)", errors::overflow, 0, ""},
        {"(-8) ^ 0.5", errors::invalidArgument, 5, ""},
        {"Chr(256)", errors::invalidArgument, 0, ""},
        {"Asc(noCall)", errors::invalidArgument, 0, ""},
        {"Replace(\"" + std::string(300, 'a') + "\", \"a\", \"" + std::string(300, 'a') + "\")",
         errors::invalidArgument, 0, "long"},
        {"Price + iName", errors::typeMismatch, 6, "SBIN"},
        {"iName And True", errors::typeMismatch, 6, "SBIN"},
        {"True Or Older > 1", errors::outOfRange, 8, "older day"}, // both sides are always evaluated
        {"False And Left(iName, -1) = 1", errors::invalidArgument, 10, ""},
        {"1 + Holds(\"Older = 1\")", errors::outOfRange, 4, "older day"},
        {"Array(1) = 1", errors::typeMismatch, 9, "array"},
        {"100 < Price < 200", errors::typeMismatch, 12, "condition"}, // would hold for every stock
        {"1 < 2 < 3", errors::typeMismatch, 6, "condition"},
        {"Price = dClose = Days", errors::typeMismatch, 15, "condition"},
        {"Price = 100 Or 200", errors::typeMismatch, 15, "condition"},
        {std::string(300, '(') + "1" + std::string(300, ')'), errors::syntax, 200, "nested"},
        {std::string(100'000, '-') + "1", errors::syntax, 200, "nested"},
    };
    for (const auto& [formula, number, place, word] : cases) {
        try {
            ADD_FAILURE() << formula.substr(0, 80) << " is " << eval(formula);
        } catch (const FormulaError& error) {
            EXPECT_EQ(error.number(), number) << formula.substr(0, 80) << ": " << error.description();
            EXPECT_EQ(error.place(), place) << formula.substr(0, 80);
            EXPECT_TRUE(text::contains(error.description(), word)) << error.description();
        }
    }
}

TEST(Expression, errorsShowTheFormulaAroundThem)
{
    constexpr Case cases[] = {
        {"  Price > DMA(6)3 ", "\"3\" can't stand here: Price > DMA(6)3"},
        {"1 / (Days - 3)", "Division by zero: 1 / (Days - 3)"},
        // No sign is cut in two.
        {"Len(\"₹₹₹₹₹₹₹₹₹₹₹₹\") + Prise + Len(\"₹₹₹₹₹₹₹₹₹₹₹₹₹₹₹₹₹₹\")",
         "Unknown word \"Prise\": …₹₹₹₹₹₹₹₹₹\") + Prise + Len(\"₹₹₹₹₹₹₹₹₹₹₹₹₹…"},
    };
    for (const auto& [formula, description] : cases) {
        try {
            ADD_FAILURE() << formula << " is " << eval(formula);
        } catch (const FormulaError& error) {
            EXPECT_EQ(error.description(), description);
        }
    }
}

TEST(Expression, aResultThatIsNoBooleanIsAnError)
{
    struct {
        const char* formula;
        int number; // 0 where it holds
    } const cases[] = {
        {"Price", 0},
        {"\"TRUE\"", 0},
        {"\"2\"", 0},
        {"Null", 94},
        {"iName", errors::typeMismatch},
        {"S", errors::typeMismatch},
    };
    for (const auto& [formula, number] : cases) {
        int raised = 0;
        try {
            EXPECT_TRUE(Expression(formula, stockScope).holds(Stock())) << formula;
        } catch (const Error& error) {
            raised = error.number();
        }
        EXPECT_EQ(raised, number) << formula;
    }
    EXPECT_FALSE(Expression(" ", stockScope).holds(Stock()));
}

TEST(Expression, longListsOfConditionsFitAndEndlessOnesAreAnError)
{
    std::string formula = "iName = \"A\"";
    for (int i = 0; i < 2000; ++i)
        formula += " Or iName = \"B\"";
    EXPECT_FALSE(Expression(formula, stockScope).holds(Stock()));
    EXPECT_TRUE(Expression(formula + " Or iName = \"SBIN\"", stockScope).holds(Stock()));
    EXPECT_THROW(Expression(formula + " Or " + formula, stockScope), FormulaError);
}

TEST(Expression, numbersAreComputedWithoutAllocating)
{
    const Expression formula("Price > DMA(5, 2) And Largest(Price, dClose, RSI(14)) * 1.01 > -Days And inNifty",
                             stockScope);
    const Stock stock;
    const int before = allocations;
    EXPECT_TRUE(formula.holds(stock));
    EXPECT_EQ(allocations, before);
}

// --- Two objects: a table, and its rows with a default item.

struct Rows {
    std::vector<Bar> bars = {{10, "Buy"}, {20, "Sell"}};
    ObjectRef Item(int row) const;
    int Count() const { return static_cast<int>(bars.size()); }
};

struct Table {
    double MaxClose = 20;
    Rows rows;
    ObjectRef allRows() const;
    ObjectRef os() const;
};

constexpr Member barMembers[] = {field<&Bar::iclose>("iclose"), field<&Bar::icall>("icall")};
constexpr Class barClass = {"The row", barMembers};
constexpr Member rowsMembers[] = {function<&Rows::Item>("Item", 1), function<&Rows::Count>("Count")};
constexpr Class rowsClass = {"The rows", rowsMembers, "Item", &barClass};
constexpr Class lateRowsClass = {"The rows", rowsMembers, "Item"};
constexpr Member tableMembers[] = {field<&Table::MaxClose>("MaxClose"), function<&Table::allRows>("AllRows"),
                                   function<&Table::os>("os"), function<&Table::os>("Count")};
constexpr Class tableClass = {"The table", tableMembers};

ObjectRef Rows::Item(int row) const
{
    if (row < 1 || row > Count())
        throw Error(errors::outOfRange, "There is no row " + std::to_string(row));
    return {&bars[static_cast<std::size_t>(row) - 1], &barClass};
}

ObjectRef Table::allRows() const
{
    return {&rows, &rowsClass};
}

ObjectRef Table::os() const
{
    static const Stock stock;
    return {&stock, &stockClass};
}

TEST(Expression, reachesTheItemsOfASecondObject)
{
    const Table table;
    // Whether the items' class is known when the formula is compiled makes no difference.
    for (const Class* type : {&rowsClass, &lateRowsClass}) {
        const Named scope[] = {{"S", &tableClass}, {"rows", type}};
        constexpr Case cases[] = {
            {"rows(2).IClose", "20"},           {"rows(1).iclose < rows(2).iclose And MaxClose = 20", "True"},
            {"rows.Item(1 + 1).icall", "Sell"}, {"Item(1).icall = \"Buy\"", "True"},
            {"S.AllRows(2).iclose", "20"},      {"AllRows.Item(2).iclose", "20"},
            {"os.DMA(5, rows.Count)", "52"},    {"Count.Price", "104"}, // the first object's member counts
        };
        for (const auto& [formula, result] : cases) {
            try {
                EXPECT_EQ(Expression(formula, scope).value(table, table.rows).toText(), result) << formula;
            } catch (const Error& error) {
                ADD_FAILURE() << formula << ": " << error.description();
            }
        }
        struct {
            const char* formula;
            int number;
        } const errors[] = {{"rows(3).iclose", errors::outOfRange},
                            {"rows(1).nothing", 438},
                            {"rows(1).iclose(1)", 450},
                            {"rows(1)(2)", 438},
                            {"rows", errors::typeMismatch},
                            {"AllRows(1, 2)", 450}};
        for (const auto& [formula, number] : errors) {
            try {
                ADD_FAILURE() << formula << " is " << Expression(formula, scope).value(table, table.rows).toText();
            } catch (const Error& error) {
                EXPECT_EQ(error.number(), number) << formula << ": " << error.description();
            }
        }
    }
}

}
}
