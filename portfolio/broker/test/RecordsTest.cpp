#include "portfolio/broker/Records.h"

#include <QJsonDocument>
#include <QJsonObject>
#include <gmock/gmock.h>

#include "testing/Installation.h"

namespace portfolio::broker {

TEST(Broker, NoValueChangesTheShapeOfARequest)
{
    Installation installation;
    Suite suite(installation.root(), installation.clock);
    suite.common.WriteIniValue("BrokerClientId", "1234567890", "Keys");
    const Order order{.dhanClientId = "9",
                      .OrderID = "77",
                      .orderType = "LIMIT",
                      .tradingSymbol = "O'X\", \"quantity\": 9\\\r\n",
                      .quantity = 5,
                      .price = 0.5};

    EXPECT_EQ(text::replace(order.GetEditOrderRequest(suite.config), "\r\n", "|"),
              R"({|"dhanClientId": "1234567890",|"orderId": "77",|"orderType": "LIMIT",|"legName": "NA",|)"
              R"("quantity": 5,|"price": 0.5,|"disclosedQuantity": 0,|"triggerPrice": 0,|"validity": "DAY"|})");

    const std::string request = order.GetOrderRequest(suite.config);
    EXPECT_EQ(text::split(request, "\r\n").size(), 22);
    const QJsonObject json = QJsonDocument::fromJson(QByteArray::fromStdString(request)).object();
    EXPECT_EQ(json[u"tradingSymbol"].toString().toStdString(), order.tradingSymbol);
    EXPECT_EQ(json[u"quantity"].toInt(), 5);
}

TEST(Broker, Gains)
{
    const Holding holding{.totalQty = 3, .avgCostPrice = 90, .price = 100};
    EXPECT_EQ(holding.Gain(), 30);
    EXPECT_EQ(holding.GainPerc(), 11.11);
    const Position position{.buyAvg = 100, .buyQty = 2, .LTP = 90};
    EXPECT_EQ(position.Gain(), -20);
    EXPECT_EQ(position.GainPerc(), -10);
    EXPECT_EQ(Holding{.price = 5}.GainPerc(), 0);
}

TEST(Broker, ListsGoByPositionOrKey)
{
    ListOfHolding list;
    list.Add({.totalQty = 1});
    list.Add({.totalQty = 2}, "ACC");
    list.Add({.totalQty = 3});
    EXPECT_THROW(list.Add({}, "acc"), Error);
    list.Remove(1);
    EXPECT_EQ(list.Item("acc").totalQty, 2);
    list.Remove("ACC");
    EXPECT_EQ(list.Item(1).totalQty, 3);
    EXPECT_THROW(list.Item(""), Error);
    EXPECT_THROW(list.Item(0), Error);
    EXPECT_THROW(list.Remove(2), Error);

    ListOfString texts;
    texts.Add("A", "7");
    texts.Add("B", "a fund");
    EXPECT_TRUE(texts.Exists("7"));
    EXPECT_FALSE(texts.Exists("a fund"));
    EXPECT_EQ(texts.Join(","), "A,B");
}

}
