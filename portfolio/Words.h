#pragma once

#include "shared/windows/start/Sibling.h"

namespace portfolio {

extern const start::Program tupka;

}
