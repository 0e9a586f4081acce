#pragma once
// A check box for long rows of choices: the whole line takes the click, and its colours tell at a glance what is
// selected and where the mouse or the keyboard is.

#include <QCheckBox>
#include <functional>
#include <string>
#include <string_view>

#include "platform/desktop/Colors.h"
#include "platform/desktop/Keys.h"

namespace desktop {

/// Font and tool tip are set as for any widget.
class CheckBox2 : public QCheckBox
{
public:
    enum class Effect { mouseMove, none };
    explicit CheckBox2(std::string_view text = {}, Effect effect = Effect::mouseMove, QWidget* parent = nullptr);

    bool Selected() const { return isChecked(); }
    void Selected(bool selected); // raises no event
    std::string Text() const;
    void Text(std::string_view text); // "&" is a letter like others
    /// Whether the mouse, the keyboard and the selection change the background.
    bool MouseMoveEffect() const { return m_effect == Effect::mouseMove; }

    // Backgrounds; noColor is the window's own, so that it fits the light look and the dark one.
    Color SelectedBackGround = rgb(255, 255, 0);
    Color MouseEntryBackground = rgb(255, 255, 192);
    Color MouseExitBackGround = noColor;
    Color BackColor() const { return m_backColor; } // the one that shows now
    void BackColor(Color color);

    // The box calls these itself when the mouse or the keyboard comes and goes.
    void MouseEnter();
    void MouseExit();

    std::function<void()> onClick;           // the user changed Selected
    std::function<void(Key& key)> onKeyDown; // before the box uses the key
    std::function<void()> onMouseMove;

protected:
    bool event(QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    bool hitButton(const QPoint& position) const override { return rect().contains(position); }

private:
    Effect m_effect;
    Color m_backColor = noColor;
    bool m_hovered = false;
};

}
