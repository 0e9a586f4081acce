#pragma once
// Keys as windows and lists receive them.

#include <string>

class QKeyEvent;

namespace desktop {

namespace keys {
inline constexpr int shift = 1; // of Key::shift
inline constexpr int ctrl = 2;
inline constexpr int alt = 4;

inline constexpr int backspace = 8;
inline constexpr int tab = 9;
inline constexpr int enter = 13; // of the keypad too
inline constexpr int pause = 19;
inline constexpr int escape = 27;
inline constexpr int space = 32;
inline constexpr int pageUp = 33;
inline constexpr int pageDown = 34;
inline constexpr int end = 35;
inline constexpr int home = 36;
inline constexpr int left = 37;
inline constexpr int up = 38;
inline constexpr int right = 39;
inline constexpr int down = 40;
inline constexpr int insert = 45;
inline constexpr int del = 46;
inline constexpr int keypad0 = 96; // to 105
inline constexpr int f1 = 112;     // to 123
inline constexpr int semicolon = 186;
inline constexpr int equals = 187; // "=" and "+" of the main keyboard
inline constexpr int comma = 188;
inline constexpr int minus = 189;
inline constexpr int period = 190;
inline constexpr int slash = 191; // "/" and "?"
}

/// One press of a key. The code names the key, whatever Shift or Ctrl make of it: letters are 'A' to 'Z', the digits of
/// the main keyboard '0' to '9', the others stand above.
struct Key {
    int code = 0;
    int shift = 0;        // keys::shift + keys::ctrl + keys::alt
    std::string text;     // what the key types, " " for the space bar; empty when it types nothing
    bool handled = false; // set it to keep the key from whatever comes next

    bool is(int wantedCode, int wantedShift = 0) const { return code == wantedCode && shift == wantedShift; }
};

Key toKey(const QKeyEvent& event);

}
