#pragma once
// The column headers of a ListView.

#include <QHeaderView>
#include <functional>

namespace desktop {

class ListView;

class ListHeader : public QHeaderView
{
public:
    explicit ListHeader(ListView& list);

    std::function<void(int column)> onResized; // when the user lets go

    QSize sizeHint() const override;

protected:
    void paintSection(QPainter* painter, const QRect& rect, int column) const override;
    void paintEvent(QPaintEvent* event) override;
    bool viewportEvent(QEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;

private:
    ListView& m_list;
    int m_resized = -1;
};

}
