#pragma once
// The one list of the suite: rows of cells under column headers, from three rows in a dialog to a market watch of 2,000
// stocks by 66 columns whose prices change all day.
//
//     auto* lv = new ListView;
//     lv->addColumn({.key = "Name", .width = 1100});
//     lv->addColumn({.key = "Price", .width = 900, .align = Align::right});
//     ListRow& row = lv->add("ACC", "ACC");   // key and text
//     row.setText(1, "2230.50");
//
// A live list holds no texts: its cells are computed from the row's record whenever they are painted, sorted or copied.
//
//     lv->computeCells<Script>([this](const Script& script, int column, Cell& cell) {
//         if (column == 1)
//             cell.set(script.Price, text::Pattern::decimals2);
//     });
//     lv->add(script.iName, script.iName, &script);
//     ...
//     lv->refresh();                          // after the records changed: paints the cells that look different
//     for (ListRow& row : lv->rows())
//         total += row.record<Script>().dVolume;
//
// Columns are numbered from 0, the row's own text, whatever position they stand at. Rows are numbered from 0 in the
// order shown; a ListRow& stays valid until the row is removed. One row is current from the first row on.

#include <QTreeView>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <typeinfo>
#include <utility>
#include <vector>

#include "platform/desktop/Colors.h"
#include "platform/desktop/Keys.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"

namespace desktop {

class GlyphBatch;
class ListView;

enum class Align : std::uint8_t { left = 0, right = 1, center = 2 };

/// Writes one line in the painter's font and pen. Where it is too long it ends in "…".
void paintText(QPainter& painter, const QRect& inside, std::string_view text, Align align);

struct ListColumn {
    std::string key;     // never changes; unique in its list, letters' case aside
    std::string caption; // empty: the key
    double width = 1440; // twips; 0 hides the column
    Align align = Align::left;
};

/// What a computed cell shows.
class Cell
{
public:
    Color color = noColor;
    bool bold = false;

    void set(std::string_view text);
    void set(double value, text::Pattern pattern)
    {
        m_length = text::format(value, pattern, m_text);
        m_isSet = true;
    }
    void append(std::string_view text);
    std::string_view text() const { return m_isSet ? std::string_view(m_text, m_length) : m_stored; }

private:
    friend class ListView;
    static constexpr std::size_t size = 512; // a longer computed text is cut
    char m_text[size];
    std::size_t m_length = 0;
    bool m_isSet = false;      // else the row's stored text shows
    std::string_view m_stored; // in its row
};

/// What a row stands for. It stays with the caller and outlives the row.
struct RowRecord {
    RowRecord() = default;
    template <class Record>
    RowRecord(const Record* record) : address(record), type(&typeid(Record))
    {
    }
    const void* address = nullptr;
    const std::type_info* type = nullptr;
};

/// The number in a cell's text: 12.5 for "12.50", -0.67 for "-0.67%". Nothing for any other text.
std::optional<double> figureIn(std::string_view text);

class ListRow
{
public:
    const std::string& key() const { return m_key; }
    int index() const { return m_index; }

    /// What the cell shows now, stored or computed.
    std::string text(int column = 0) const;
    void setText(int column, std::string_view text);
    Color color(int column) const;
    void setColor(int column, Color color);
    void setBold(int column, bool bold);
    /// For the cells without a colour of their own.
    void setRowColor(Color color);
    void setRowBold(bool bold);

    bool checked() const { return m_checked; }
    void setChecked(bool checked);
    bool selected() const;
    void setSelected(bool selected); // in a list with multi-select

    /// Shown when the mouse rests on the row, or on one cell of it.
    void setToolTip(std::string_view text) { m_toolTip = text; }
    const std::string& toolTip() const { return m_toolTip; }
    void setToolTip(int column, std::string_view text);

    std::string tag;

    /// An error when the row was added without a record of exactly this type.
    template <class Record>
    const Record& record() const
    {
        return *static_cast<const Record*>(recordOf(typeid(Record)));
    }
    bool hasRecord() const { return m_record.address != nullptr; }

    ListRow(const ListRow&) = delete;
    ListRow& operator=(const ListRow&) = delete;

private:
    friend class ListView;
    struct StoredCell {
        std::string text;
        Color color = noColor;
        bool bold = false;
    };
    struct SortValue {
        std::optional<double> number;
        std::string text; // of what is no number, in small letters
    };
    ListRow(ListView& list, std::string_view key, RowRecord record) : m_list(list), m_key(key), m_record(record) {}
    const void* recordOf(const std::type_info& type) const;
    StoredCell& cell(int column);
    const StoredCell* findCell(int column) const;

