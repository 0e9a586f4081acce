#pragma once
// A list of stock names in which a click may mark one: blue and bold.

#include "platform/desktop/ListView.h"

namespace chartfeed {

inline constexpr desktop::Color grey = desktop::rgb(128, 128, 128);

/// Its one column is as wide as the list.
class NameList : public desktop::ListView
{
public:
    NameList();
    /// No window of the feed lets the user choose colours: its lists look like the market watch.
    static constexpr const char* colorsOf = "frmGoogle";

    std::vector<std::string> names(const std::function<bool(const desktop::ListRow&)>& which = {}) const;
    void markOnClick(desktop::Color marked, desktop::Color unmarked);
    static bool isMarked(const desktop::ListRow& row) { return row.tag == "1"; }

protected:
    void resizeEvent(QResizeEvent* event) override;
};

}
