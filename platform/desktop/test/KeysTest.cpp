#include "platform/desktop/Keys.h"

#include <QKeyEvent>
#include <gtest/gtest.h>

using namespace desktop;

namespace {

struct KeyCase {
    const char* what;
    int qtKey;
    Qt::KeyboardModifiers modifiers;
    quint32 place; // on the keyboard, as X tells it; 0 where nothing is known
    const char16_t* types;
    int code;
    int shift;
    const char* text;
};

TEST(Keys, AreKnownByTheKeyWhateverShiftMakesOfThem)
{
    const KeyCase cases[] = {
        {"1", Qt::Key_1, {}, 10, u"1", '1', 0, "1"},
        {"Shift+1", Qt::Key_Exclam, Qt::ShiftModifier, 10, u"!", '1', 1, "!"},
        {"Shift+1 without a place", Qt::Key_Exclam, Qt::ShiftModifier, 0, u"!", '1', 1, "!"},
        {"French 1", Qt::Key_Ampersand, {}, 10, u"&", '1', 0, "&"},
        {"0", Qt::Key_0, {}, 19, u"0", '0', 0, "0"},
        {"keypad 1", Qt::Key_1, Qt::KeypadModifier, 87, u"1", 97, 0, "1"},
        {"keypad +", Qt::Key_Plus, Qt::KeypadModifier, 86, u"+", 107, 0, "+"},
        {"keypad Enter", Qt::Key_Enter, Qt::KeypadModifier, 104, u"\r", 13, 0, ""},
        {"= and +", Qt::Key_Plus, Qt::ShiftModifier, 21, u"+", 187, 1, "+"},
        {"/", Qt::Key_Slash, {}, 61, u"/", 191, 0, "/"},
        {"?", Qt::Key_Question, Qt::ShiftModifier, 61, u"?", 191, 1, "?"},
        {"Ctrl+C", Qt::Key_C, Qt::ControlModifier, 54, u"\x03", 'C', 2, ""},
        {"Hindi letter on C", 0x0902, {}, 54, u"\u0902", 'C', 0, "\u0902"},
        {"F12", Qt::Key_F12, {}, 96, u"", 123, 0, ""},
        {"space", Qt::Key_Space, {}, 65, u" ", 32, 0, " "},
    };
    for (const KeyCase& c : cases) {
        QKeyEvent event(QEvent::KeyPress, c.qtKey, c.modifiers, c.place, 0, 0, QString::fromUtf16(c.types));
        Key key = toKey(event);
        EXPECT_EQ(key.code, c.code) << c.what;
        EXPECT_EQ(key.shift, c.shift) << c.what;
        EXPECT_EQ(key.text, c.text) << c.what;
    }
}

}
