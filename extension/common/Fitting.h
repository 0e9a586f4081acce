#pragma once

namespace desktop {
class ListView;
}

namespace extension {

/// Widens the shown columns until no caption or cell is cut: the designed widths are those of the smallest font.
void widenToFit(desktop::ListView& list);

}
