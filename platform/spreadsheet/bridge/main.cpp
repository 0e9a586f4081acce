// tupka-calc PIPE [unseen]: carries out the requests of its standard input (Wire.h) in the LibreOffice that listens on
// that pipe. Its calls block for as long as LibreOffice likes; `Office` ends it when that is too long, and starts
// another. So no request relies on an earlier one.

#include <chrono>
#include <cmath>
#include <csignal>
#include <cstdio>
#include <filesystem>
#include <stdexcept>
#include <thread>

#include <sys/stat.h>
#include <unistd.h>

#include <com/sun/star/beans/XPropertySet.hpp>
#include <com/sun/star/bridge/BridgeFactory.hpp>
#include <com/sun/star/bridge/UnoUrlResolver.hpp>
#include <com/sun/star/connection/NoConnectException.hpp>
#include <com/sun/star/container/XEnumerationAccess.hpp>
#include <com/sun/star/container/XNamed.hpp>
#include <com/sun/star/document/MacroExecMode.hpp>
#include <com/sun/star/document/UpdateDocMode.hpp>
#include <com/sun/star/frame/XComponentLoader.hpp>
#include <com/sun/star/frame/XDesktop.hpp>
#include <com/sun/star/frame/XModel.hpp>
#include <com/sun/star/lang/DisposedException.hpp>
#include <com/sun/star/sheet/CellFlags.hpp>
#include <com/sun/star/sheet/XCellRangeAddressable.hpp>
#include <com/sun/star/sheet/XCellRangeData.hpp>
#include <com/sun/star/sheet/XCellRangesQuery.hpp>
#include <com/sun/star/sheet/XSheetCellCursor.hpp>
#include <com/sun/star/sheet/XSheetCellRanges.hpp>
#include <com/sun/star/sheet/XSpreadsheet.hpp>
#include <com/sun/star/sheet/XSpreadsheetDocument.hpp>
#include <com/sun/star/sheet/XSpreadsheetView.hpp>
#include <com/sun/star/sheet/XUsedAreaCursor.hpp>
#include <com/sun/star/task/XInteractionHandler.hpp>
#include <com/sun/star/util/Date.hpp>
#include <com/sun/star/util/XCloseable.hpp>
#include <cppuhelper/bootstrap.hxx>
#include <osl/file.hxx>
#include <rtl/bootstrap.hxx>

#include "platform/spreadsheet/Wire.h"

