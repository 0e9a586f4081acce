#pragma once
// One series of a stock (its daily closes, its weekly volumes …) as every figure counts it: 1 is the open period with
// its live value, 2 the last completed one, 3 the one before it. 0 is a filler whose value is 0.

#include <cmath>

class PeriodList
{
public:
    /// `past` holds the completed periods, newest first; what is no number in the files is NaN there.
    PeriodList(double live, const double* past, int count) : m_past(past), m_live(live), m_last(count + 1) {}

    int last() const { return m_last; }

    /// Whether the period's value is a number.
    bool has(int index) const { return !std::isnan(at(index)); }

    /// The period's value; what is no number counts as 0.
    double number(int index) const
    {
        const double value = at(index);
        return std::isnan(value) ? 0 : value;
    }

    /// The period's value; what is no number is an error.
    double strict(int index) const
    {
        const double value = at(index);
        if (std::isnan(value))
            noValue(index);
        return value;
    }

private:
    double at(int index) const
    {
        if (index >= 2 && index <= m_last)
            return m_past[index - 2];
        if (index != 0 && index != 1)
            noPeriod(index);
        return index == 1 ? m_live : 0;
    }

    [[noreturn]] static void noValue(int index);
    [[noreturn]] static void noPeriod(int index);

    const double* m_past;
    double m_live;
    int m_last;
};
