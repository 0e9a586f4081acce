#pragma once
// A database in one file.
//
//     database::Connection db(path, "CREATE TABLE IF NOT EXISTS trades (iname TEXT COLLATE NOCASE, price REAL);");
//     database::Transaction transaction(db);
//     database::Statement insert = db.prepare("INSERT INTO trades VALUES (?, ?)");
//     for (const Trade& trade : trades)
//         insert.run({trade.iname, trade.price});
//     transaction.commit();
//
//     for (auto row = db.query("SELECT price FROM trades WHERE iname = ?", {name}); row.next();)
//         use(row.number(0));
//
// Every failure is an Error that names the file.

#include <concepts>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

struct sqlite3;
struct sqlite3_stmt;

namespace database {

/// The numbers of its errors.
inline constexpr int failed = 3000;
inline constexpr int busy = 3045; // another program held the file for too long

/// What stands for a "?" of a statement.
struct Value {
    Value(std::nullptr_t = nullptr) {}
    Value(std::integral auto whole) : held(static_cast<std::int64_t>(whole)) {}
    Value(double number) : held(number) {}
    Value(std::string text) : held(std::move(text)) {}
    Value(std::string_view text) : held(std::string(text)) {}
    Value(const char* text) : held(std::string(text)) {}

    std::variant<std::monostate, std::int64_t, double, std::string> held;
};
using Values = std::vector<Value>;

/// The file that a connection text names behind "DBQ="; an error when it names none.
std::string fileOf(std::string_view connectionText);

/// A compiled statement, to be run any number of times.
class Statement
{
public:
    /// Starts it anew, with one value for each "?".
    void bind(const Values& values);
    /// Goes to the next row of the result, at first to the first; false when there is none.
    bool next();
    /// Runs it to its end. Returns how many rows it inserted, changed or deleted.
    int run(const Values& values = {});

    // The current row, by columns from 0. A null is 0, or the empty text.
    bool isNull(int column) const;
    std::int64_t whole(int column) const;
    double number(int column) const;
    std::string text(int column) const; // numbers as the suite writes them
    int columns() const;

private:
    friend class Connection;
    explicit Statement(sqlite3_stmt* statement);

    std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)> m_statement;
};

class Connection
{
public:
    /// Opens the file, or makes it. `tables` holds statements of the form "CREATE … IF NOT EXISTS …;", by which an
    /// empty file gets its tables. A file that is no database is an error, and stays as it is.
    explicit Connection(const std::string& path, std::string_view tables = {});

    // Each takes exactly one statement.
    Statement prepare(std::string_view sql);
    Statement query(std::string_view sql, const Values& values = {}); // ready for `next`
    int execute(std::string_view sql, const Values& values = {});     // as `Statement::run`

    /// The key that the database gave the row inserted last.
    std::int64_t lastId() const;

private:
    friend class Transaction;
    void script(const std::string& statements);

    std::unique_ptr<sqlite3, int (*)(sqlite3*)> m_db;
};

/// All that is written while it lives happens with `commit`, or not at all: also when the program is killed. A
/// transaction inside another one can be given up alone, and counts only when the outer one is committed.
class Transaction
{
public:
    explicit Transaction(Connection& connection);
    ~Transaction();
    Transaction(const Transaction&) = delete;
    Transaction& operator=(const Transaction&) = delete;

    void commit();

private:
    Connection& m_connection;
    const bool m_inner;
    bool m_committed = false;
};

}
