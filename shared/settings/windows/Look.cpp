#include "shared/settings/windows/Look.h"

#include <QAction>
#include <QApplication>
#include <QDialogButtonBox>
#include <QFontDatabase>
#include <QFontInfo>
#include <QPainter>
#include <QPalette>
#include <QPointer>
#include <QProxyStyle>
#include <QScreen>
#include <QStyleOption>
#include <QToolTip>
#include <QWidget>
#include <algorithm>
#include <vector>

#include "platform/desktop/Strings.h"
#include "platform/events/Faults.h"
#include "shared/settings/Suite.h"
#include "shared/settings/windows/ColorSettings.h"

namespace {

struct Tones {
    QRgb window; // around lists and fields
    QRgb base;   // dialogs, lists, fields
    QRgb button;
    QRgb text;
    QRgb faint; // texts of what can't be used now, and placeholders
    QRgb accent;
};

constexpr Tones light{0xf3f4f6, 0xffffff, 0xf0f1f4, 0x20262d, 0x8b929b, 0x2f6fd0};
constexpr Tones dark{0x242a32, 0x1b2026, 0x323a44, 0xd8dde3, 0x7a838e, 0x3d7be0};

bool isDark(desktop::Color color)
{
    return qGray(desktop::toQColor(color).rgb()) < 128;
}

/// Qt's own style darkens the lines of menus, fields and check boxes, which hides them in the dark.
class SuiteStyle : public QProxyStyle
{
public:
    SuiteStyle() : QProxyStyle(QStringLiteral("fusion")) {}

    void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                       const QWidget* widget) const override
    {
        if (element == PE_FrameLineEdit || (element == PE_Frame && widget && widget->inherits("QPlainTextEdit"))) {
            painter->save();
            painter->setPen(
                option->palette.color(option->state & State_HasFocus ? QPalette::Highlight : QPalette::Mid));
            painter->drawRect(option->rect.adjusted(0, 0, -1, -1));
            painter->restore();
            return;
        }
        const bool round = element == PE_IndicatorRadioButton;
        if ((round || element == PE_IndicatorCheckBox) &&
            isDark(desktop::toColor(option->palette.color(QPalette::Base)))) {
            QProxyStyle::drawPrimitive(element, option, painter, widget);
            painter->save();
            painter->setPen(option->palette.color(QPalette::PlaceholderText));
            painter->setBrush(Qt::NoBrush);
            painter->setRenderHint(QPainter::Antialiasing, round);
            if (round)
                painter->drawEllipse(QRectF(option->rect).adjusted(0.5, 0.5, -0.5, -0.5));
            else
                painter->drawRect(option->rect.adjusted(0, 0, -1, -1));
            painter->restore();
            return;
        }
        if (element != PE_PanelMenu)
            return QProxyStyle::drawPrimitive(element, option, painter, widget);
        painter->fillRect(option->rect, option->palette.color(QPalette::Mid));
        painter->fillRect(option->rect.adjusted(1, 1, -1, -1), option->palette.color(QPalette::Base));
    }

    void drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                     const QWidget* widget) const override
    {
        const auto* item = qstyleoption_cast<const QStyleOptionMenuItem*>(option);
        if (element != CE_MenuItem || !item || item->menuItemType != QStyleOptionMenuItem::Separator)
            return QProxyStyle::drawControl(element, option, painter, widget);
        QRect line(item->rect.left() + 4, item->rect.center().y(), item->rect.width() - 8, 1);
        painter->fillRect(line, option->palette.color(QPalette::Mid));
    }

    /// The file dialog's buttons are like those of our own dialogs: no pictures, and Cancel last on every desktop.
    int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                  QStyleHintReturn* result) const override
    {
        if (hint == SH_DialogButtonBox_ButtonsHaveIcons)
            return false;
        if (hint == SH_DialogButtonLayout)
            return QDialogButtonBox::WinLayout;
        return QProxyStyle::styleHint(hint, option, widget, result);
    }

    /// The lines of a menu that is too long for the screen move closer together, before it breaks into two columns.
    QSize sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& contents,
                           const QWidget* widget) const override
    {
        QSize size = QProxyStyle::sizeFromContents(type, option, contents, widget);
        if (type != CT_MenuItem || !widget || size.height() <= option->fontMetrics.height())
            return size;
        constexpr int separatorHeight = 2;
        int room = widget->screen()->availableGeometry().height() - 8;
        int lines = 0;
        for (const QAction* action : widget->actions()) {
            room -= action->isVisible() && action->isSeparator() ? separatorHeight : 0;
            lines += action->isVisible() && !action->isSeparator();
        }
        size.setHeight(std::clamp(room / std::max(lines, 1), option->fontMetrics.height(), size.height()));
        return size;
    }
};