namespace {

using namespace com::sun::star;
using namespace spreadsheet;
using rtl::OUString;
using uno::Any;
using uno::Reference;
using uno::Sequence;
using wire::Call;

using Document = Reference<sheet::XSpreadsheetDocument>;
using Sheet = Reference<sheet::XSpreadsheet>;

OUString wide(const std::string& text)
{
    return {text.data(), sal_Int32(text.size()), RTL_TEXTENCODING_UTF8};
}

std::string utf8(const OUString& text)
{
    const rtl::OString bytes = rtl::OUStringToOString(text, RTL_TEXTENCODING_UTF8);
    return {bytes.getStr(), std::size_t(bytes.getLength())};
}

template <class Interface, class Object>
Reference<Interface> as(const Object& object)
{
    return {object, uno::UNO_QUERY_THROW};
}

bool isFile(const Document& document, const std::string& path)
{
    OUString own;
    std::error_code notThere;
    osl::FileBase::getSystemPathFromFileURL(as<frame::XModel>(document)->getURL(), own);
    return utf8(own) == path || std::filesystem::equivalent(utf8(own), path, notThere);
}

/// Whether LibreOffice's pipe is there. It is a file in a folder where any user may be the first to make one of that
/// name, and would then be told all that is meant for LibreOffice: so a file of another user is an error. Nobody else
/// can replace a file of this user's.
bool isThere(const std::string& pipe)
{
    const std::string path = "/tmp/OSL_PIPE_" + std::to_string(getuid()) + "_" + pipe;
    struct stat file;
    if (lstat(path.c_str(), &file) != 0)
        return false;
    if (file.st_uid != getuid())
        throw std::runtime_error("Another user of this computer has taken LibreOffice's place: " + path +
                                 " doesn't belong to you.");
    return true;
}

/// From 0, as UNO counts.
struct Place {
    int row, column;
};

Rows readBlock(const Document& document, const Sheet& sheet, Place first, int rows, int columns)
{
    if (rows == 0) {
        const auto cursor = as<sheet::XUsedAreaCursor>(sheet->createCursor());
        cursor->gotoEndOfUsedArea(false);
        rows = as<sheet::XCellRangeAddressable>(cursor)->getRangeAddress().EndRow + 1 - first.row;
    }
    if (rows < 1)
        return {};
    const auto range =
        sheet->getCellRangeByPosition(first.column, first.row, first.column + columns - 1, first.row + rows - 1);
    Rows block;
    for (const Sequence<Any>& values : as<sheet::XCellRangeData>(range)->getDataArray()) {
        Row& row = block.emplace_back();
        for (const Any& value : values)
            row.push_back(value.has<double>()     ? Cell(value.get<double>())
                          : value.has<OUString>() ? Cell(utf8(value.get<OUString>()))
                                                  : Cell(Faulty()));
    }

    // A date is a number of days in a format; from which day they count is the workbook's choice.
    using namespace std::chrono;
    const auto zero = as<beans::XPropertySet>(document)->getPropertyValue("NullDate").get<util::Date>();
    const local_days dayZero(year(zero.Year) / zero.Month / zero.Day);
    const auto dates = as<sheet::XCellRangesQuery>(range)->queryContentCells(sheet::CellFlags::DATETIME);
    for (const table::CellRangeAddress& area : dates->getRangeAddresses()) {
        for (int row = area.StartRow; row <= area.EndRow; ++row) {
            for (int column = area.StartColumn; column <= area.EndColumn; ++column) {
                Cell& cell = block.at(row - first.row).at(column - first.column);
                if (const auto* count = std::get_if<double>(&cell); count && std::abs(*count) < 3e6)
                    cell = Moment(dayZero + seconds(std::llround(*count * 86400)));
            }
        }
    }
    return block;
}

void writeBlock(const Sheet& sheet, Place first, const Rows& block)
{
    const auto rows = sal_Int32(block.size());
    const auto columns = sal_Int32(block.at(0).size());
    Sequence<Sequence<Any>> values(rows);
    for (Sequence<Any>* line = values.getArray(); const Row& row : block) {
        *line = Sequence<Any>(sal_Int32(row.size()));
        for (Any* value = line++->getArray(); const Cell& cell : row)
            *value++ = std::holds_alternative<double>(cell) ? Any(std::get<double>(cell))
                                                            : Any(wide(std::get<std::string>(cell)));
    }
    const auto range =
        sheet->getCellRangeByPosition(first.column, first.row, first.column + columns - 1, first.row + rows - 1);
    try {
        as<sheet::XCellRangeData>(range)->setDataArray(values); // takes no text for a formula
    } catch (const lang::DisposedException&) {
        throw;
    } catch (const uno::RuntimeException&) {
        throw std::runtime_error("The cells can't be written: the sheet is protected, or the workbook read-only.");
    }
}

class Bridge
{
public:
    Bridge(std::string pipe, bool unseen) : m_pipe(std::move(pipe)), m_unseen(unseen) {}

    std::string reply(const wire::Message& request)
    {
        std::string error;
        try {
            return wire::encode({}, carryOut(request));
        } catch (const lang::DisposedException&) {
            forget();
            error = notRunning;
        } catch (const uno::Exception& failure) {
            forget();
            error = "LibreOffice refused: " + utf8(failure.Message);
        } catch (const std::exception& failure) {
            error = failure.what();
        }
        return wire::encode({error}, {});
    }

    /// Ends a LibreOffice that no user sees, since nobody else would.
    void leave()
    {
        try {
            if (m_unseen && isReached())
                quit();
        } catch (const std::runtime_error&) { // The pipe is another user's, who can end what listens there.
        }
    }

private:
    static constexpr const char* notRunning = "LibreOffice is no longer running.";

