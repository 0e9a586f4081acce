#pragma once
// What the files of ListView share.

#include <QAbstractTableModel>
#include <QPointer>
#include <QTimer>
#include <array>
#include <optional>
#include <unordered_map>

#include "platform/desktop/Glyphs.h"
#include "platform/desktop/ListHeader.h"
#include "platform/desktop/ListView.h"

namespace desktop {

/// The list as Qt sees it. Rows that change their order are told as a new layout, so that Qt keeps selection, current
/// row and scrolling; cells that change aren't told at all: the list paints them by itself.
class ListModel final : public QAbstractTableModel
{
public:
    explicit ListModel(ListView& list) : m_list(list) {}

    int rowCount(const QModelIndex& parent = {}) const override { return parent.isValid() ? 0 : m_list.count(); }
    int columnCount(const QModelIndex& parent = {}) const override
    {
        return parent.isValid() ? 0 : m_list.columnCount();
    }
    bool hasChildren(const QModelIndex& parent = {}) const override { return !parent.isValid(); }
    QVariant data(const QModelIndex& index, int role) const override;
    QVariant headerData(int column, Qt::Orientation orientation, int role) const override;

    using QAbstractTableModel::beginInsertColumns;
    using QAbstractTableModel::beginInsertRows;
    using QAbstractTableModel::beginRemoveRows;
    using QAbstractTableModel::beginResetModel;
    using QAbstractTableModel::changePersistentIndexList;
    using QAbstractTableModel::endInsertColumns;
    using QAbstractTableModel::endInsertRows;
    using QAbstractTableModel::endRemoveRows;
    using QAbstractTableModel::endResetModel;
    using QAbstractTableModel::persistentIndexList;

private:
    ListView& m_list;
};

struct ListView::Parts {
    explicit Parts(ListView& list) : model(list) {}

    ListModel model;
    ListHeader* header = nullptr;
    std::vector<ListColumn> columns;
    std::unordered_map<std::string, int, text::NoCaseHash, text::NoCaseEqual> columnsByKey;
    std::unordered_map<std::string, ListRow*, text::NoCaseHash, text::NoCaseEqual> rowsByKey;

    bool byProgram = false; // whatever changes now isn't the user's doing
    bool byKeys = false;    // the user walks through the rows
    bool settling = false;  // `settle` is on its way
    bool checkBoxes = false;
    bool grown = false; // by rows at the end that Qt hasn't laid out

    // While the list is filled: what the user had before, to be found again by key.
    int filling = 0;
    bool emptied = false;
    std::string currentKey;
    std::vector<std::string> selectedKeys;
    int scrolled = 0;

    int rowHeight = 17;
    int ascent = 0;
    std::array<std::optional<Glyphs>, 2> glyphs; // plain and bold; made when first painted

    bool rowDragging = false;
    QPoint pressedAt;
    bool doubleClicked = false; // and not yet released
    ListRow* dragged = nullptr;
    ListRow* dropTarget = nullptr;
    QTimer dragScrolling;
};

/// Marks what happens in its lifetime as the program's doing, which raises no events of the user.
struct ByProgram {
    bool& flag;
    bool before;
    explicit ByProgram(bool& set) : flag(set), before(std::exchange(set, true)) {}
    ~ByProgram() { flag = before; }
};

}
