#pragma once

class Program;

/// "TUPKA" in the File menu. Its window, while open, follows whatever happens to the market watch.
void plugInCustomView(Program& program);
