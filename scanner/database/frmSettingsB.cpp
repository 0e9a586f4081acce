#include "scanner/database/frmSettingsB.h"

#include <QGridLayout>
#include <QLabel>
#include <ranges>

#include "platform/desktop/Controls.h"
#include "platform/desktop/DialogParts.h"
#include "scanner/database/DBIni.h"
#include "shared/settings/Suite.h"

using desktop::CheckBox2;

namespace scanner {

frmSettingsB::frmSettingsB(Suite& suite) : m_suite(suite)
{
    setCaption("DB - Settings");
    setFrame({.resizable = false, .taskbar = false});
    setTopMost(true);
}

void frmSettingsB::onLoad()
{
    QFont italic = body()->font();
    italic.setItalic(true);

    auto* boxes = desktop::inBold(new QWidget);
    auto* grid = new QGridLayout(boxes);
    grid->setContentsMargins(0, 0, 0, 0);
    grid->setHorizontalSpacing(20);
    grid->addWidget(new QLabel(QStringLiteral("DB Update")), 0, 0);
    grid->addWidget(new QLabel(QStringLiteral("Build Excel")), 0, 1);
    for (const BarFrame& frame : std::views::reverse(chartFrames)) {
        const int row = frame.settingsRow;
        makeRow(frame);
        grid->addWidget(chkUpdateDB[row], row + 1, 0);
        grid->addWidget(chkBuildOxa[row], row + 1, 1);
    }

    auto* cmdOK = desktop::newButton("&OK", [this] { save(); });
    auto* cmdCancel = desktop::newButton("&Cancel", [this] { hide(); });
    auto* notes = new QLabel(QStringLiteral("1. DB Update helps to load Bar Chart faster\n"
                                            "2. Build Excel helps to load Excel Chart Faster\n"
                                            "3. Build Excel helps to Scan faster\n"
                                            "4. If DB Updated then only Build Excel Possible\n"
                                            "5. Select options you mostly use to save space and time"));
    notes->setFont(italic);
    QVBoxLayout* layout = desktop::dialogLayout(*this);
    layout->addWidget(boxes);
    layout->addLayout(desktop::buttonRow({cmdOK, cmdCancel}));
    layout->addWidget(notes);

    setDefaultButton(cmdCancel);
    setCancelButton(cmdCancel);
}

bool frmSettingsB::isOffered(const BarFrame& frame) const
{
    return m_suite.config.useYahoo || !isIntraday(frame.interval);
}

void frmSettingsB::makeRow(const BarFrame& frame)
{
    auto* update = chkUpdateDB[frame.settingsRow] = new CheckBox2(intervalText(frame.interval));
    auto* build = chkBuildOxa[frame.settingsRow] = new CheckBox2(intervalText(frame.interval));
    for (CheckBox2* box : {update, build}) {
        box->MouseEntryBackground = desktop::rgb(255, 255, 128);
        box->setEnabled(isOffered(frame));
    }
    const DBIni ini(m_suite);
    update->Selected(isOffered(frame) && ini.updates(frame));
    build->Selected(update->Selected() && ini.builds(frame));

    // Nothing is built that isn't updated.
    update->onClick = [=] { build->Selected(build->Selected() && update->Selected()); };
    build->onClick = [=] { update->Selected(update->Selected() || build->Selected()); };
}

void frmSettingsB::save()
{
    files::IniEntries entries;
    for (const BarFrame& frame : databaseFrames) {
        if (!isOffered(frame))
            continue;
        entries.emplace_back(DBIni::updateKey(frame), chkUpdateDB[frame.settingsRow]->Selected() ? "1" : "0");
        entries.emplace_back(DBIni::buildKey(frame), chkBuildOxa[frame.settingsRow]->Selected() ? "1" : "0");
    }
    entries.emplace_back(DBIni::confirmed, "1");
    DBIni(m_suite).store(entries);
    hide();
}

}
