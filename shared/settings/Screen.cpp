#include "shared/settings/Screen.h"

namespace {

class NoWindow final : public LoadingWindow
{
    void text(std::string_view) override {}
};

}

Task<bool> QuietScreen::ask(MessageBox box)
{
    co_return box.secondButton.empty();
}

std::unique_ptr<LoadingWindow> QuietScreen::loading(std::string_view, int, int)
{
    return std::make_unique<NoWindow>();
}
