#include "shared/stock/MinuteSeries.h"

#include "platform/text/Error.h"

namespace {

void check(int minute)
{
    if (minute < 0 || minute > MinuteSeries::lastMinute)
        throw Error(errors::outOfRange, "There is no such minute in the trading day");
}

}

const Minute& MinuteSeries::operator[](int minute) const
{
    static const Minute untraded;
    check(minute);
    return m_minutes ? (*m_minutes)[minute] : untraded;
}

Minute& MinuteSeries::at(int minute)
{
    check(minute);
    if (!m_minutes)
        m_minutes = std::make_unique<Day>();
    return (*m_minutes)[minute];
}