    Rows carryOut(const wire::Message& request)
    {
        auto word = [&](std::size_t place) { return std::get<std::string>(request.head.at(place)); };
        auto number = [&](std::size_t place) { return int(std::get<double>(request.head.at(place))); };
        const auto call = Call(number(0));
        if (call == Call::reach)
            return Rows(isReached() ? 1 : 0);
        if (!m_desktop.is() && !isReached())
            throw std::runtime_error(notRunning);

        switch (call) {
        case Call::isOpen:
            if (!m_unseen) // whose copies have no path of their own
                m_workbook.clear();
            return Rows(find(word(1)).is() ? 1 : 0);
        case Call::open:
            open(word(1));
            break;
        case Call::closeSpreadsheets:
            for (const Document& document : spreadsheets())
                as<util::XCloseable>(document)->close(true);
            break;
        case Call::quitIfIdle:
            if (!m_desktop->getComponents()->createEnumeration()->hasMoreElements())
                quit();
            break;
        case Call::sheets: {
            Row names;
            for (const OUString& name : workbook(word(1))->getSheets()->getElementNames())
                names.push_back(utf8(name));
            return {names};
        }
        case Call::activeSheet:
            return {{utf8(as<container::XNamed>(view(word(1))->getActiveSheet())->getName())}};
        case Call::activate:
            view(word(1))->setActiveSheet(sheetOf(workbook(word(1)), word(2)));
            break;
        case Call::read: {
            const Document document = workbook(word(1));
            return readBlock(document, sheetOf(document, word(2)), {number(3) - 1, number(4) - 1}, number(5),
                             number(6));
        }
        case Call::write:
            writeBlock(sheetOf(workbook(word(1)), word(2)), {number(3) - 1, number(4) - 1}, request.rows);
            break;
        case Call::reach:
            break;
        }
        return {};
    }

    bool isReached()
    {
        if (!m_local.is()) {
            rtl::Bootstrap::set("URE_MORE_TYPES", "file://" OFFICE "/program/types/offapi.rdb");
            m_local = cppu::defaultBootstrap_InitialComponentContext("file://" OFFICE "/program/unorc");
        }
        try {
            if (!m_desktop.is() && isThere(m_pipe)) {
                const OUString address = wide("uno:pipe,name=" + m_pipe + ";urp;StarOffice.ComponentContext");
                m_remote = as<uno::XComponentContext>(bridge::UnoUrlResolver::create(m_local)->resolve(address));
                m_desktop = service<frame::XDesktop>("com.sun.star.frame.Desktop");
            }
            if (m_desktop.is()) {
                m_desktop->getComponents();
                return true;
            }
        } catch (const uno::Exception&) { // LibreOffice doesn't listen yet, or has just ended.
        }
        forget();
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        return false;
    }

    void forget()
    {
        m_workbook.clear();
        m_desktop.clear();
        m_remote.clear();
    }

    /// A message that reaches LibreOffice while it ends can make it wait for itself for ever. Releasing its objects
    /// sends such messages too, so they are kept until it has closed the connection.
    void quit()
    {
        try {
            if (m_desktop->terminate()) {
                const auto bridges = bridge::BridgeFactory::create(m_local);
                for (int pauses = 0; bridges->getExistingBridges().hasElements() && pauses < 1000; ++pauses)
                    std::this_thread::sleep_for(std::chrono::milliseconds(10));
            }
        } catch (const uno::RuntimeException&) { // LibreOffice ended before its reply was out.
        }
        forget();
    }

    template <class Interface>
    Reference<Interface> service(const char* name)
    {
        return as<Interface>(m_remote->getServiceManager()->createInstanceWithContext(wide(name), m_remote));
    }

