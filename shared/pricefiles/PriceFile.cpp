#include "shared/pricefiles/PriceFile.h"

#include <algorithm>

#include "platform/files/Files.h"

PriceFile::PriceFile(const std::string& path) : m_text(files::read(path)), m_rest(m_text) {}

const dRow* PriceFile::next()
{
    while (!m_rest.empty()) {
        const std::size_t end = std::min(m_rest.find('\n'), m_rest.size());
        m_line = m_rest.substr(0, end);
        m_rest.remove_prefix(std::min(end + 1, m_rest.size()));
        if (m_line.ends_with('\r'))
            m_line.remove_suffix(1);
        if (m_line.empty())
            continue;
        m_row = dRow::strict(m_line);
        return &m_row;
    }
    return nullptr;
}
