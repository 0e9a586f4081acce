#include "shared/stock/Market.h"

#include "shared/stock/Script.h"
#include "shared/stock/language/Formulas.h"

Market::Market(Suite& suite) : suite(suite), formulas(std::make_unique<language::Formulas>(Script::formulaClass())) {}

Market::~Market() = default;
