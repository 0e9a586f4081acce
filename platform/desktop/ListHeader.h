#pragma once
// The column headers of a ListView.

#include <QHeaderView>

namespace desktop {

class ListView;

class ListHeader : public QHeaderView
{
public:
    explicit ListHeader(ListView& list);

    QSize sizeHint() const override;

protected:
    void paintSection(QPainter* painter, const QRect& rect, int column) const override;
    void paintEvent(QPaintEvent* event) override;
    bool viewportEvent(QEvent* event) override;

private:
    ListView& m_list;
};

}
