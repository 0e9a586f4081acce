#pragma once
// LibreOffice Calc, driven from outside:
//
//     spreadsheet::Office office(clock, config.foxDir(), spreadsheet::Whose::users);
//     spreadsheet::Book book = co_await office.open(path);
//     spreadsheet::Rows names = co_await book.read("View", {.row = 2, .column = 1}, 299, 1);
//
// Nothing blocks. A LibreOffice that is missing, gone, or silent for too long is an Error that a user can read.

#include <memory>

#include "platform/spreadsheet/Bridge.h"

class QTemporaryDir;

namespace spreadsheet {

/// The bridge program's file, in the folder that an `Office` is given.
inline constexpr const char* bridgeProgram = "tupka-calc";

/// From 1: B2 is {2, 2}.
struct Place {
    int row = 1;
    int column = 1;
};

/// An open workbook. Its `Office` outlives it. Names of sheets ignore case.
class Book
{
public:
    Book(Bridge& bridge, std::string path) : m_bridge(&bridge), m_path(std::move(path)) {}

    Task<std::vector<std::string>> sheets() const;
    Task<std::string> activeSheet() const;
    Task<void> activate(std::string sheet) const;

    static constexpr int toLastRow = 0;
    Task<Rows> read(std::string sheet, Place first, int rows, int columns) const;
    /// Rows of one length, of texts and numbers, in one step. A text stays a text, be it "=1+1"; formats stay too.
    Task<void> write(std::string sheet, Place first, Rows cells) const;

private:
    Bridge* m_bridge;
    std::string m_path;
};

enum class Whose {
    /// The LibreOffice that the user works in, started if need be. It stays when this program ends.
    users,
    /// A LibreOffice of the object's own, on an empty profile and without windows. It opens copies, runs no macros,
    /// follows no links, and ends with the `Office`.
    own,
};

class Office
{
public:
    Office(events::Clock& clock, const std::string& bridgeFolder, Whose whose);
    ~Office();

    Task<bool> isOpen(std::string path);
    /// The workbook, opened unless it is open.
    Task<Book> open(std::string path);

    /// Closes all spreadsheets without saving. Other documents stay; when there are none, LibreOffice ends. A
    /// LibreOffice that doesn't answer is killed if it was started here, else that is an error.
    Task<void> closeSpreadsheets();

    /// The process group of a LibreOffice that was started here and still runs, else 0.
    int started();

private:
    Task<void> reach();
    void start();
    void kill();

    events::Clock& m_clock;
    std::unique_ptr<QTemporaryDir> m_profile; // null for the user's
    const std::string m_pipe;
    int m_child = 0;
    bool m_childFailed = false;
    Bridge m_bridge;
};

}
