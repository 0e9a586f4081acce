#include "shared/settings/windows/frmFontColors.h"

#include <QHeaderView>
#include <QLabel>
#include <QPainter>

#include "platform/desktop/DialogParts.h"
#include "platform/desktop/Strings.h"
#include "shared/settings/Suite.h"
#include "shared/settings/TellingErrors.h"
#include "shared/settings/windows/frmColors.h"

using desktop::qt;

namespace {

constexpr const char* fonts[] = {"Arial",       "Arial Narrow", "Arial Unicode MS", "Calibri",        "Consolas",
                                 "Courier New", "Open Sans",    "Tahoma",           "Times New Roman"};
constexpr const char* sizes[] = {"Small", "Mediam", "Large", "XL", "XXL"};
constexpr const char* defaultToolTip = "Cheking this will override the Settings with First Brackmoor Screen Settings";

constexpr desktop::Color onColor = desktop::rgb(128, 255, 128);

constexpr auto plain = &GridColors::TextColor;
constexpr auto green = &GridColors::GreenColor;
constexpr auto red = &GridColors::RedColor;
constexpr auto blue = &GridColors::BlueColor;

constexpr std::pair<const char*, desktop::Color GridColors::*> colorChoices[] = {
    {"Bac&k Color", &GridColors::BackColor},
    {"&Text Color", plain},
    {"Gree&n Color", green},
    {"&Red Color", red},
    {"B&lue Color", blue},
};

struct PreviewRow {
    const char* cells[4];
    desktop::Color GridColors::*colors[4];
};
constexpr PreviewRow previewRows[] = {
    {{"^NIFTY", "17092.20", "-114.45", "-0.67%"}, {plain, plain, red, red}},
    {{"^BANKNIFTY", "37371.65", "515.55", "1.45%"}, {plain, plain, green, green}},
    {{"ASIANPAINT", "3227.15", "-24.50", "-0.75%"}, {plain, plain, red, red}},
    {{"RELIANCE", "2230.50", "30.50", "1.15%"}, {blue, plain, green, green}},
};

QIcon swatch(desktop::Color color)
{
    QPixmap pixmap(17 * 2, 14 * 2); // with some room before the caption
    pixmap.setDevicePixelRatio(2);
    pixmap.fill(Qt::transparent);
    QPainter painter(&pixmap);
    painter.fillRect(0, 0, 14, 14, QPalette().color(QPalette::Mid));
    painter.fillRect(1, 1, 12, 12, desktop::toQColor(color));
    return pixmap;
}

/// A toggle shows its state by its colour.
void paintToggle(QPushButton* button, bool on)
{
    QPalette palette;
    if (on) {
        palette.setColor(QPalette::Button, desktop::toQColor(onColor));
        palette.setColor(QPalette::ButtonText, Qt::black);
    }
    button->setPalette(palette);
}

/// Chooses an entry, or shows a value that isn't among them.
void choose(QComboBox* box, int index, const QString& other)
{
    QSignalBlocker quiet(box);
    box->setPlaceholderText(other);
    box->setCurrentIndex(index < box->count() ? index : -1);
}

}

frmFontColors::frmFontColors(Suite& suite) : m_suite(suite)
{
    setCaption("Font & Colors");
    setFrame({.resizable = false});
}

void frmFontColors::LoadMe(std::string section)
{
    load();
    m_section = std::move(section);
    LoadSettings(m_section);
}

void frmFontColors::onLoad()
{
    QVBoxLayout* layout = desktop::dialogLayout(*this);
    layout->addLayout(fontRow());
    addPreview();
    layout->addWidget(lv);
    layout->addLayout(colorRow());
    layout->addLayout(endRow());
    cboFonts->setFocus();
}

QHBoxLayout* frmFontColors::fontRow()
{
    auto label = [](const char* caption, QWidget* buddy) {
        auto* result = new QLabel(qt(caption));
        result->setBuddy(buddy);
        return result;
    };
    cboFonts = new QComboBox;
    for (const char* font : fonts)
        cboFonts->addItem(qt(font));
    cboSize = new QComboBox;
    for (const char* size : sizes)
        cboSize->addItem(qt(size));
    CBold = makeToggle("&Bold", &ColorSettings::Bold);
    CItalic = makeToggle("&Italic", &ColorSettings::Italic);
    CGridLines = makeToggle("&Grid Lines", &ColorSettings::GridLines);
    auto* CUseDefault = desktop::newButton("&Use Default", [this] { LoadSettings("Default"); });
    CUseDefault->setToolTip(qt(defaultToolTip));

    auto* row = new QHBoxLayout;
    row->setSpacing(8);
    row->addWidget(label("&Font: ", cboFonts));
    row->addWidget(cboFonts);
    row->addSpacing(8);
    row->addWidget(label("&Size:", cboSize));
    row->addWidget(cboSize);
    row->addStretch();
    for (QPushButton* button : {CBold, CItalic, CGridLines, CUseDefault}) {
        button->setMinimumWidth(button->sizeHint().width() + 12);
        row->addWidget(button);
    }

    desktop::on(cboFonts, &QComboBox::currentIndexChanged, [this] {
        m_settings.FontName = desktop::utf8(cboFonts->currentText());
        RefreshPreview();
    });
    desktop::on(cboSize, &QComboBox::currentIndexChanged, [this](int index) {
        m_settings.FontSize = index;
        RefreshPreview();
    });
    return row;
}

