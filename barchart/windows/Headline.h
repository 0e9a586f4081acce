#pragma once
// The two rows above a chart, on its ground: the stock with its price and changes, and its signals.

#include <QWidget>
#include <functional>
#include <vector>

#include "barchart/chart/Signals.h"

namespace barchart {

class Headline : public QWidget
{
public:
    Headline();

    struct Content {
        std::string price; // "ACC - 2230.50"
        std::vector<Note> changes;
        std::vector<Note> signals;
        bool inBan = false;
        bool operator==(const Content&) const = default;
    };
    const Content& content() const { return m_content; }
    void setContent(Content content);
    void SetBackColor(Color color);

    std::function<void()> onMenu;

protected:
    bool event(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override; // on the price: copies it with the day's change

private:
    struct Item {
        Note note;
        QFont font;
        QRect place;
    };
    std::vector<Item> items() const; // the price first
    QRect menuPlace() const;

    Content m_content;
    Color m_ground = colors::white;
};

}
