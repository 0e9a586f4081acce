#include "platform/desktop/Keys.h"

#include <QKeyEvent>
#include <iterator>

namespace desktop {

namespace {

struct Named {
    int qtKey;
    int code;
};
constexpr Named namedKeys[] = {
    {Qt::Key_Backspace, keys::backspace},
    {Qt::Key_Tab, keys::tab},
    {Qt::Key_Backtab, keys::tab},
    {Qt::Key_Return, keys::enter},
    {Qt::Key_Enter, keys::enter},
    {Qt::Key_Pause, keys::pause},
    {Qt::Key_Escape, keys::escape},
    {Qt::Key_Space, keys::space},
    {Qt::Key_PageUp, keys::pageUp},
    {Qt::Key_PageDown, keys::pageDown},
    {Qt::Key_End, keys::end},
    {Qt::Key_Home, keys::home},
    {Qt::Key_Left, keys::left},
    {Qt::Key_Up, keys::up},
    {Qt::Key_Right, keys::right},
    {Qt::Key_Down, keys::down},
    {Qt::Key_Insert, keys::insert},
    {Qt::Key_Delete, keys::del},
    {Qt::Key_Semicolon, keys::semicolon},
    {Qt::Key_Colon, keys::semicolon},
    {Qt::Key_Equal, keys::equals},
    {Qt::Key_Plus, keys::equals},
    {Qt::Key_Comma, keys::comma},
    {Qt::Key_Less, keys::comma},
    {Qt::Key_Minus, keys::minus},
    {Qt::Key_Underscore, keys::minus},
    {Qt::Key_Period, keys::period},
    {Qt::Key_Greater, keys::period},
    {Qt::Key_Slash, keys::slash},
    {Qt::Key_Question, keys::slash},
    {Qt::Key_Shift, 16},
    {Qt::Key_Control, 17},
    {Qt::Key_Alt, 18},
};

constexpr Named keypadSigns[] = {
    {Qt::Key_Asterisk, 106}, {Qt::Key_Plus, 107}, {Qt::Key_Minus, 109}, {Qt::Key_Period, 110}, {Qt::Key_Slash, 111},
};

template <std::size_t count>
int find(const Named (&table)[count], int qtKey)
{
    for (const Named& named : table)
        if (named.qtKey == qtKey)
            return named.code;
    return 0;
}

// The letter keys of an English keyboard by their place, from the first of each row on.
struct LetterRow {
    quint32 first;
    std::string_view letters;
};
constexpr LetterRow letterRows[] = {{24, "QWERTYUIOP"}, {38, "ASDFGHJKL"}, {52, "ZXCVBNM"}};

int codeOf(const QKeyEvent& event)
{
    int key = event.key();
    bool digit = key >= Qt::Key_0 && key <= Qt::Key_9;
    if (event.modifiers() & Qt::KeypadModifier) {
        if (digit)
            return keys::keypad0 + key - Qt::Key_0;
        if (int sign = find(keypadSigns, key))
            return sign;
    }
    if (key >= Qt::Key_A && key <= Qt::Key_Z)
        return key;
    if (key >= Qt::Key_F1 && key <= Qt::Key_F12)
        return keys::f1 + key - Qt::Key_F1;

    // Shift+1 arrives as "!", and some keyboards type digits only with Shift: the row of digits is known by its place.
    quint32 place = event.nativeScanCode();
    if (place >= 10 && place <= 19)
        return '0' + int(place - 9) % 10;
    if (digit)
        return key;
    constexpr std::string_view shiftedDigits = ")!@#$%^&*(";
    if (auto shifted = key < 128 ? shiftedDigits.find(char(key)) : std::string_view::npos;
        !place && shifted != std::string_view::npos)
        return '0' + int(shifted);

    if (int code = find(namedKeys, key))
        return code;
    // On a keyboard that types another script, the letter keys are known by their place.
    for (const LetterRow& row : letterRows)
        if (place >= row.first && place < row.first + row.letters.size())
            return row.letters[place - row.first];
    return 0;
}

}

Key toKey(const QKeyEvent& event)
{
    Key key;
    key.code = codeOf(event);
    const auto modifiers = event.modifiers();
    key.shift = (modifiers & Qt::ShiftModifier ? keys::shift : 0) | (modifiers & Qt::ControlModifier ? keys::ctrl : 0) |
                (modifiers & Qt::AltModifier ? keys::alt : 0);
    if (QString text = event.text(); !text.isEmpty() && text[0].isPrint())
        key.text = text.toStdString();
    return key;
}

}
