#include "platform/database/Database.h"

#include <sqlite3.h>

#include "platform/files/Files.h"
#include "platform/text/Error.h"
#include "platform/text/Magnitude.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"

namespace database {

namespace {

constexpr int patience = 3000; // milliseconds

[[noreturn]] void fail(sqlite3* db, const std::string& path)
{
    if (sqlite3_errcode(db) == SQLITE_BUSY)
        throw Error(busy, "The database " + path + " is in use by another program");
    throw Error(failed, "Database " + path + ": " + sqlite3_errmsg(db));
}

[[noreturn]] void fail(sqlite3* db)
{
    const char* path = sqlite3_db_filename(db, "main");
    fail(db, path ? path : "");
}

int bindValue(sqlite3_stmt* statement, int place, const Value& value)
{
    if (const auto* whole = std::get_if<std::int64_t>(&value.held))
        return sqlite3_bind_int64(statement, place, *whole);
    if (const auto* number = std::get_if<double>(&value.held))
        return sqlite3_bind_double(statement, place, *number);
    if (const auto* text = std::get_if<std::string>(&value.held))
        return sqlite3_bind_text64(statement, place, text->data(), text->size(), SQLITE_TRANSIENT, SQLITE_UTF8);
    return sqlite3_bind_null(statement, place);
}

}

std::string fileOf(std::string_view connectionText)
{
    for (const std::string_view part : text::split(connectionText, ";")) {
        const std::size_t equals = part.find('=');
        if (equals == part.npos || !text::equalNoCase(text::trim(part.substr(0, equals)), "DBQ"))
            continue;
        if (const std::string_view path = text::trim(part.substr(equals + 1)); !path.empty())
            return std::string(path);
    }
    throw Error(failed, "The connection text names no database file (DBQ=...)");
}

// --- Statement

Statement::Statement(sqlite3_stmt* statement) : m_statement(statement, sqlite3_finalize) {}

void Statement::bind(const Values& values)
{
    sqlite3_stmt* statement = m_statement.get();
    sqlite3_reset(statement);
    if (std::ssize(values) != sqlite3_bind_parameter_count(statement))
        throw Error(errors::invalidArgument, std::string("Wrong number of values for: ") + sqlite3_sql(statement));
    int place = 0;
    for (const Value& value : values)
        if (bindValue(statement, ++place, value) != SQLITE_OK)
            fail(sqlite3_db_handle(statement));
}

bool Statement::next()
{
    const int result = sqlite3_step(m_statement.get());
    if (result != SQLITE_ROW && result != SQLITE_DONE)
        fail(sqlite3_db_handle(m_statement.get()));
    return result == SQLITE_ROW;
}

int Statement::run(const Values& values)
{
    sqlite3* db = sqlite3_db_handle(m_statement.get());
    const std::int64_t before = sqlite3_total_changes64(db);
    bind(values);
    while (next()) {
    }
    return static_cast<int>(sqlite3_total_changes64(db) - before);
}

bool Statement::isNull(int column) const
{
    return sqlite3_column_type(m_statement.get(), column) == SQLITE_NULL;
}

std::int64_t Statement::whole(int column) const
{
    return sqlite3_column_int64(m_statement.get(), column);
}

double Statement::number(int column) const
{
    return text::withinBounds(sqlite3_column_double(m_statement.get(), column));
}

std::string Statement::text(int column) const
{
    if (sqlite3_column_type(m_statement.get(), column) == SQLITE_FLOAT)
        return text::fromNumber(number(column));
    const auto* bytes = reinterpret_cast<const char*>(sqlite3_column_text(m_statement.get(), column));
    return bytes ? std::string(bytes, static_cast<std::size_t>(sqlite3_column_bytes(m_statement.get(), column))) : "";
}

int Statement::columns() const
{
    return sqlite3_column_count(m_statement.get());
}

// --- Connection

Connection::Connection(const std::string& path, std::string_view tables) : m_db(nullptr, sqlite3_close_v2)
{
    // To SQLite, "", ":memory:" and "file:…" are no paths; it would keep the rows nowhere.
    const std::string file = files::find(path.starts_with('/') ? path : "./" + path);
    sqlite3* db = nullptr;
    const int result = sqlite3_open_v2(file.c_str(), &db, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE, nullptr);
    m_db.reset(db);
    if (result != SQLITE_OK)
        fail(db, path);
    sqlite3_busy_timeout(db, patience);

    if (!query("SELECT 1 FROM sqlite_schema").next() && !tables.empty()) {
        Transaction transaction(*this);
        script(std::string(tables));
        transaction.commit();
    } else {
        script(std::string(tables)); // This only reads when all tables are there.
    }
}

void Connection::script(const std::string& statements)
{
    if (sqlite3_exec(m_db.get(), statements.c_str(), nullptr, nullptr, nullptr) != SQLITE_OK)
        fail(m_db.get());
}

Statement Connection::prepare(std::string_view sql)
{
    sqlite3_stmt* compiled = nullptr;
    const char* end = nullptr;
    if (sqlite3_prepare_v2(m_db.get(), sql.data(), static_cast<int>(sql.size()), &compiled, &end) != SQLITE_OK)
        fail(m_db.get());
    Statement statement(compiled);
    if (!compiled || sql.find_first_not_of(" \t\r\n;", static_cast<std::size_t>(end - sql.data())) != sql.npos)
        throw Error(errors::invalidArgument, "Not one statement: " + std::string(sql));
    return statement;
}

Statement Connection::query(std::string_view sql, const Values& values)
{
    Statement statement = prepare(sql);
    statement.bind(values);
    return statement;
}

int Connection::execute(std::string_view sql, const Values& values)
{
    return prepare(sql).run(values);
}

std::int64_t Connection::lastId() const
{
    return sqlite3_last_insert_rowid(m_db.get());
}

// --- Transaction

Transaction::Transaction(Connection& connection)
    : m_connection(connection), m_inner(!sqlite3_get_autocommit(connection.m_db.get()))
{
    // IMMEDIATE takes the right to write now. A transaction that read first and wanted it later could be refused at
    // once, without waiting.
    m_connection.script(m_inner ? "SAVEPOINT part" : "BEGIN IMMEDIATE");
}

Transaction::~Transaction()
{
    if (!m_committed)
        sqlite3_exec(m_connection.m_db.get(), m_inner ? "ROLLBACK TO part; RELEASE part" : "ROLLBACK", nullptr, nullptr,
                     nullptr);
}

void Transaction::commit()
{
    m_connection.script(m_inner ? "RELEASE part" : "COMMIT");
    m_committed = true;
}

}
