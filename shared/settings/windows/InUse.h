#pragma once
// Whether somebody works with the suite. Its programs tell each other through the settings file, since the main one,
// which ends by itself when it is forgotten, takes all of them along.

#include <QObject>
#include <cstdint>

#include "platform/events/Clock.h"

class Suite;

/// Notes each minute in which the user pressed a key or clicked in this program's windows, or had an entry dialog open.
/// Each main() with windows has one.
class InUse : public QObject
{
public:
    explicit InUse(Suite& suite);

protected:
    bool eventFilter(QObject* receiver, QEvent* event) override;

private:
    void note();

    const Suite& m_suite;
    std::int64_t m_noted = 0;
    events::Timer m_dialogs;
};

/// Whether any program of the suite was used within the last hour.
bool isInUse(const Suite& suite);