    ListView& m_list;
    std::string m_key;
    RowRecord m_record;
    int m_index = 0;
    std::vector<StoredCell> m_cells;
    std::string m_toolTip;
    std::vector<std::pair<int, std::string>> m_cellToolTips;
    Color m_color = noColor;
    bool m_bold = false;
    bool m_checked = false;

    // What the row was sorted by, when it was sorted. Rows without it are yet to be put into their place.
    bool m_placed = false;
    SortValue m_sortValue;

    std::vector<std::size_t> m_painted; // a hash of what each cell showed when it was last painted
};

/// Walks over the rows of a list, which must neither come, go nor move meanwhile.
struct RowIterator {
    using value_type = ListRow;
    using difference_type = std::ptrdiff_t;
    const std::unique_ptr<ListRow>* at = nullptr;

    ListRow& operator*() const { return **at; }
    RowIterator& operator++() { return ++at, *this; }
    RowIterator operator++(int) { return {at++}; }
    bool operator==(const RowIterator&) const = default;
};

struct ListRows {
    RowIterator first, last;
    RowIterator begin() const { return first; }
    RowIterator end() const { return last; }
};

enum class SortOrder { ascending = 0, descending = 1 };
/// By value: numbers ("12.50", "-0.67%") by their size and dates ("05-Jun-2025") by their time, then texts. By text: as
/// written, letters' case aside. Empty cells stand last in both orders.
enum class SortBy { value, text };

/// The five looks that a user sets for a list, and what lies behind them.
struct ListLook {
    std::string fontName = "Calibri";
    double fontSize = 8; // points
    bool bold = false;
    bool italic = false;
    bool gridLines = false; // without them, every other row is shaded
    Color backColor = white;
    Color textColor = black;
};

class ListView : public QTreeView
{
public:
    explicit ListView(QWidget* parent = nullptr);
    ~ListView() override;

    // Columns. A key or number that the list doesn't have is an error.
    int addColumn(const ListColumn& column); // its number
    void clearColumns();                     // and the rows
    int columnCount() const;
    int findColumn(std::string_view key) const; // -1 when there is none
    int column(std::string_view key) const;
    const ListColumn& column(int column) const;
    void setCaption(int column, std::string_view caption);
    double columnWidth(int column) const; // twips
    void setColumnWidth(int column, double twips);
    int columnPosition(int column) const; // from 1, hidden columns included
    void setColumnPosition(int column, int position);
    std::vector<int> columnsInOrder() const;

    // Rows. A key that is taken is an error; an empty key is none.
    ListRow& add(std::string_view key, std::string_view text, RowRecord record = {});
    ListRow& insert(int index, std::string_view key, std::string_view text, RowRecord record = {});
    void remove(ListRow& row);
    void clear();
    void moveRow(ListRow& row, int index); // switches sorting off
    int count() const { return int(m_rows.size()); }
    ListRow& row(int index) const;
    ListRows rows() const { return {{m_rows.data()}, {m_rows.data() + m_rows.size()}}; } // in the order shown
    ListRow* find(std::string_view key) const;

    // One row is current, and selected; with multi-select others may be selected too.
    ListRow* current() const;
    void setCurrent(ListRow& row);
    void setMultiSelect(bool on);
    std::vector<ListRow*> selectedRows() const; // in the order shown
    void scrollIntoView(const ListRow& row);
    ListRow* rowAt(const QPoint& position) const; // in the viewport

    /// Sorts the rows, and puts rows that are added later into their place. Rows whose values change afterwards stay
    /// where they are until the next call.
    void sort(int column, SortOrder order, SortBy by = SortBy::value);
    void stopSorting();                             // the rows stay as they are
    int sortColumn() const { return m_sortColumn; } // -1: not sorted
    SortOrder sortOrder() const { return m_sortOrder; }
    /// Whether the rows are in that order with what they show now. Only then the header has its mark.
    bool isInOrder() const { return m_sortColumn >= 0 && m_inOrder; }
    /// For cells that aren't sorted by what they show ("12.35K", a price that is hidden): the text to go by.
    std::function<std::string(const ListRow& row, int column)> sortText;

