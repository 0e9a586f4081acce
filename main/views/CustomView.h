#pragma once

class Program;

/// "TUPKA" in the File menu. While its window is open, that follows whatever happens to the market watch.
void plugInCustomView(Program& program);
