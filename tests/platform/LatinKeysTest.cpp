/*
 * Sends key presses to a window as keyboards of several scripts would, and checks which key
 * combination its widget gets once LatinKeys::follow() is in force.
 */
#include "platform/LatinKeys.h"
#include "support/Waiting.h"

#include <QKeyEvent>
#include <QMenu>
#include <QWindow>
#include <gmock/gmock.h>

namespace {

struct KeyRecorder : QWidget
{
    void keyPressEvent(QKeyEvent* event) override { last = event->keyCombination(); }

    QKeySequence last;
};

TEST(LatinKeysTest, ShortcutsActOnKeyboardsOfEveryScript)
{
    LatinKeys::follow();
    KeyRecorder window;
    window.show();

    struct Press
    {
        const char* keyboard;
        int key;
        quint32 place;
        const char* means;
    };
    // Place 24 shows the choice: the Hebrew slash and the Greek semicolon there become Q, but the
    // Dvorak apostrophe stays. The last row has no modifier, so the Cyrillic letter is kept for
    // typing.
    const Press presses[] = {
        {"Russian", 0x426, 25, "Ctrl+W"},
        {"Russian", 0x42A, 35, "Alt+]"},
        {"Hebrew", 0x5D3, 39, "Ctrl+S"},
        {"Hebrew", Qt::Key_Slash, 24, "Ctrl+Q"},
        {"Hebrew", Qt::Key_Apostrophe, 25, "Ctrl+W"},
        {"Greek", Qt::Key_Semicolon, 24, "Ctrl+Q"},
        {"Dvorak", Qt::Key_Apostrophe, 24, "Ctrl+'"},
        {"French", Qt::Key_A, 24, "Ctrl+A"},
        {"French", 0xC9, 11, "Ctrl+2"},
        {"Czech", Qt::Key_Plus, 10, "Ctrl++"},
        {"Turkish", 0x11E, 25, "Ctrl+\u011E"},
        {"Russian", 0x426, 25, "\u0426"},
    };
    for (const auto& [keyboard, key, place, means] : presses) {
        const QKeySequence meant(QString::fromUtf8(means));
        // The modifiers come from the expected sequence, and the place travels as the native scan
        // code.
        QKeyEvent press(QEvent::KeyPress, key, meant[0].keyboardModifiers(), place, 0, 0);
        QCoreApplication::sendEvent(window.windowHandle(), &press);
        drainEvents();
        EXPECT_EQ(window.last, meant) << keyboard;
    }
}

} // namespace
