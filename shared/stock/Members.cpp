// Everything that a formula may name on a stock record: its stored fields, the words of this layer, and those over the
// history. Functions that change the record, ask a server or show something are left out, since formulas come from
// other people.

#include <vector>

#include "shared/stock/Script.h"
#include "shared/stock/history/members.h"

namespace {

using expression::field;
using expression::function;
using expression::Member;

constexpr Member fields[] = {
#define FIELD(name, type, start) field<&ScriptFields::name>(#name),
#include "shared/stock/fields.def"
#undef FIELD
};

constexpr Member words[] = {
    function<&Script::LastMin>("LastMin"),
    function<&Script::Prices>("Prices", 1),
    function<&Script::MaxPrices>("MaxPrices", 1),
    function<&Script::MinPrices>("MinPrices", 1),
    function<&Script::minuteMoves<&Minute::high, Move::higher>>("HigherHigh", 1),
    function<&Script::minuteMoves<&Minute::low, Move::higher>>("HigherLow", 1),
    function<&Script::minuteMoves<&Minute::close, Move::higher>>("HigherClose", 1),
    function<&Script::minuteMoves<&Minute::high, Move::lower>>("LowerHigh", 1),
    function<&Script::minuteMoves<&Minute::low, Move::lower>>("LowerLow", 1),
    function<&Script::minuteMoves<&Minute::close, Move::lower>>("LowerClose", 1),
    function<&Script::PriceGainPerc>("PriceGainPerc", 1),
    function<&Script::PriceAvg>("PriceAvg", 1),
    function<&Script::PriceAvg>("AvgPrice", 1),
    function<&Script::PriceAvg>("ATP", 1),
    function<&Script::Vol>("Vol", 1),
    function<&Script::VolSum>("VolSum", 1),
    function<&Script::VolSum>("SumVol", 1),
    function<&Script::MaxVol>("MaxVol", 1),
    function<&Script::VolAvg>("VolAvg", 1),
    function<&Script::VolAvg>("AvgVol", 1),
    function<&Script::VolGainPerc>("VolGainPerc", 1),
    function<&Script::xLTT>("xLTT"),
    function<&Script::LTT>("LTT"),

    function<&Script::GetNotifications>("GetNotifications"),
    function<&Script::GetNotifications2>("GetNotifications2"),
    function<&Script::dCallText>("dCallText"),
    function<&Script::wCallText>("wCallText"),
    function<&Script::dCallForeColor>("dCallForeColor", 2),
    function<&Script::wCallForeColor>("wCallForeColor", 2),
    function<&Script::LTP>("LTP"),
    function<&Script::Diff>("Diff", 2),
    function<&Script::PriceNear>("PriceNear", 2),
    function<&Script::HighTime>("HighTime"),
    function<&Script::LowTime>("LowTime"),
    function<&Script::OpenCrossTime>("OpenCrossTime"),
    function<&Script::BPCrossTime>("BPCrossTime"),
    function<&Script::SPCrossTime>("SPCrossTime"),
    function<&Script::DiffHighLowTime>("DiffHighLowTime"),
    function<&Script::TimeNow>("TimeNow"),
    function<&Script::HighMadeInLast>("HighMadeInLast", 1),
    function<&Script::LowMadeInLast>("LowMadeInLast", 1),
    function<&Script::DVC>("DVC", 1),
    function<&Script::WVC>("WVC", 1),
    function<&Script::JCN>("JCN", 1),
    function<&Script::JCS>("JCS", 1),
    function<&Script::CROSS>("CROSS", 1),
    function<&Script::dInBuy>("dInBuy"),
    function<&Script::dInSell>("dInSell"),
    function<&Script::InBuy>("InBuy"),
    function<&Script::InSell>("InSell"),
    function<&Script::wInBuy>("wInBuy"),
    function<&Script::wInSell>("wInSell"),
    function<&Script::BuyConf>("BuyConf"),
    function<&Script::BuyConf>("dBuyConf"),
    function<&Script::SellConf>("SellConf"),
    function<&Script::SellConf>("dSellConf"),
    function<&Script::wBuyConf>("wBuyConf"),
    function<&Script::wSellConf>("wSellConf"),

    function<&Script::dailyFilesRow>("dailyFilesRow"),
    function<&Script::weeklyFilesRow>("weeklyFilesRow"),
    function<&Script::dRow>("dRow"),
    function<&Script::wRow>("wRow"),
    function<&Script::ScriptExists>("ScriptExists", 2),
};

std::vector<Member> allMembers()
{
    std::vector<Member> all(std::begin(fields), std::end(fields));
    all.insert(all.end(), std::begin(words), std::end(words));
    for (std::span<const Member> family : historyMembers())
        all.insert(all.end(), family.begin(), family.end());
    return all;
}

}

const expression::Class& Script::formulaClass()
{
    static const std::vector<Member> members = allMembers();
    static const expression::Class record = {"Script", members};
    return record;
}
