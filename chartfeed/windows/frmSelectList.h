#pragma once
// The picker for stocks that the snapshot window doesn't list yet.

#include "platform/desktop/Window.h"

class Scripts;
class Suite;

namespace chartfeed {

class FeedList;
class NameList;

class frmSelectList : public desktop::Window
{
public:
    explicit frmSelectList(Suite& suite) : m_suite(suite) {}

    void LoadStockList(const Scripts& scripts, const FeedList& listed);
    bool OKPressed = false;
    desktop::Control<NameList> lv{*this};

protected:
    void onLoad() override;

private:
    Suite& m_suite;
};

}
