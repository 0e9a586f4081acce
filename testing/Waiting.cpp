#include "testing/Waiting.h"

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QTest>
#include <gtest/gtest.h>

bool waitFor(const std::function<bool()>& condition, std::source_location caller)
{
    for (QDeadlineTimer end(30000); !condition(); QTest::qWait(1)) {
        if (end.hasExpired()) {
            ADD_FAILURE_AT(caller.file_name(), int(caller.line())) << "Waited in vain";
            return false;
        }
    }
    QTest::qWait(1); // Lists settle from the event loop.
    return true;
}
