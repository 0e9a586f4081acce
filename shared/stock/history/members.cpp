// The words, family by family. A word that formulas may write without its last arguments says how many it needs; what
// is left out counts as 0, or as 1 (the open period) where the row says so.

#include "shared/stock/history/members.h"

#include "shared/stock/history/ScriptHistory.h"

namespace {

using H = ScriptHistory;
using expression::field;
using expression::function;
using expression::Member;
using enum Series;

constexpr Member levels[] = {
    field<&H::dLDO>("LDO"),
    field<&H::dLDH>("LDH"),
    field<&H::dLDL>("LDL"),
    field<&H::dClose>("LDC"),
    field<&H::dOpen>("TDO"),
    field<&H::dHigh>("TDH"),
    field<&H::dLow>("TDL"),
    field<&H::dHigh>("High"),
    field<&H::dLow>("Low"),
    field<&H::wOpen>("TWO"),
    field<&H::wHigh>("TWH"),
    field<&H::wLow>("TWL"),
    field<&H::wLDO>("LWO"),
    field<&H::wLDH>("LWH"),
    field<&H::wLDL>("LWL"),
    field<&H::wClose>("LWC"),
    field<&H::dLDHPerc>("LDHPerc"),
    field<&H::dLDLPerc>("LDLPerc"),
    field<&H::wLDHPerc>("LWHPerc"),
    field<&H::wLDLPerc>("LWLPerc"),
    field<&H::dChange>("Change"),
    field<&H::dChangePerc>("ChangePerc"),
    field<&H::dxChangePerc>("xChangePerc"),
    field<&H::dVolume>("volume"),
    field<&H::Price>("P"),
    field<&H::xPrice>("xP"),
    field<&H::dPi>("Pi"),
    field<&H::dR1>("r1"),
    field<&H::dR2>("r2"),
    field<&H::dS1>("S1"),
    field<&H::dS2>("S2"),
    field<&H::dPiPerc>("PiPerc"),
    field<&H::dR1Perc>("R1Perc"),
    field<&H::dR2Perc>("R2Perc"),
    field<&H::dS1Perc>("S1Perc"),
    field<&H::dS2Perc>("S2Perc"),
    field<&H::dCP>("CP"),
    field<&H::dCPPerc>("CPPerc"),
    field<&H::dCCP>("CCP"),
    field<&H::dCCPPerc>("CCPPerc"),
    field<&H::dCdays>("Cdays"),
    field<&H::dLDV>("LDV"),
    field<&H::dLDVPerc>("LDVPerc"),
    field<&H::wLDV>("LWV"),
    field<&H::wLDVPerc>("LWVPerc"),
    field<&H::dHPPerc>("HPPerc"),
    field<&H::dLPPerc>("LPPerc"),
    field<&H::dOPPerc>("OPPerc"),
    field<&H::dOHPerc>("OHPerc"),
    field<&H::dOLPerc>("OLPerc"),
    field<&H::dOCPerc>("OCPerc"),
    field<&H::dHLPerc>("HLPerc"),
    field<&H::inFavorite>("inf"),
};

constexpr Member priceAgainstLevels[] = {
    function<&H::priceAgainst<&H::d4DMA>>("d4DMAPerc"),
    function<&H::priceAgainst<&H::w4DMA>>("w4DMAPerc"),
    function<&H::priceAgainst<&H::d100DMA>>("d100DMAPerc"),
    function<&H::priceAgainst<&H::d200DMA>>("d200DMAPerc"),
    function<&H::priceAgainst<&H::TMH>>("TMHPerc"),
    function<&H::priceAgainst<&H::TML>>("TMLPerc"),
    function<&H::priceAgainst<&H::TYH>>("TYHPerc"),
    function<&H::priceAgainst<&H::TYL>>("TYLPerc"),
    function<&H::priceAgainst<&H::LYH>>("LYHPerc"),
    function<&H::priceAgainst<&H::LYL>>("LYLPerc"),
    function<&H::Perc>("Perc", 2),
    function<&H::PricePerc>("PricePerc", 1),
    function<&H::PricePerc>("PPerc", 1),
    function<&H::DVPerc>("DVPerc", 1),
    function<&H::WVPerc>("WVPerc", 1),
    function<&H::wVolume>("wVolume"),
    function<&H::wVolume>("WeeklyVolume"),
};

constexpr Member calls[] = {
    function<&H::called<&H::dCall, &H::dYCinC, true>>("YinBuy"),
    function<&H::called<&H::dCall, &H::dYCinC, false>>("YinSell"),
    function<&H::called<&H::dCall, &H::dYCC, true>>("YBuyConf"),
    function<&H::called<&H::dCall, &H::dYCC, false>>("YSellConf"),
    function<&H::called<&H::wCall, &H::wYCinC, true>>("LWinBuy"),
    function<&H::called<&H::wCall, &H::wYCinC, false>>("LWinSell"),
    function<&H::called<&H::wCall, &H::wYCC, true>>("LWBuyConf"),
    function<&H::called<&H::wCall, &H::wYCC, false>>("LWSellConf"),
};

template <Series series>
constexpr Member strength(std::string_view name)
{
    return function<&H::overWindow<&H::ListRSI, series>>(name, 2);
}

constexpr Member strengths[] = {
    function<&H::overWindow<&H::RSI>, 1>("RSI", 1),
    function<&H::overWindow<&H::RSIW>, 1>("RSIW", 1),
    function<&H::overWindow<&H::ListBarRSI, Cycle::day>, 1>("DOPRSI", 1),
    function<&H::overWindow<&H::ListBarRSI, Cycle::week>, 1>("WOPRSI", 1),
    function<&H::overWindow<&H::RSIMA>>("RSIMA", 2),
    strength<DayHighs>("DHRSI"),
    strength<DayLows>("DLRSI"),
    strength<WeekHighs>("WHRSI"),
    strength<WeekLows>("WLRSI"),
    strength<DayVolumes>("DVRSI"),
    strength<WeekVolumes>("WVRSI"),
};

constexpr Member lists[] = {
    function<&H::inIndex>("inIndex"),  function<&H::Max>("Max", 1),         function<&H::Min>("Min", 1),
    function<&H::Avg>("Avg", 1),       function<&H::sum>("sum", 1),         function<&H::IIF2>("IIF2", 3),
    function<&H::IF2>("IF2", 4),       function<&H::Val2>("Val2", 1),       function<&H::inStr3>("inStr3", 2),
    function<&H::Join>("Join", 1),     function<&H::OHLP>("OHLP", 2),       function<&H::Higher>("Higher"),
    function<&H::Lower>("Lower"),      function<&H::iNameIn>("iNameIn", 1), function<&H::NumSum>("NumSum", 1),
    function<&H::SumDig>("SumDig", 1), function<&H::Prime>("Prime", 1),
};

template <Series series, Average kind>
constexpr Member average(std::string_view name)
{
    return function<&H::overWindow<&H::average, series, kind>>(name, 1);
}

template <Series series, Average kind>
constexpr Member volumePerc(std::string_view name)
{
    return function<&H::overWindow<&H::averageVolumePerc, series, kind>>(name, 1);
}

template <Series series, Average kind>
constexpr Member cross(std::string_view name)
{
    return function<&H::crossedIn<&H::AverageCross, series, kind>>(name, 2);
}

constexpr Member averages[] = {
    average<DayCloses, Average::exponential>("DEMA"),
    average<DayCloses, Average::exponential>("EMA"),
    average<DayHighs, Average::exponential>("DHEMA"),
    average<DayHighs, Average::exponential>("HEMA"),
    average<DayLows, Average::exponential>("DLEMA"),
    average<DayLows, Average::exponential>("LEMA"),
    average<WeekCloses, Average::exponential>("WEMA"),
    average<WeekHighs, Average::exponential>("WHEMA"),
    average<WeekLows, Average::exponential>("WLEMA"),
    average<DayCloses, Average::simple>("DMA"),
    average<DayHighs, Average::simple>("DHMA"),
    average<DayLows, Average::simple>("DLMA"),
    average<WeekCloses, Average::simple>("WMA"),
    average<WeekHighs, Average::simple>("WHMA"),
    average<WeekLows, Average::simple>("WLMA"),
    average<DayVolumes, Average::simple>("DVMA"),
    average<DayVolumes, Average::exponential>("DVEMA"),
    average<WeekVolumes, Average::simple>("WVMA"),
    average<WeekVolumes, Average::exponential>("WVEMA"),
    volumePerc<DayVolumes, Average::simple>("DVMAPerc"),
    volumePerc<DayVolumes, Average::exponential>("DVEMAPerc"),
    volumePerc<WeekVolumes, Average::simple>("WVMAPerc"),
    volumePerc<WeekVolumes, Average::exponential>("WVEMAPerc"),
};

constexpr Member crosses[] = {
    cross<DayCloses, Average::exponential>("EMACross"),   cross<DayHighs, Average::exponential>("DHEMACross"),
    cross<DayHighs, Average::exponential>("HEMACross"),   cross<DayLows, Average::exponential>("DLEMACross"),
    cross<DayLows, Average::exponential>("LEMACross"),    cross<WeekCloses, Average::exponential>("WEMACross"),
    cross<WeekHighs, Average::exponential>("WHEMACross"), cross<WeekLows, Average::exponential>("WLEMACross"),
    cross<DayCloses, Average::simple>("DMACross"),        cross<DayHighs, Average::simple>("DHMACross"),
    cross<DayLows, Average::simple>("DLMACross"),         cross<WeekCloses, Average::simple>("WMACross"),
    cross<WeekHighs, Average::simple>("WHMACross"),       cross<WeekLows, Average::simple>("WLMACross"),
    cross<DayVolumes, Average::simple>("DVMACross"),      cross<DayVolumes, Average::exponential>("DVEMACross"),
    cross<WeekVolumes, Average::simple>("WVMACross"),     cross<WeekVolumes, Average::exponential>("WVEMACross"),
};

constexpr Member bars[] = {
    function<&H::atPeriod<&H::value, DayOpens>>("DayOpen", 1),
    function<&H::atPeriod<&H::value, DayHighs>>("DayHigh", 1),
    function<&H::atPeriod<&H::value, DayLows>>("DayLow", 1),
    function<&H::atPeriod<&H::value, DayCloses>>("DayClose", 1),
    function<&H::atPeriod<&H::value, DayVolumes>>("DayVolume", 1),
    function<&H::atPeriod<&H::value, WeekOpens>>("WeekOpen", 1),
    function<&H::atPeriod<&H::value, WeekHighs>>("WeekHigh", 1),
    function<&H::atPeriod<&H::value, WeekLows>>("WeekLow", 1),
    function<&H::atPeriod<&H::value, WeekCloses>>("WeekClose", 1),
    function<&H::atPeriod<&H::value, WeekVolumes>>("WeekVolume", 1),
    function<&H::atPeriod<&H::valueOrNone, YearHighs>>("YearHigh", 1),
    function<&H::atPeriod<&H::valueOrNone, YearLows>>("YearLow", 1),
    function<&H::atPeriod<&H::valueOrNone, MonthHighs>>("MonthHigh", 1),
    function<&H::atPeriod<&H::valueOrNone, MonthLows>>("MonthLow", 1),
    function<&H::barsInside<Cycle::day>>("DayBarInside"),
    function<&H::barsInside<Cycle::week>>("WeekBarInside"),
    function<&H::overWindow<&H::weightedPrice, Cycle::day>, 1>("VWAP", 1),
    function<&H::overWindow<&H::weightedPrice, Cycle::day>, 1>("DVWAP", 1),
    function<&H::overWindow<&H::weightedPrice, Cycle::week>, 1>("WVWAP", 1),
};

template <Cycle cycle, Level level>
constexpr Member pivot(std::string_view name)
{
    return function<&H::atPeriod<&H::pivot, cycle, level>>(name, 1);
}

constexpr Member pivots[] = {
    pivot<Cycle::day, Level::Pi>("DayPi"),        pivot<Cycle::day, Level::R1>("DayR1"),
    pivot<Cycle::day, Level::R2>("DayR2"),        pivot<Cycle::day, Level::R3>("DayR3"),
    pivot<Cycle::day, Level::S1>("DayS1"),        pivot<Cycle::day, Level::S2>("DayS2"),
    pivot<Cycle::day, Level::S3>("DayS3"),        pivot<Cycle::week, Level::Pi>("WeekPi"),
    pivot<Cycle::week, Level::R1>("WeekR1"),      pivot<Cycle::week, Level::R2>("WeekR2"),
    pivot<Cycle::week, Level::R3>("WeekR3"),      pivot<Cycle::week, Level::S1>("WeekS1"),
    pivot<Cycle::week, Level::S2>("WeekS2"),      pivot<Cycle::week, Level::S3>("WeekS3"),
    function<&H::nextLevel<Level::R1>>("xR1", 3), function<&H::nextLevel<Level::R2>>("xR2", 3),
    function<&H::nextLevel<Level::R3>>("xR3", 3), function<&H::nextLevel<Level::S1>>("xS1", 3),
    function<&H::nextLevel<Level::S2>>("xS2", 3), function<&H::nextLevel<Level::S3>>("xS3", 3),
};

template <Series series, Extreme which>
constexpr Member extreme(std::string_view name)
{
    return function<&H::overWindow<&H::extreme, series, which>>(name, 1);
}

constexpr Member extremes[] = {
    extreme<DayCloses, Extreme::highest>("DayMaxClose"),
    extreme<DayCloses, Extreme::lowest>("DayMinClose"),
    extreme<DayHighs, Extreme::highest>("DayMaxHigh"),
    extreme<DayHighs, Extreme::lowest>("DayMinHigh"),
    extreme<DayLows, Extreme::highest>("DayMaxLow"),
    extreme<DayLows, Extreme::lowest>("DayMinLow"),
    extreme<DayVolumes, Extreme::highest>("DayMaxVol"),
    extreme<DayVolumes, Extreme::lowest>("DayMinVol"),
    extreme<WeekCloses, Extreme::highest>("WeekMaxClose"),
    extreme<WeekCloses, Extreme::lowest>("WeekMinClose"),
    extreme<WeekHighs, Extreme::highest>("WeekMaxHigh"),
    extreme<WeekHighs, Extreme::lowest>("WeekMinHigh"),
    extreme<WeekLows, Extreme::highest>("WeekMaxLow"),
    extreme<WeekLows, Extreme::lowest>("WeekMinLow"),
    extreme<WeekVolumes, Extreme::highest>("WeekMaxVol"),
    extreme<WeekVolumes, Extreme::lowest>("WeekMinVol"),
    extreme<YearHighs, Extreme::highest>("YearMaxHigh"),
    extreme<YearLows, Extreme::lowest>("YearMinLow"),
    extreme<MonthHighs, Extreme::highest>("MonthMaxHigh"),
    extreme<MonthLows, Extreme::lowest>("MonthMinLow"),
    function<&H::overWindow<&H::extremeChangePerc, DayCloses, Extreme::highest>>("DayMaxChangePerc", 1),
    function<&H::overWindow<&H::extremeChangePerc, DayCloses, Extreme::lowest>>("DayMinChangePerc", 1),
    function<&H::overWindow<&H::ListGainPerc, DayCloses>>("DayGainPerc", 1),
    function<&H::overWindow<&H::ListSum, DayVolumes>>("DayVolSum", 1),
    function<&H::atPeriod<&H::volumeGrowthPerc, DayVolumes>>("DayLDVPerc", 1),
    function<&H::overWindow<&H::extremeChangePerc, WeekCloses, Extreme::highest>>("WeekMaxChangePerc", 1),
    function<&H::overWindow<&H::extremeChangePerc, WeekCloses, Extreme::lowest>>("WeekMinChangePerc", 1),
    function<&H::overWindow<&H::ListGainPerc, WeekCloses>>("WeekGainPerc", 1),
    function<&H::overWindow<&H::ListSum, WeekVolumes>>("WeekVolSum", 1),
    function<&H::atPeriod<&H::volumeGrowthPerc, WeekVolumes>>("WeekLDVPerc", 1),
};

/// `back` is 1 where the level is that of the period before.
template <Series value, Series against, int back = 0>
constexpr Member barPerc(std::string_view name)
{
    return function<&H::atPeriod<&H::barPerc, value, against, back>>(name, 1);
}

template <Series value, Series against, Extreme which>
constexpr Member extremePerc(std::string_view name)
{
    return function<&H::overWindow<&H::extremeBarPerc, value, against, which>>(name, 1);
}

constexpr Member barPercentages[] = {
    barPerc<DayCloses, DayCloses, 1>("DayChangePerc"),
    barPerc<DayCloses, DayOpens>("DayOPPerc"),
    barPerc<DayLows, DayOpens>("DayOLPerc"),
    barPerc<DayHighs, DayOpens>("DayOHPerc"),
    barPerc<DayCloses, DayLows>("DayLPPerc"),
    barPerc<DayCloses, DayHighs>("DayHPPerc"),
    barPerc<DayHighs, DayLows>("DayHLPerc"),
    barPerc<DayCloses, DayLows, 1>("DayLDLPerc"),
    barPerc<DayCloses, DayHighs, 1>("DayLDHPerc"),
    barPerc<DayHighs, DayCloses, 1>("DayCHPerc"),
    barPerc<DayLows, DayCloses, 1>("DayCLPerc"),
    barPerc<WeekCloses, WeekCloses, 1>("WeekChangePerc"),
    barPerc<WeekCloses, WeekOpens>("WeekOPPerc"),
    barPerc<WeekLows, WeekOpens>("WeekOLPerc"),
    barPerc<WeekHighs, WeekOpens>("WeekOHPerc"),
    barPerc<WeekCloses, WeekLows>("WeekLPPerc"),
    barPerc<WeekCloses, WeekHighs>("WeekHPPerc"),
    barPerc<WeekHighs, WeekLows>("WeekHLPerc"),
    barPerc<WeekCloses, WeekLows, 1>("WeekLWLPerc"),
    barPerc<WeekCloses, WeekHighs, 1>("WeekLWHPerc"),
    barPerc<WeekHighs, WeekCloses, 1>("WeekCHPerc"),
    barPerc<WeekLows, WeekCloses, 1>("WeekCLPerc"),
    extremePerc<DayCloses, DayOpens, Extreme::highest>("DayMaxOPPerc"),
    extremePerc<DayCloses, DayOpens, Extreme::lowest>("DayMinOPPerc"),
    extremePerc<DayCloses, DayLows, Extreme::highest>("DayMaxLPPerc"),
    extremePerc<DayCloses, DayLows, Extreme::lowest>("DayMinLPPerc"),
    extremePerc<DayCloses, DayHighs, Extreme::highest>("DayMaxHPPerc"),
    extremePerc<DayCloses, DayHighs, Extreme::lowest>("DayMinHPPerc"),
    extremePerc<DayHighs, DayLows, Extreme::highest>("DayMaxHLPerc"),
    extremePerc<DayHighs, DayLows, Extreme::lowest>("DayMinHLPerc"),
    extremePerc<WeekCloses, WeekOpens, Extreme::highest>("WeekMaxOPPerc"),
    extremePerc<WeekCloses, WeekOpens, Extreme::lowest>("WeekMinOPPerc"),
    extremePerc<WeekCloses, WeekLows, Extreme::highest>("WeekMaxLPPerc"),
    extremePerc<WeekCloses, WeekLows, Extreme::lowest>("WeekMinLPPerc"),
    extremePerc<WeekCloses, WeekHighs, Extreme::highest>("WeekMaxHPPerc"),
    extremePerc<WeekCloses, WeekHighs, Extreme::lowest>("WeekMinHPPerc"),
    extremePerc<WeekHighs, WeekLows, Extreme::highest>("WeekMaxHLPerc"),
    extremePerc<WeekHighs, WeekLows, Extreme::lowest>("WeekMinHLPerc"),
};

template <Series series, Move move>
constexpr Member moves(std::string_view name)
{
    return function<&H::overWindow<&H::countMoves, series, move>>(name, 1);
}

constexpr Member moveCounts[] = {
    moves<DayCloses, Move::higher>("DayHigherClose"),   moves<DayCloses, Move::lower>("DayLowerClose"),
    moves<DayVolumes, Move::higher>("DayHigherVol"),    moves<DayVolumes, Move::lower>("DayLowerVol"),
    moves<DayHighs, Move::higher>("DayHigherHigh"),     moves<DayHighs, Move::lower>("DayLowerHigh"),
    moves<DayLows, Move::higher>("DayHigherLow"),       moves<DayLows, Move::lower>("DayLowerLow"),
    moves<WeekCloses, Move::higher>("WeekHigherClose"), moves<WeekCloses, Move::lower>("WeekLowerClose"),
    moves<WeekVolumes, Move::higher>("WeekHigherVol"),  moves<WeekVolumes, Move::lower>("WeekLowerVol"),
    moves<WeekHighs, Move::higher>("WeekHigherHigh"),   moves<WeekHighs, Move::lower>("WeekLowerHigh"),
    moves<WeekLows, Move::higher>("WeekHigherLow"),     moves<WeekLows, Move::lower>("WeekLowerLow"),
};

constexpr std::span<const Member> families[] = {levels, priceAgainstLevels, calls,          strengths,
                                                lists,  averages,           crosses,        bars,
                                                pivots, extremes,           barPercentages, moveCounts};

}

std::span<const std::span<const Member>> historyMembers()
{
    return families;
}
