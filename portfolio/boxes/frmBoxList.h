#pragma once

#include <QListWidget>

#include "platform/desktop/Window.h"
#include "portfolio/store/box.h"

namespace portfolio {

/// Lets the user pick a box.
class frmBoxList : public desktop::Window
{
public:
    void LoadList(std::vector<BoxEntry> boxes);
    /// The chosen box; nothing after Cancel or without a selection.
    std::optional<BoxEntry> picked() const;

    bool OKClicked = false;
    desktop::Control<QListWidget> List{*this};

protected:
    void onLoad() override;

private:
    std::vector<BoxEntry> m_boxes;
};

}
