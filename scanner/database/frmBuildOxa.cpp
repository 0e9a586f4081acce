#include "scanner/database/frmBuildOxa.h"

#include <QGridLayout>
#include <QLabel>
#include <algorithm>

#include "platform/desktop/Controls.h"
#include "platform/desktop/DialogParts.h"
#include "platform/desktop/Strings.h"
#include "platform/text/Numbers.h"
#include "shared/settings/Suite.h"
#include "shared/settings/TellingErrors.h"

using desktop::qt;

namespace scanner {

namespace {

struct Field {
    std::string_view label; // begins a line
    std::string_view box;
    std::string_view key;
    double TechParams::*value;
    std::string_view missing; // for settings without this key; some differ from those of an unattended build
    int longest;
    std::string_view toolTip{};
};

// clang-format off
constexpr Field fields[] = {
    {"MACD:",    "txt12EMA", "i12EMA", &TechParams::i12EMA, "12", 2},
    {"",         "txt26EMA", "i26EMA", &TechParams::i26EMA, "26", 2},
    {"",         "txt9EMA",  "i9EMA",  &TechParams::i9EMA,  "9",  2},
    {"EMA:",     "txt5EMA",  "i5EMA",  &TechParams::i5EMA,  "3",  2},
    {"",         "txt20EMA", "i20EMA", &TechParams::i20EMA, "31", 3},
    {"RSI/MFI:", "txtRSI",   "iRSI",   &TechParams::iRSI,   "14", 2},
    {"SK/FK:",   "txtiK",    "iK",     &TechParams::iK,     "14", 2, "stochastic oscillator %K %D"},
    {"",         "txtiD",    "iD",     &TechParams::iD,     "3",  1},
};
// clang-format on

}

frmBuildOxa::frmBuildOxa(Suite& suite) : m_suite(suite)
{
    setCaption("Build Excel Charts");
    setFrame({.resizable = false, .taskbar = false});
}

void frmBuildOxa::onLoad()
{
    auto* heading = desktop::inBold(new QLabel(QStringLiteral("Build With Following Technical Parameters")));
    QVBoxLayout* layout = desktop::dialogLayout(*this);
    layout->addWidget(heading);
    layout->addLayout(makeFields());

    chkChangeStandardTechnicalParameters = new desktop::CheckBox2("Change Build Parameters");
    chkChangeStandardTechnicalParameters->onClick = [this] { m_tasks.start(changeClicked()); };
    chkForce = new desktop::CheckBox2("Force Rebuild");
    chkForce->setToolTip(QStringLiteral("It build the chart from Scratch"));
    auto* choices = new QVBoxLayout;
    choices->setSpacing(4);
    choices->addWidget(chkChangeStandardTechnicalParameters);
    choices->addWidget(chkForce);
    layout->addLayout(choices);

    auto* cmdOK = desktop::newButton("Start Building", [this] {
        m_tasks.start(tellingErrors(m_suite, "Error in Chart Building. Please try again\n", startClicked()));
    });
    auto* cmdCancel = desktop::newButton("&Cancel", [this] { hide(); });
    layout->addLayout(desktop::buttonRow({cmdOK, cmdCancel}));
    auto* note = new QLabel(QStringLiteral(
        "Do not always modify Build Parameters. Stick with fix parameters and always use the same. Building Charts "
        "would help faster Scanning and faster Loading of Excel Charts with Build Technical Parameters."));
    note->setWordWrap(true);
    note->setFixedWidth(heading->sizeHint().width() * 5 / 4);
    layout->addWidget(note);

    allowChanges(false);
    setDefaultButton(cmdOK);
    setCancelButton(cmdCancel);
    cmdOK->setFocus();
}

QLayout* frmBuildOxa::makeFields()
{
    auto* grid = new QGridLayout;
    grid->setSpacing(8);
    int line = -1;
    int column = 0;
    for (const Field& field : fields) {
        if (!field.label.empty()) {
            auto* label = new QLabel(qt(field.label));
            label->setToolTip(qt(field.toolTip));
            grid->addWidget(label, ++line, column = 0);
        }
        auto* box = new QLineEdit(
            qt(m_suite.common.ReadIniValue(field.key, "Standard", m_suite.config.DBIniFile(), field.missing)));
        box->setObjectName(qt(field.box));
        box->setToolTip(qt(field.toolTip));
        box->setMaxLength(field.longest);
        box->setAlignment(Qt::AlignRight);
        box->setFixedWidth(4 * box->fontMetrics().height());
        desktop::selectAllOnFocus(box);
        grid->addWidget(box, line, ++column);
        m_boxes.push_back(box);
    }
    grid->setColumnStretch(grid->columnCount(), 1);
    m_offered = values();
    return grid;
}

std::vector<QString> frmBuildOxa::values() const
{
    std::vector<QString> texts;
    for (const QLineEdit* box : m_boxes)
        texts.push_back(box->text());
    return texts;
}

TechParams frmBuildOxa::parameters() const
{
    TechParams result(m_suite);
    for (std::size_t i = 0; i < m_boxes.size(); ++i)
        result.*fields[i].value = text::leadingNumber(desktop::utf8(m_boxes[i]->text()));
    return result;
}

void frmBuildOxa::allowChanges(bool allowed)
{
    chkChangeStandardTechnicalParameters->Selected(allowed);
    for (QLineEdit* box : m_boxes)
        box->setEnabled(allowed);
}

Task<void> frmBuildOxa::changeClicked()
{
    bool allowed = chkChangeStandardTechnicalParameters->Selected();
    if (allowed)
        allowed = co_await m_suite.confirm(
            "Changes in Technical Parameters may rebuild all Charts and may take some more time than usual.\n"
            "Are you sure you want to modify Technical Parameters?");
    allowChanges(allowed);
}

Task<void> frmBuildOxa::startClicked()
{
    if (!std::ranges::all_of(m_boxes, [](QLineEdit* box) { return text::isNumeric(desktop::utf8(box->text())); }))
        co_return co_await m_suite.tell("All Technical Parameters should be Numeric.");
    const bool unchanged = parameters().AreBuildParams() || values() == m_offered;
    if (!unchanged && !co_await m_suite.confirm("You have made changes in Build Parameters and this may takes some "
                                                "more time to rebuild Charts.\nAre you sure you want to Continue?"))
        co_return allowChanges(false);
    OKClicked = true;
    hide();
}

}
