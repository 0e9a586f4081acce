#pragma once
// Taking price files out of the database, so that the next update fetches them anew. A file's cache goes with it.

#include <string>
#include <string_view>
#include <unordered_map>

#include "platform/text/Dates.h"

namespace scanner {

/// Whether each line is six numbers with no price of 0, and older than the line before it. No line at all is valid.
bool IsValidPriceFile(std::string_view content);

/// Looks over price files, each once for as long as it doesn't change.
class Tuner
{
public:
    /// Deletes a file whose content is bad. One that can't be read now stays.
    void TuneFile(const std::string& path);

private:
    std::unordered_map<std::string, Moment> m_valid; // when each file that was found valid had last changed
};

}
