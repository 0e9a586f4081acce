#pragma once
// A window of conditions to click on: the daily ones beside the weekly ones, and some entries across both below them.
// It keeps no choice of its own: it asks which entries are chosen, and tells which one was clicked.

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "main/MarketWatch.h"
#include "platform/desktop/Window.h"

class QLabel;

class LabelPicker : public desktop::Window
{
public:
    /// The entry of that number.
    QLabel* Filter(int number) const { return m_entries.at(number); }
    /// To be called when the choice has changed.
    void RefreshSelection();

    /// A column's title was clicked.
    std::function<void(Period)> onPeriod = [](Period) {};

    /// "  5. MACD  - Call Buy"
    static std::string numbered(int row, std::string_view caption);

protected:
    struct Entry {
        int number;
        std::string caption;
        std::string_view toolTip;
        double gapAbove = 0; // twips
    };
    struct Column {
        std::string_view title;
        std::vector<Entry> entries;
    };
    struct Size {
        double columnWidth; // twips
        double entryHeight;
        int fontSize;
    };
    /// To be called in `onLoad`. The last entry below removes all others, and so does Ctrl+R.
    void layOut(const Size& size, const Column& daily, const Column& weekly, const std::vector<Entry>& below);

    virtual bool isChosen(int number) const = 0;
    virtual void pick(int number) = 0;

    void onKeyDown(desktop::Key& key) override;
    bool eventFilter(QObject* object, QEvent* event) override;

private:
    QLabel* makeTitle(std::string_view caption, std::string_view toolTip, const Size& size);
    QLabel* makeEntry(const Entry& entry, const Size& size);

    std::map<int, QLabel*> m_entries;
    QLabel* m_dailyTitle = nullptr;
    QLabel* m_weeklyTitle = nullptr;
    int m_removeAll = 0;
    const QObject* m_hovered = nullptr;
};
