#pragma once
// The records of the broker Dhan's trading interface. Their fields are spelt as there.

#include <string>

#include "portfolio/broker/ListOf.h"
#include "shared/settings/Defaults.h"

class Configuration;

namespace defaults {

/// The user's client number at the broker.
inline constexpr Setting BrokerClientId{"Keys", "BrokerClientId", "1000000000"};

}

namespace portfolio::broker {

struct Order {
    std::string dhanClientId, OrderID, exchangeOrderId, correlationId, orderStatus, transactionType, exchangeSegment,
        productType, orderType, validity, tradingSymbol, securityId;
    int quantity = 0, disclosedQuantity = 0;
    double price = 0, triggerPrice = 0;
    bool afterMarketOrder = false;
    double boProfitValue = 0, boStopLossValue = 0;
    std::string legName, createTime, updateTime, exchangeTime, drvExpiryDate, drvOptionType;
    double drvStrikePrice = 0;
    std::string omsErrorCode, omsErrorDescription;
    int filled_qty = 0;
    std::string algoId;

    // The JSON that places a delivery order at the NSE for the day, and that changes it. The client number comes from
    // the settings.
    std::string GetOrderRequest(const Configuration& config) const;
    std::string GetEditOrderRequest(const Configuration& config) const;
};

struct Holding {
    std::string exchange, tradingSymbol, securityId, isin;
    int totalQty = 0, dpQty = 0, t1Qty = 0, availableQty = 0, collateralQty = 0;
    double avgCostPrice = 0;
    double price = 0; // the market's

    double Investment() const { return totalQty * avgCostPrice; }
    double CurrentValue() const { return totalQty * price; }
    double Gain() const { return CurrentValue() - Investment(); }
    double GainPerc() const;
};

struct Position {
    std::string dhanClientId, tradingSymbol, securityId, positionType, exchangeSegment, productType;
    double buyAvg = 0, costPrice = 0, buyQty = 0, sellAvg = 0, sellQty = 0, netQty = 0;
    double realizedProfit = 0, unrealizedProfit = 0, rbiReferenceRate = 0, multiplier = 0;
    double carryForwardBuyQty = 0, carryForwardSellQty = 0, carryForwardBuyValue = 0, carryForwardSellValue = 0;
    double dayBuyQty = 0, daySellQty = 0, dayBuyValue = 0, daySellValue = 0;
    std::string drvExpiryDate, drvOptionType;
    double drvStrikePrice = 0;
    bool crossCurrency = false;
    double LTP = 0;

    double Gain() const { return LTP * buyQty - buyAvg * buyQty; }
    double GainPerc() const;
};

struct FundLimit {
    std::string dhanClientId;
    double availabelBalance = 0, sodLimit = 0, collateralAmount = 0, receiveableAmount = 0, utilizedAmount = 0,
           blockedPayoutAmount = 0, withdrawableBalance = 0;
};

using ListOfOrder = ListOf<Order>;
using ListOfHolding = ListOf<Holding>;
using ListOfPosition = ListOf<Position>;

}
