#pragma once

#include <QComboBox>
#include <QPushButton>
#include <string>

#include "platform/desktop/ListView.h"
#include "platform/desktop/Window.h"
#include "shared/settings/windows/ColorSettings.h"

class QHBoxLayout;
class Suite;

/// Edits one section of the colours file, with a preview. Nothing is stored before OK or Set Default.
class frmFontColors : public desktop::Window
{
public:
    explicit frmFontColors(Suite& suite);

    void LoadMe(std::string section);
    bool OKClicked = false;

protected:
    void onLoad() override;

private:
    // The rows from the top down.
    QHBoxLayout* fontRow();
    void addPreview();
    QHBoxLayout* colorRow();
    QHBoxLayout* endRow();

    QPushButton* makeToggle(const char* caption, bool ColorSettings::*value);
    void LoadSettings(std::string_view section);
    void RefreshPreview();
    Task<void> PickColor(std::string caption, desktop::Color GridColors::*color);
    Task<void> storeAndClose();
    Task<void> setAsDefault();

    Suite& m_suite;
    std::string m_section;
    ColorSettings m_settings;
    QComboBox* cboFonts = nullptr;
    QComboBox* cboSize = nullptr;
    QPushButton* CBold = nullptr;
    QPushButton* CItalic = nullptr;
    QPushButton* CGridLines = nullptr;
    std::vector<QPushButton*> m_colorButtons; // in the order of colorChoices
    desktop::ListView* lv = nullptr;
    events::Tasks m_tasks;
};
