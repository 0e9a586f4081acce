#pragma once
// The suite's picture, which all windows of all its programs carry.

#include <QIcon>

namespace desktop {

/// Three price bars that rise, on a blue tile; sharp in every size that title bars and task bars ask for.
QIcon suiteIcon();

}
