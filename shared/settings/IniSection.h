#pragma once
// One section of a settings file, for whoever wants several of its keys: `Common::ReadIniValue` looks at the disk for
// each of them. What can't be read is missing.

#include <algorithm>
#include <string>
#include <string_view>

#include "platform/files/IniFile.h"
#include "platform/text/Error.h"
#include "platform/text/Text.h"

struct IniSection {
    IniSection(const std::string& file, std::string_view section)
    {
        try {
            entries = files::iniSection(file, section);
        } catch (const Error&) {
        }
    }
    std::string_view value(std::string_view key, std::string_view missing = {}) const
    {
        const auto found =
            std::ranges::find_if(entries, [&](auto& entry) { return text::equalNoCase(entry.first, key); });
        return found == entries.end() ? missing : found->second;
    }

    files::IniEntries entries;
};
