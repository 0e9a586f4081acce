#pragma once
// The note: a stock's name, price and change on a plate without a border, above all other windows.

#include "platform/desktop/Window.h"
#include "platform/http/Client.h"
#include "stickynote/Note.h"

class QLabel;
class Suite;

class frmSticky : public desktop::Window
{
public:
    /// The settings file keeps the layout for the notes that are started later.
    frmSticky(Note note, Suite& suite);

    bool isRefreshing() const { return !m_tasks.idle(); }

    QLabel* lblName = nullptr;
    QLabel* lblPrice = nullptr;
    QLabel* lblChange = nullptr;

protected:
    void onLoad() override;
    void onKeyDown(desktop::Key& key) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;

private:
    enum class Layout { vertical, horizontal };

    /// Whether the note takes newer prices. Otherwise it keeps the one that it came with, which after the close is
    /// white too if it is the day's last.
    bool followsPrice() const { return m_note.refreshON || m_note.opening > 0; }
    Task<void> refresh();
    Task<bool> isOfToday();
    /// A price that is not the present one is shown in grey.
    void showPrice(bool isPresent);
    void changeTextSize(int points);
    void chooseLayout(Layout layout);
    void ArrangeLabels();
    void placeAtMouse();

    Note m_note;
    Suite& m_suite;
    http::Client m_client;
    Layout m_layout = Layout::horizontal;
    QPoint m_grip; // where the mouse holds the note
    events::Timer m_timer;
    events::Tasks m_tasks;
};
