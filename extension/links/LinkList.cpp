#include "extension/links/LinkList.h"

#include <QRandomGenerator>

#include "extension/common/Server.h"
#include "platform/files/Files.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "shared/settings/Suite.h"

namespace extension {

namespace {

constexpr std::string_view copyName = "links.txt";

LinkList read(std::string_view file)
{
    LinkList list{.isServers = true};
    for (const std::string_view line : files::linesIn(file, files::EmptyLines::skip)) {
        const std::vector<std::string_view> fields = text::split(line, fieldSeparator);
        if (fields.size() >= 3)
            list.links.push_back(
                {text::whole(text::leadingNumber(fields[0])), std::string(fields[1]), std::string(fields[2])});
        list.isServers &= fields.size() == 3;
    }
    return list;
}

std::string pairs(std::string start, std::string_view between, const std::vector<std::string>& elements)
{
    for (std::size_t i = 0; i < elements.size(); ++i)
        start.append(i == 0 ? "" : i % 2 ? " = " : between).append(elements[i]);
    return start;
}

std::string insertStatement(const Link& link)
{
    return "insert into links (link, text) " + SQLValues({quoted(link.link), quoted(link.text)});
}

}

Task<LinkList> fetchLinks(Suite& suite)
{
    try {
        const std::string query = "y=" + text::fromNumber(QRandomGenerator::global()->generateDouble());
        const std::string reply = co_await fetchPage(suite, "getlinks.php", query, 20);
        LinkList list = read(reply);
        list.isServers &= !list.links.empty(); // A server in trouble sends nothing, too.
        if (text::trim(reply).empty() || !list.links.empty()) {
            keepCopy(suite, copyName, reply);
            co_return list;
        }
    } catch (const Error&) {
    }
    co_return LinkList{read(files::readOrEmpty(suite.config.fireDir() + std::string(copyName))).links};
}

std::string SQLValues(const std::vector<std::string>& values)
{
    return " values(" + text::join(values, ", ") + ");";
}

std::string SQLSet(const std::vector<std::string>& namesAndValues)
{
    return pairs(" set ", ", ", namesAndValues);
}

std::string SQLWhere(const std::vector<std::string>& namesAndValues)
{
    return pairs(" where ", " and ", namesAndValues);
}

Link asStored(Link link)
{
    for (std::string* field : {&link.link, &link.text})
        *field = withoutSeparator(std::string(text::trim(*field)));
    if (link.link.ends_with('~')) // It would run into the separator, and come back at the text's beginning.
        link.link.replace(link.link.size() - 1, 1, "%7E");
    return link;
}

std::string saveStatement(const Link& link)
{
    if (link.id == 0)
        return insertStatement(link);
    return "update links " + SQLSet({"text", quoted(link.text), "link", quoted(link.link)}) +
           SQLWhere({"id", std::to_string(link.id)});
}

std::string deleteStatement(const Link& link)
{
    return "delete from links" + SQLWhere({"id", std::to_string(link.id)});
}

std::string replaceAllStatements(const std::vector<Link>& links)
{
    std::string statements = "truncate table links;";
    for (const Link& link : links)
        statements += " " + insertStatement(link);
    return statements;
}

}