    template <class Record, class Compute>
    void computeCells(Compute compute)
    {
        m_compute = [compute = std::move(compute)](const void* record, int column, Cell& cell) {
            compute(*static_cast<const Record*>(record), column, cell);
        };
        refresh();
    }
    /// The records may have changed: the visible cells that look different now are painted again.
    void refresh();

    void setLook(const ListLook& look);
    /// Gives each colour that was set for a row or a cell the one that takes its place.
    void replaceColors(const std::function<Color(Color)>& successor);
    const ListLook& look() const { return m_look; }
    void setCheckBoxes(bool on);
    /// The user may drag a row; the one under the mouse is marked, and onDrop is called.
    void setRowDragging(bool on);

    std::function<void(int column)> onHeaderClick;
    std::function<void(ListRow* row, int column)> onClick; // with the left button; no row: beside them
    std::function<void(ListRow& row, int column)> onDoubleClick;
    std::function<void(ListRow& row)> onCheck;     // the user changed the check, in place of onClick
    std::function<void(ListRow& row)> onCurrent;   // the user made another row current
    std::function<void(Key& key)> onKeyDown;       // before the list uses the key
    std::function<void(ListRow* row)> onMouseDown; // with any button, after the row under it became current
    std::function<void()> onRightClick;            // the same with the right one, also beside the rows
    std::function<void(ListRow& dragged, ListRow* target)> onDrop;

    /// Fills the list without painting or sorting between the steps: both happen once, when the last Filling goes. A
    /// list that is cleared and filled anew meanwhile keeps its current row, selection and scrolling, by the rows'
    /// keys.
    class Filling
    {
    public:
        explicit Filling(ListView& list);
        ~Filling();
        Filling(const Filling&) = delete;
        Filling& operator=(const Filling&) = delete;

    private:
        ListView& m_list;
    };

    static constexpr int cellMargin = 4; // pixels left and right of a cell's text
    int rowHeight() const;               // pixels

    // What Qt asks of a list.
    void scrollTo(const QModelIndex& index, ScrollHint hint = EnsureVisible) override;
    QModelIndex indexAt(const QPoint& position) const override;
    QRect visualRect(const QModelIndex& index) const override;
    void selectAll() override;

protected:
    bool event(QEvent* event) override;
    bool viewportEvent(QEvent* event) override;
    void changeEvent(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void currentChanged(const QModelIndex& current, const QModelIndex& previous) override;
    QRegion visualRegionForSelection(const QItemSelection& selection) const override;
    void rowsInserted(const QModelIndex& parent, int first, int last) override;
    void updateGeometries() override;
    int sizeHintForColumn(int column) const override;

private:
    friend class ListRow;
    struct Parts;
    struct VisibleColumn {
        int column;
        int left;
        int width;
    };

    // ListView.cpp: rows and columns
    void needColumn(int column) const;
    void number(int from);
    template <class Change>
    void rearrange(Change change);
    ListRow::SortValue sortValueOf(const ListRow& row) const;
    bool standsBefore(const ListRow::SortValue& a, const ListRow::SortValue& b) const;
    void checkOrder();
    void putIntoPlace();
    void settle();
    void fill(const ListRow& row, int column, Cell& cell) const;
    void finishFilling();
    void layOutNewRows();

    // ListPainting.cpp
    std::vector<VisibleColumn> visibleColumns(int left, int right) const;
    std::pair<int, int> visibleRows(int top, int bottom) const; // from, to (not included)
    QRect rowsRect(int first, int rows) const;
    QRect rowRect(const ListRow& row) const;
    QRect checkRect(const ListRow& row) const;
    void repaintChanges();
    void measure();
    void paintRow(QPainter& painter, const ListRow& row, const QRect& rect) const;
    std::size_t paintCell(QPainter& painter, GlyphBatch& texts, const ListRow& row, int column,
                          const QRect& rect) const;

    // ListInput.cpp
    bool isOnCheckBox(const ListRow& row, const QPoint& position) const;
    void toggleCheck(ListRow& row);
    void dragTo(const QPoint& position);
    void showToolTip(const QPoint& position, const QPoint& globalPosition);

    std::unique_ptr<Parts> m_parts;
    std::vector<std::unique_ptr<ListRow>> m_rows;
    std::function<void(const void* record, int column, Cell& cell)> m_compute;
    ListLook m_look;
    int m_sortColumn = -1;
    SortOrder m_sortOrder = SortOrder::ascending;
    SortBy m_sortBy = SortBy::value;
    bool m_inOrder = false;
};

}
