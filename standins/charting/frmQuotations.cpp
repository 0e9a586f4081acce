#include "standins/charting/frmQuotations.h"

#include <QComboBox>
#include <QVBoxLayout>
#include <ranges>

#include "platform/desktop/ListView.h"
#include "platform/desktop/Strings.h"
#include "standins/charting/Quotations.h"

namespace charting {

namespace {

constexpr int shownBars = 100;

}

void frmQuotations::onLoad()
{
    Width(9600);
    Height(7200);
    cboTicker = new QComboBox;
    cboTicker->setMinimumContentsLength(24);
    cboTicker->setStyleSheet(QStringLiteral("combobox-popup: 0")); // a list that scrolls, not one as high as the screen
    desktop::on(cboTicker, &QComboBox::textActivated, [this](const QString& ticker) { open(desktop::utf8(ticker)); });

    lv = new desktop::ListView;
    lv->setLook({.fontSize = 10});
    lv->addColumn({.key = "Date", .width = 2100});
    for (const char* key : {"Open", "High", "Low", "Close", "Volume"})
        lv->addColumn({.key = key, .width = 1350, .align = desktop::Align::right});

    auto* layout = new QVBoxLayout(body());
    layout->addWidget(cboTicker, 0, Qt::AlignLeft);
    layout->addWidget(lv);
    refresh();
}

void frmQuotations::open(std::string ticker)
{
    m_ticker = std::move(ticker);
    refresh();
}

void frmQuotations::refresh()
{
    setCaption(m_ticker.empty() ? "Charting Program" : m_ticker + " - Charting Program");
    if (std::vector<std::string> tickers = m_quotations.tickers(); tickers != m_offered) {
        m_offered = std::move(tickers);
        QStringList items;
        for (const std::string& ticker : m_offered)
            items << desktop::qt(ticker);
        cboTicker->clear();
        cboTicker->addItems(items);
    }
    // Until one is opened, the first shows that bars arrive.
    const std::string& ticker = m_ticker.empty() && !m_offered.empty() ? m_offered.front() : m_ticker;
    // A choice that hasn't changed is left alone, since the user may be looking through the list.
    if (const QString shown = desktop::qt(ticker); cboTicker->currentText() != shown)
        cboTicker->setCurrentIndex(cboTicker->findText(shown));

    const std::vector<Quotation> bars = m_quotations.newest(ticker, shownBars);
    const desktop::ListView::Filling filling(*lv);
    lv->clear();
    for (const Quotation& bar : bars | std::views::reverse) {
        const std::string date =
            text::format(text::fromMinutes(bar.minute), bar.minute % 1440 == 0 ? "DD-MMM-YYYY" : "DD-MMM-YYYY HH:NN");
        desktop::ListRow& row = lv->add(std::to_string(lv->count()), date);
        int column = 0;
        for (const double price : {bar.open, bar.high, bar.low, bar.close})
            row.setText(++column, text::fixed(price, 2));
        row.setText(++column, text::fixed(bar.volume, 0));
    }
}

}
