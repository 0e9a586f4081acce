#pragma once
// The scanner's commands. Each process serves one.

#include "shared/windows/start/Sibling.h"

namespace scanner {

extern const start::Program zorv;

}
