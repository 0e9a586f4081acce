#pragma once
// What the shared services show to the user: a question or a notice, and the small window of a long task. A program
// with windows installs its own `Screen` in the Suite; one without, and most tests, keep the quiet one.

#include <memory>
#include <string>
#include <string_view>

#include "platform/events/Task.h"

inline constexpr const char* messageTitle = "Brackmoor - Message";

/// A box with a text and one or two buttons.
struct MessageBox {
    std::string text;         // lines end with '\n'
    std::string firstButton;  // "&" marks the letter that presses it
    std::string secondButton; // empty: a notice with one button
    std::string title;
    bool secondIsDefault = false;
    int seconds = 0; // after which the first button presses itself; 0 is never
};

/// The small window of a long task. It stays on the screen until it is destroyed.
class LoadingWindow
{
public:
    virtual ~LoadingWindow() = default;
    virtual void text(std::string_view message) = 0;
};

class Screen
{
public:
    virtual ~Screen() = default;

    /// True for the first button, also when the time ran out.
    virtual Task<bool> ask(MessageBox box) = 0;

    /// Positions are in twips; 0 is centred, or the window's own place.
    virtual std::unique_ptr<LoadingWindow> loading(std::string_view message, int left, int top) = 0;
};

/// Shows nothing. A notice counts as read, a question as answered with its second button.
class QuietScreen final : public Screen
{
public:
    Task<bool> ask(MessageBox box) override;
    std::unique_ptr<LoadingWindow> loading(std::string_view message, int left, int top) override;
};
