#include "platform/database/Database.h"

#include <csignal>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "platform/files/Files.h"
#include "platform/text/Error.h"
#include "testing/TestFolder.h"

namespace {

using database::Connection;
using database::Transaction;

constexpr std::string_view tables =
    "CREATE TABLE IF NOT EXISTS t (id INTEGER PRIMARY KEY, name TEXT COLLATE NOCASE, price REAL);";

class DatabaseTest : public testing::Test
{
protected:
    std::string names()
    {
        Connection other(path);
        auto row = other.query("SELECT group_concat(name) FROM t");
        row.next();
        return row.text(0);
    }
    static void add(Connection& db, const char* name) { db.execute("INSERT INTO t (name) VALUES (?)", {name}); }

    TestFolder folder;
    std::string path = folder / "my.mdb";
};

TEST_F(DatabaseTest, ValuesComeBackAsTheyWent)
{
    files::replace(path, "");
    Connection db(path, tables);
    const std::string odd = "D'Souza'); DROP TABLE t; -- ₹";
    auto insert = db.prepare("INSERT INTO t (name, price) VALUES (?, ?)");
    EXPECT_EQ(insert.run({odd, 100}), 1);
    insert.run({"Acc", nullptr});
    EXPECT_EQ(db.lastId(), 2);

    auto row = db.query("SELECT name, price FROM t WHERE name IN (?, ?) ORDER BY id", {odd, "ACC"});
    ASSERT_TRUE(row.next());
    EXPECT_EQ(row.text(0), odd);
    EXPECT_EQ(row.text(1), "100");
    ASSERT_TRUE(row.next());
    EXPECT_TRUE(row.isNull(1));
    EXPECT_EQ(row.text(1), "");
    EXPECT_FALSE(row.next());

    EXPECT_THROW(insert.run({"one value short"}), Error);
    EXPECT_THROW(db.execute("SELECT 1; DELETE FROM t"), Error);
}

TEST_F(DatabaseTest, OnlyWhatIsCommittedCounts)
{
    Connection db(path, tables);
    {
        Transaction outer(db);
        add(db, "kept");
        {
            Transaction inner(db);
            add(db, "given up");
        }
        outer.commit();
    }
    {
        Transaction outer(db);
        Transaction inner(db);
        add(db, "lost with the outer one");
        inner.commit();
    }
    EXPECT_EQ(names(), "kept");
}

TEST_F(DatabaseTest, AKillInTheMiddleChangesNothing)
{
    {
        Connection db(path, tables);
        add(db, "kept");
    }
    const auto killed = [&] {
        Connection db(path);
        db.execute("PRAGMA cache_size = 1"); // so that the file itself is written before the commit
        Transaction transaction(db);
        db.execute("DELETE FROM t");
        for (int i = 0; i < 5000; ++i)
            add(db, "half an import");
        std::raise(SIGKILL);
    };
    EXPECT_EXIT(killed(), testing::KilledBySignal(SIGKILL), "");
    EXPECT_EQ(names(), "kept");
}

TEST_F(DatabaseTest, ASecondWriterIsToldThatTheFileIsBusy)
{
    Connection first(path, tables);
    Transaction holding(first);
    Connection second(path, tables);
    EXPECT_THAT([&] { add(second, "x"); }, testing::ThrowsMessage<Error>(testing::HasSubstr("in use by another")));
}

TEST_F(DatabaseTest, AnotherKindOfFileStaysAsItIs)
{
    const std::string other(5000, 'x');
    files::replace(path, other);
    EXPECT_THROW(Connection(path, tables), Error);
    EXPECT_EQ(files::readBytes(path), other);
    EXPECT_THROW(Connection("", tables), Error);
}

TEST(ConnectionText, NamesItsFile)
{
    EXPECT_EQ(database::fileOf("Driver={A (*.mdb)};DBQ=/a b/x=1.mdb;Exclusive=1;"), "/a b/x=1.mdb");
    EXPECT_EQ(database::fileOf(" dbq = /x.db"), "/x.db");
    EXPECT_THROW(database::fileOf("DSN=prices;DBQ=;"), Error);
}

}