void frmFontColors::addPreview()
{
    lv = new desktop::ListView;
    lv->setFrameShape(QFrame::Box);
    lv->setFixedHeight(7 * fontMetrics().height()); // enough for the largest font
    lv->addColumn({.key = "Name"});
    for (const char* column : {"Price", "Change", "Change%"})
        lv->addColumn({.key = column, .align = desktop::Align::right});
    lv->header()->setSectionResizeMode(QHeaderView::Stretch);
}

QHBoxLayout* frmFontColors::colorRow()
{
    auto* row = new QHBoxLayout;
    row->setSpacing(8);
    for (const auto& [caption, color] : colorChoices) {
        auto* button = desktop::newButton(caption, [=, this] { m_tasks.start(PickColor(caption, color)); });
        button->setIconSize(QSize(17, 14));
        row->addWidget(button);
        m_colorButtons.push_back(button);
    }
    return row;
}

QHBoxLayout* frmFontColors::endRow()
{
    auto* cmdSetAsDefault = desktop::newButton(
        "Set &Default", [this] { m_tasks.start(tellingErrors(m_suite, "Error: ", setAsDefault())); });
    cmdSetAsDefault->setToolTip(qt(defaultToolTip));
    auto* row = new QHBoxLayout;
    row->addWidget(cmdSetAsDefault);
    auto accept = [this] { m_tasks.start(tellingErrors(m_suite, "Error: ", storeAndClose())); };
    row->addLayout(desktop::okCancelRow(*this, accept), 1);
    return row;
}

QPushButton* frmFontColors::makeToggle(const char* caption, bool ColorSettings::*value)
{
    auto* button = desktop::newButton(caption, [this, value] {
        m_settings.*value = !(m_settings.*value);
        RefreshPreview();
    });
    return button;
}

void frmFontColors::LoadSettings(std::string_view section)
{
    m_settings = ReadColorSettings(m_suite, section);
    QString font = qt(m_settings.FontName);
    choose(cboFonts, cboFonts->findText(font, Qt::MatchFixedString), font);
    choose(cboSize, m_settings.FontSize, QString::number(m_settings.look().fontSize));
    RefreshPreview();
}

void frmFontColors::RefreshPreview()
{
    paintToggle(CBold, m_settings.Bold);
    paintToggle(CItalic, m_settings.Italic);
    paintToggle(CGridLines, m_settings.GridLines);
    const GridColors& colors = m_settings.colors;
    for (std::size_t i = 0; i < m_colorButtons.size(); ++i)
        m_colorButtons[i]->setIcon(swatch(colors.*colorChoices[i].second));

    desktop::ListView::Filling filling(*lv);
    lv->clear();
    lv->setLook(m_settings.look());
    for (const PreviewRow& shown : previewRows) {
        desktop::ListRow& row = lv->add("", shown.cells[0]);
        for (int column = 0; column < 4; ++column) {
            row.setText(column, shown.cells[column]);
            row.setColor(column, colors.*shown.colors[column]);
        }
    }
}

Task<void> frmFontColors::PickColor(std::string caption, desktop::Color GridColors::*color)
{
    frmColors dialog;
    dialog.setCaption(text::replace(caption, "&", ""));
    co_await dialog.showDialog(this);
    if (dialog.SelectedColor == desktop::noColor)
        co_return;
    m_settings.colors.*color = dialog.SelectedColor;
    RefreshPreview();
}

Task<void> frmFontColors::storeAndClose()
{
    WriteColorSettings(m_suite, m_section, m_settings);
    OKClicked = true;
    hide();
    co_return;
}

Task<void> frmFontColors::setAsDefault()
{
    if (co_await m_suite.confirm("Are you sure you want to set this setting as Default?"))
        WriteColorSettings(m_suite, "Default", m_settings);
}
