#pragma once
// Records in the order of their adding, found by position (from 1) or by key (in any case).

#include <algorithm>
#include <string>
#include <vector>

#include "platform/text/Error.h"
#include "platform/text/Text.h"

namespace portfolio::broker {

template <class Record>
class ListOf
{
public:
    /// An empty key means none. A key that is in the list already is an error.
    void Add(Record item, std::string key = {})
    {
        if (Exists(key))
            throw Error(errors::duplicateKey, "The key \"" + key + "\" is in the list already.");
        m_items.push_back(std::move(item));
        m_keys.push_back(std::move(key));
    }
    int Count() const { return static_cast<int>(m_items.size()); }

    // A record that isn't there is an error.
    Record& Item(const auto& indexOrKey) { return *(m_items.begin() + offsetOf(indexOrKey)); }
    void Remove(const auto& indexOrKey)
    {
        const std::ptrdiff_t offset = offsetOf(indexOrKey);
        m_items.erase(m_items.begin() + offset);
        m_keys.erase(m_keys.begin() + offset);
    }

    bool Exists(std::string_view key) const { return find(key) != m_keys.end(); }

    auto begin() { return m_items.begin(); }
    auto end() { return m_items.end(); }

private:
    auto find(std::string_view key) const
    {
        return std::ranges::find_if(m_keys, [key](auto& own) { return !own.empty() && text::equalNoCase(own, key); });
    }
    std::ptrdiff_t offsetOf(int position) const
    {
        if (position < 1 || position > Count())
            throw Error(errors::outOfRange, "The list has no position " + std::to_string(position) + ".");
        return position - 1;
    }
    std::ptrdiff_t offsetOf(std::string_view key) const
    {
        const auto found = find(key);
        if (found == m_keys.end())
            throw Error(errors::invalidArgument, "The list has no key \"" + std::string(key) + "\".");
        return found - m_keys.begin();
    }

    std::vector<Record> m_items;
    std::vector<std::string> m_keys;
};

class ListOfString : public ListOf<std::string>
{
public:
    /// False for any key with a blank, since no symbol has one.
    bool Exists(std::string_view key) const { return !text::contains(key, " ") && ListOf::Exists(key); }
    std::string Join(std::string_view separator) { return text::join(std::vector(begin(), end()), separator); }
};

}
