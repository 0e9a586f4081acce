#pragma once
// The files of code filters, with a filter a line: name, "~~~", formula. Also the files of older versions, and the list
// of the recent ones.

#include <string>
#include <string_view>
#include <vector>

class Suite;

struct CodeFilter {
    std::string name; // may be empty; several filters may have the same
    std::string code; // on one line
    bool operator==(const CodeFilter&) const = default;
};
using CodeFilters = std::vector<CodeFilter>;

inline constexpr std::string_view filterSeparator = "~~~";

/// An error names the first line that is no filter.
CodeFilters filtersIn(std::string_view text);
std::string filterText(const CodeFilters& filters);

/// A formula of several lines as one, without the blank ones.
std::string FormatThisScript(std::string_view formula);

/// Takes over the filters of older versions. The last version's file becomes the default file, after a backup of the
/// one that is there; the filters of earlier ones are added to it, and their files removed. True when some were added.
/// A file that can't be taken over stays where it is.
bool RestoreOldVersion(const Suite& suite);

/// The files that the user opened last, oldest first. Settings "SQLFile1" to "SQLFile8".
class RecentFilterFiles
{
public:
    static constexpr int most = 8;

    explicit RecentFilterFiles(const Suite& suite) : m_suite(suite) {}

    void load();
    /// The default file has a menu entry of its own, and is passed over.
    void AddFile(const std::string& path);
    void save() const;
    const std::vector<std::string>& paths() const { return m_paths; }

private:
    const Suite& m_suite;
    std::vector<std::string> m_paths;
};
