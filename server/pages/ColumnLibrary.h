#pragma once

#include <string>

namespace server {

/// The existing columns that the editor of custom views offers, as the server keeps a view.
std::string columnLibrary();

}