    void open(const std::string& path)
    {
        std::vector<beans::PropertyValue> options;
        auto set = [&options](const char* name, auto value) {
            options.emplace_back(wide(name), 0, Any(value), beans::PropertyState_DIRECT_VALUE);
        };
        if (m_unseen) {
            set("MacroExecutionMode", document::MacroExecMode::NEVER_EXECUTE);
            set("UpdateDocMode", document::UpdateDocMode::NO_UPDATE);
            set("AsTemplate", true); // a copy: the file is neither locked nor written, and may be open elsewhere
        } else {
            set("MacroExecutionMode", document::MacroExecMode::USE_CONFIG);
            set("UpdateDocMode", document::UpdateDocMode::ACCORDING_TO_CONFIG);
            set("InteractionHandler", service<task::XInteractionHandler>("com.sun.star.task.InteractionHandler"));
        }
        OUString url;
        osl::FileBase::getFileURLFromSystemPath(wide(std::filesystem::absolute(path)), url);
        Reference<lang::XComponent> loaded;
        try {
            loaded = as<frame::XComponentLoader>(m_desktop)->loadComponentFromURL(
                url, "_blank", 0, Sequence(options.data(), sal_Int32(options.size())));
        } catch (const lang::IllegalArgumentException&) { // No file of a kind that it knows.
        }
        m_workbook.set(loaded, uno::UNO_QUERY);
        m_path = path;
        if (m_workbook.is())
            return;
        if (loaded.is())
            as<util::XCloseable>(loaded)->close(true);
        throw std::runtime_error("LibreOffice can't open " + path + " as a workbook.");
    }

    std::vector<Document> spreadsheets()
    {
        std::vector<Document> found;
        for (auto each = m_desktop->getComponents()->createEnumeration(); each->hasMoreElements();)
            if (Document document(each->nextElement(), uno::UNO_QUERY); document.is())
                found.push_back(document);
        return found;
    }

    /// The open workbook of a path. That of the last request stays the one of its path, also when the user has saved it
    /// under another.
    Document find(const std::string& path)
    {
        for (const Document& document : spreadsheets()) {
            if ((path == m_path && document == m_workbook) || isFile(document, path)) {
                m_path = path;
                return m_workbook = document;
            }
        }
        return {};
    }

    Document workbook(const std::string& path)
    {
        const Document document = find(path);
        if (!document.is())
            throw std::runtime_error("The workbook is no longer open.");
        return document;
    }

    Reference<sheet::XSpreadsheetView> view(const std::string& path)
    {
        const Reference<sheet::XSpreadsheetView> view(as<frame::XModel>(workbook(path))->getCurrentController(),
                                                      uno::UNO_QUERY);
        if (!view.is())
            throw std::runtime_error("The workbook shows no sheet. Is its print preview open?");
        return view;
    }

    static Sheet sheetOf(const Document& document, const std::string& name)
    {
        const auto sheets = document->getSheets();
        if (!sheets->hasByName(wide(name)))
            throw std::runtime_error("The workbook has no sheet \"" + name + "\".");
        return as<sheet::XSpreadsheet>(sheets->getByName(wide(name)));
    }

    const std::string m_pipe;
    const bool m_unseen;
    Reference<uno::XComponentContext> m_local;
    Reference<uno::XComponentContext> m_remote;
    Reference<frame::XDesktop> m_desktop;
    Document m_workbook;
    std::string m_path;
};

}

int main(int argc, char** argv)
{
    if (argc < 2)
        return 2;
    std::signal(SIGPIPE, SIG_IGN); // LibreOffice may end in the middle of a call.
    Bridge bridge(argv[1], argc > 2 && argv[2] == wire::unseen);
    std::string arrived;
    char piece[1 << 16];
    for (ssize_t size; (size = read(STDIN_FILENO, piece, sizeof piece)) > 0;) {
        arrived.append(piece, std::size_t(size));
        while (const auto request = wire::takeMessage(arrived)) {
            const std::string reply = bridge.reply(*request);
            std::fwrite(reply.data(), 1, reply.size(), stdout);
            std::fflush(stdout);
        }
    }
    bridge.leave();
    _exit(0); // UNO's threads are not made to be joined.
}
