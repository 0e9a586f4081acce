#include "scanner/trackers/Indicators.h"

#include "platform/text/Text.h"

namespace scanner {

namespace {

using R = CRow;
using S = ScriptFields;

// clang-format off
constexpr Indicator indicators[] = {
    {"LDC",       "LWC",   &R::iclose, true},
    {"4DMA",      "4WMA",  &R::i4DMA},
    {"5DLMA",     "5WLMA", &R::i5DLMA},
    {"5DMA",      "5WMA",  &R::i5DMA},
    {"5DHMA",     "5WHMA", &R::i5DHMA},
    {"OP",        "OP",    &R::iopen,   false, 0, &R::iclose, {&S::dOpen, &S::wOpen}},
    {"P",         "P",     &R::iPi},
    {"LDH",       "LWH",   &R::ihigh,   true},
    {"LDL",       "LWL",   &R::ilow,    true},
    {"HP",        "HP",    &R::ihigh,   false, 0, &R::iclose, {&S::dHigh, &S::wHigh}, "High"},
    {"LP",        "LP",    &R::ilow,    false, 0, &R::iclose, {&S::dLow, &S::wLow},   "Low"},
    {"-"},
    {"20DMA",     "20WMA", &R::i20DMA},
    {"30DMA",     "",      &R::i30DMA,  false, 30},
    {"50DMA",     "",      &R::i50DMA,  false, 50},
    {"100DMA",    "",      &R::i100DMA, false, 100},
    {"200DMA",    "",      &R::i200DMA, false, 200},
    {"-"},
    {"3x31DMA",   "",      &R::i31DMA,  false, 31,  &R::i3DMA},
    {"5x20DMA",   "",      &R::i20DMA,  false, 20,  &R::i5DMA},
    {"5x50DMA",   "",      &R::i50DMA,  false, 50,  &R::i5DMA},
    {"20x50DMA",  "",      &R::i50DMA,  false, 50,  &R::i20DMA},
    {"20x100DMA", "",      &R::i100DMA, false, 100, &R::i20DMA},
    {"20x200DMA", "",      &R::i200DMA, false, 200, &R::i20DMA},
    {"50x100DMA", "",      &R::i100DMA, false, 100, &R::i50DMA},
    {"50x200DMA", "",      &R::i200DMA, false, 200, &R::i50DMA},
};
// clang-format on

}

std::string Indicator::caption(Period period) const
{
    return level ? std::string(period == Period::weekly ? weeklyWord : word) + "%" : "-";
}

std::string Indicator::fastHeader() const
{
    return fast == &R::iclose ? "Price" : std::string(text::piece(word, 'x', 0)) + "DMA";
}

std::string Indicator::levelHeader(Period period) const
{
    if (fast != &R::iclose)
        return std::string(text::piece(word, 'x', 1));
    return std::string(!levelName.empty() ? levelName : period == Period::weekly ? weeklyWord : word);
}

std::span<const Indicator> trackerIndicators()
{
    return indicators;
}

}