/// The lists' own font, in a size that looks like the system's; or the system's font, where that one is missing.
QFont suiteFont()
{
    QFont system = QFontDatabase::systemFont(QFontDatabase::GeneralFont);
    QFont font(QStringLiteral("Calibri"));
    font.setPointSizeF(QFontInfo(system).pointSizeF() * 11 / 9); // Calibri looks smaller than other fonts of its size.
    QString found = QFontInfo(font).family();
    return found == QLatin1String("Calibri") || found == QLatin1String("Carlito") ? font : system;
}

/// One call of `whenColorsChange`. It is a child of its widget: `follow` finds it there, and it ends with the widget.
struct Follower : QObject {
    Follower(QWidget& widget, std::function<void()> action) : QObject(&widget), changed(std::move(action)) {}
    std::function<void()> changed;
};

}

void ApplyLook(const Suite& suite)
{
    const Tones& tones = isDark(ReadColorSettings(suite, "frmGoogle").colors.BackColor) ? dark : light;
    QPalette palette(QColor(tones.button), QColor(tones.window)); // Edges and shadows follow from these two.
    palette.setColor(QPalette::Base, tones.base);
    palette.setColor(QPalette::AlternateBase, tones.window);
    palette.setColor(QPalette::ToolTipBase, tones.base);
    palette.setColor(QPalette::Highlight, tones.accent);
    palette.setColor(QPalette::HighlightedText, Qt::white);
    palette.setColor(QPalette::Link, tones.accent);
    palette.setColor(QPalette::PlaceholderText, tones.faint);
    // Lines between and around things. Those that Qt derives would vanish in the dark.
    QColor line = desktop::mixed(QColor(tones.base), QColor(tones.text), 0.25);
    palette.setColor(QPalette::Mid, line);
    palette.setColor(QPalette::Dark, line);
    palette.setColor(QPalette::Disabled, QPalette::Light, tones.base); // else the shadow of a menu's grey captions
    for (auto role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText, QPalette::ToolTipText}) {
        palette.setColor(role, tones.text);
        palette.setColor(QPalette::Disabled, role, tones.faint);
    }
    if (!dynamic_cast<SuiteStyle*>(QApplication::style()))
        QApplication::setStyle(new SuiteStyle);
    // Where Consolas is missing, Liberation Mono takes its place, so that there is a font with letters of even width.
    QFont::insertSubstitution(QStringLiteral("Consolas"), QStringLiteral("Liberation Mono"));
    if (const QFont font = suiteFont(); font != QApplication::font())
        QApplication::setFont(font);
    QApplication::setPalette(palette);
    QToolTip::setPalette(palette);
}

bool isLookDark()
{
    return isDark(desktop::toColor(QApplication::palette().color(QPalette::Base)));
}

Look::Look(const Suite& suite) : m_suite(suite)
{
    QObject::connect(&m_watcher, &QFileSystemWatcher::fileChanged, [this] { follow(); });
    QObject::connect(&m_watcher, &QFileSystemWatcher::directoryChanged, [this] { follow(); });
    watch();
    ApplyLook(suite);
}

/// To the watcher, a file that was replaced is another one, and has to be watched anew. The folder is watched only
/// while the file is missing, since it changes all day.
void Look::watch()
{
    if (const QStringList watched = m_watcher.files() + m_watcher.directories(); !watched.isEmpty())
        m_watcher.removePaths(watched);
    if (!m_watcher.addPath(desktop::qt(m_suite.config.ColorsIniFile())))
        m_watcher.addPath(desktop::qt(m_suite.config.foxDir()));
}

void Look::follow()
{
    watch();
    ApplyLook(m_suite);
    std::vector<QPointer<Follower>> followers; // One follower may close the window of another.
    for (const QWidget* widget : QApplication::allWidgets())
        for (QObject* child : widget->children())
            if (auto* follower = dynamic_cast<Follower*>(child))
                followers.emplace_back(follower);
    for (const auto& follower : followers)
        if (follower)
            events::guarded(follower->changed);
}

void whenColorsChange(QWidget& widget, std::function<void()> changed)
{
    new Follower(widget, std::move(changed));
}
