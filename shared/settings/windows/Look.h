#pragma once
// How everything around the lists looks: menus, buttons, dialogs; and how open windows learn of another theme.

#include <QFileSystemWatcher>
#include <functional>

class QWidget;
class Suite;

/// Gives all windows of the program dark colours when the market watch has a dark background, else light ones.
void ApplyLook(const Suite& suite);
bool isLookDark();

/// Applies the look, and again whenever any program has changed the colours file. Each main() with windows has one.
class Look
{
public:
    explicit Look(const Suite& suite);

private:
    void watch();
    void follow();

    const Suite& m_suite;
    QFileSystemWatcher m_watcher;
};

/// For what the palette doesn't colour: calls `changed` after each change of the colours file, as long as `widget`
/// lives. The change may concern another window.
void whenColorsChange(QWidget& widget, std::function<void()> changed);
