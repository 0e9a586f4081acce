#include "wholeday/probe/Hands.h"

#include <QAbstractButton>
#include <QApplication>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QMenu>
#include <QMenuBar>
#include <QPlainTextEdit>
#include <QTest>
#include <QTreeView>
#include <cxxabi.h>
#include <memory>
#include <stdexcept>

using namespace Qt::StringLiterals;

namespace probe {

namespace {

[[noreturn]] void refuse(const QString& why)
{
    throw std::runtime_error(why.toStdString());
}

/// A caption as it is read: without the mark of its letter.
QString plain(QString caption)
{
    return caption.replace("&&"_L1, "\1"_L1).remove(u'&').replace(u'\1', u'&').trimmed();
}

QString idOf(QWidget& window)
{
    static int last = 0;
    if (!window.property("probeId").isValid())
        window.setProperty("probeId", QString::number(++last));
    return window.property("probeId").toString();
}

QWidget& windowOf(const QString& id)
{
    for (QWidget* window : QApplication::topLevelWidgets())
        if (window->isVisible() && idOf(*window) == id)
            return *window;
    refuse(u"the window is gone"_s);
}

/// The controls that show in a window, as they are read: from the top, then from the left.
template <class Control>
QList<Control*> controlsOf(const QWidget& window)
{
    QList<Control*> controls = window.findChildren<Control*>();
    controls.removeIf([&](Control* control) { return control->window() != &window || !control->isVisibleTo(&window); });
    std::ranges::stable_sort(controls, {}, [&](Control* control) {
        const QPoint place = control->mapTo(&window, QPoint());
        return std::pair(place.y(), place.x());
    });
    return controls;
}

template <class Control>
Control& nth(const QList<Control*>& controls, int number)
{
    if (number >= controls.size() || !controls[number]->isEnabled())
        refuse(u"there is no such control to use"_s);
    return *controls[number];
}

QString cell(const QTreeView& list, int row, int column)
{
    return list.model()->index(row, column).data().toString();
}

/// Every row as an object of its cells, by their columns' captions.
QJsonArray rowsOf(const QTreeView& list)
{
    QJsonArray rows;
    for (int row = 0; row < list.model()->rowCount(); ++row) {
        QJsonObject cells;
        for (int column = list.model()->columnCount() - 1; column >= 0; --column)
            cells[list.model()->headerData(column, Qt::Horizontal).toString()] = cell(list, row, column);
        rows.append(cells);
    }
    return rows;
}

/// Where the first cell with this text is in the viewport, once it was scrolled to.
QPoint placeOf(QTreeView& list, const QString& text)
{
    for (int row = 0; row < list.model()->rowCount(); ++row)
        for (int column = 0; column < list.model()->columnCount(); ++column)
            if (list.columnWidth(column) > 0 && cell(list, row, column) == text) {
                const QModelIndex index = list.model()->index(row, column);
                list.scrollTo(index);
                return list.visualRect(index).center();
            }
    refuse(u"no row shows "_s + text);
}

/// `path` is "Alerts > ON", from the bar or from a menu that popped up.
void choose(QWidget* menu, const QString& path)
{
    QAction* chosen = nullptr;
    for (const QString& caption : path.split(" > "_L1)) {
        if (chosen) {
            menu = chosen->menu();
            if (!menu)
                refuse(plain(chosen->text()) + u" opens no menu"_s);
            Q_EMIT chosen->menu()->aboutToShow();
        }
        chosen = nullptr;
        QStringList offered;
        for (QAction* entry : menu->actions()) {
            if (!entry->isVisible() || !entry->isEnabled())
                continue;
            offered << plain(entry->text());
            if (!chosen && offered.back() == caption)
                chosen = entry;
        }
        if (!chosen)
            refuse(u"no entry \"%1\" among: %2"_s.arg(caption, offered.join(" | "_L1)));
    }
    chosen->trigger();
}

/// Chooses at once, because a menu closes when the window manager gives the keyboard to another window.
void chooseFromPopup(QWidget& clicked, QPoint place, const QString& path)
{
    QTest::mouseClick(&clicked, Qt::RightButton, {}, place);
    QWidget* menu = QApplication::activePopupWidget();
    if (!menu)
        refuse(u"no menu popped up"_s);
    menu->hide();
    choose(menu, path);
}

void click(const QWidget& window, const QString& caption)
{
    QList<QAbstractButton*> buttons = controlsOf<QAbstractButton>(window);
    buttons.removeIf([&](QAbstractButton* button) { return plain(button->text()) != caption; });
    nth(buttons, 0).click();
}

void fill(const QWidget& window, int number, const QString& text)
{
    QList<QWidget*> fields = controlsOf<QWidget>(window);
    fields.removeIf([](QWidget* w) { return !qobject_cast<QLineEdit*>(w) && !qobject_cast<QPlainTextEdit*>(w); });
    QWidget& field = nth(fields, number);
    field.setFocus();
    QMetaObject::invokeMethod(&field, "selectAll");
    QTest::keyClicks(&field, text);
}

void pick(const QWidget& window, const QString& entry)
{
    QList<QComboBox*> boxes = controlsOf<QComboBox>(window);
    boxes.removeIf([&](QComboBox* box) { return box->findText(entry) < 0; });
    QComboBox& box = nth(boxes, 0);
    box.setCurrentIndex(box.findText(entry));
    Q_EMIT box.activated(box.currentIndex());
    Q_EMIT box.textActivated(entry);
}

void useList(QTreeView& list, const QString& action, const QString& row, const QString& path)
{
    const QPoint place = placeOf(list, row);
    QTest::mouseClick(list.viewport(), Qt::LeftButton, {}, place);
    if (action == "doubleClickRow"_L1) {
        QTest::mouseDClick(list.viewport(), Qt::LeftButton, {}, place);
        QTest::mouseRelease(list.viewport(), Qt::LeftButton, {}, place);
    } else if (action == "rightClickRow"_L1) {
        chooseFromPopup(*list.viewport(), place, path);
    }
}

bool isBlocked(const QWidget& window)
{
    const QWidget* dialog = QApplication::activeModalWidget();
    return dialog && dialog != &window && dialog->windowModality() == Qt::ApplicationModal;
}

}

QString kindOf(const QWidget& window)
{
    const std::unique_ptr<char, decltype(&std::free)> name(
        abi::__cxa_demangle(typeid(window).name(), nullptr, nullptr, nullptr), std::free);
    return QString::fromUtf8(name.get()).section("::"_L1, -1);
}

QStringList textsOf(const QWidget& window)
{
    QStringList texts;
    for (const QWidget* control : controlsOf<QWidget>(window)) {
        if (auto* button = qobject_cast<const QAbstractButton*>(control))
            texts << plain(button->text());
        else
            for (const char* property : {"text", "plainText", "accessibleDescription"})
                texts << control->property(property).toString().split(u'\n');
    }
    texts.removeAll(QString());
    return texts;
}

QJsonArray shownWindows()
{
    QJsonArray windows;
    for (QWidget* window : QApplication::topLevelWidgets())
        if (window->isVisible() && window->windowType() != Qt::ToolTip)
            windows.append(QJsonObject{{u"id"_s, idOf(*window)},
                                       {u"kind"_s, kindOf(*window)},
                                       {u"caption"_s, window->windowTitle()},
                                       {u"texts"_s, QJsonArray::fromStringList(textsOf(*window))}});
    return windows;
}

QJsonValue carryOut(const QJsonObject& order)
{
    QWidget& window = windowOf(order["window"_L1].toString());
    const QString action = order["do"_L1].toString();
    const QString text = order["text"_L1].toString();
    const QString path = order["path"_L1].toString();
    const int number = order["number"_L1].toInt();

    if (action == "rows"_L1)
        return rowsOf(nth(controlsOf<QTreeView>(window), number));
    if (isBlocked(window))
        refuse(u"a dialog is open: "_s + textsOf(*QApplication::activeModalWidget()).join(u' '));

    if (action == "choose"_L1) {
        choose(&nth(controlsOf<QMenuBar>(window), 0), path);
    } else if (action == "click"_L1) {
        click(window, text);
    } else if (action == "fill"_L1) {
        fill(window, number, text);
    } else if (action == "pick"_L1) {
        pick(window, text);
    } else if (action.endsWith("Row"_L1)) {
        useList(nth(controlsOf<QTreeView>(window), number), action, text, path);
    } else if (action == "rightClick"_L1) {
        QWidget* middle = window.childAt(window.rect().center());
        middle = middle ? middle : &window;
        chooseFromPopup(*middle, middle->mapFrom(&window, window.rect().center()), path);
    } else if (action == "close"_L1) {
        window.close();
    } else {
        refuse(u"unknown order "_s + action);
    }
    return {};
}

}
