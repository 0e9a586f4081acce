#include "shared/stock/history/PeriodList.h"

#include <string>

#include "platform/text/Error.h"

void PeriodList::noValue(int index)
{
    throw Error(errors::typeMismatch, "The value of period " + std::to_string(index) + " is no number");
}

void PeriodList::noPeriod(int index)
{
    throw Error(errors::outOfRange, "The history has no period " + std::to_string(index));
}
