#pragma once
// The commands of the chart-table program.

#include "shared/windows/start/Sibling.h"

namespace charttable {

extern const start::Program oxa;

}
