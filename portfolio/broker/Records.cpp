#include "portfolio/broker/Records.h"

#include <QJsonArray>
#include <QJsonDocument>

#include "platform/text/Numbers.h"
#include "portfolio/store/trade.h"
#include "shared/settings/Configuration.h"

namespace portfolio::broker {

namespace {

std::string jsonText(const std::string& text)
{
    const QJsonArray list{QString::fromStdString(text)};
    const QByteArray json = QJsonDocument(list).toJson(QJsonDocument::Compact);
    return json.sliced(1, json.size() - 2).toStdString(); // without the list's brackets
}

/// Puts each member on a line of its own. The values must be JSON already.
std::string jsonObject(std::initializer_list<std::pair<const char*, std::string>> members)
{
    std::vector<std::string> lines;
    for (const auto& [name, value] : members)
        lines.push_back(jsonText(name) + ": " + value);
    return "{\r\n" + text::join(lines, ",\r\n") + "\r\n}";
}

}

std::string Order::GetOrderRequest(const Configuration& config) const
{
    return jsonObject({
        {"dhanClientId", jsonText(config.setting(defaults::BrokerClientId))},
        {"correlationId", jsonText("api123")},
        {"transactionType", jsonText(transactionType)},
        {"exchangeSegment", jsonText("NSE_EQ")},
        {"productType", jsonText("CNC")},
        {"orderType", jsonText(orderType)},
        {"validity", jsonText("DAY")},
        {"tradingSymbol", jsonText(tradingSymbol)},
        {"securityId", jsonText(securityId)},
        {"quantity", text::fromNumber(quantity)},
        {"disclosedQuantity", "0"},
        {"price", text::fromNumber(price)},
        {"triggerPrice", "0"},
        {"afterMarketOrder", "false"},
        {"amoTime", jsonText("OPEN")},
        {"boProfitValue", "0"},
        {"boStopLossValue", "0"},
        {"drvExpiryDate", jsonText("0")},
        {"drvOptionType", jsonText("NA")},
        {"drvStrikePrice", "0"},
    });
}

std::string Order::GetEditOrderRequest(const Configuration& config) const
{
    return jsonObject({
        {"dhanClientId", jsonText(config.setting(defaults::BrokerClientId))},
        {"orderId", jsonText(OrderID)},
        {"orderType", jsonText(orderType)},
        {"legName", jsonText("NA")},
        {"quantity", text::fromNumber(quantity)},
        {"price", text::fromNumber(price)},
        {"disclosedQuantity", "0"},
        {"triggerPrice", "0"},
        {"validity", jsonText("DAY")},
    });
}

double Holding::GainPerc() const
{
    return Perc(CurrentValue(), Investment());
}

double Position::GainPerc() const
{
    return Perc(LTP * buyQty, buyAvg * buyQty);
}

}
