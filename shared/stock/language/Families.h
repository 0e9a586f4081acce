#pragma once
// Words of a family and a period number: "DMA20" is the average of 20 days, "20DMA" the same one day earlier, "5DH+" a
// price that crosses the high of the five days before today.

#include "shared/stock/language/Draft.h"

namespace language {

/// Makes each of them a call of the record's function.
void expandFamilies(Draft& draft);

}
