#include "platform/LatinKeys.h"

#include "platform/ApplicationFilter.h"

#include <QApplication>
#include <QKeyEvent>
#include <QMenu>
#include <QWindow>

/// Qt Gui's own, by which Qt Test types: as if the key had been pressed.
Q_GUI_EXPORT void qt_handleKeyEvent(QWindow* window, QEvent::Type type, int key,
                                    Qt::KeyboardModifiers modifiers, const QString& text, bool isAutoRepeat,
                                    ushort count);

namespace {

constexpr quint32 firstDigit = 10;

/// By the code of the first key, and from left to right.
constexpr std::pair<quint32, QByteArrayView> americanKeys[] = {
    {firstDigit, "1234567890-="}, {24, "QWERTYUIOP[]"}, {38, "ASDFGHJKL;'`"}, {51, "\\ZXCVBNM,./"}};

/// Where a keyboard of another script has a sign instead of a letter: in Hebrew, Greek and Bulgarian.
constexpr std::pair<quint32, int> signsOfOtherScripts[] = {
    {24, Qt::Key_Slash}, {25, Qt::Key_Apostrophe}, {24, Qt::Key_Semicolon}, {24, Qt::Key_Comma}};

int americanKey(const QKeyEvent& event)
{
    for (const auto& [firstCode, keys] : americanKeys) {
        const quint32 place = event.nativeScanCode() - firstCode;
        if (place < keys.size())
            return keys[place];
    }
    return event.key();
}

bool isOfOtherScript(const QKeyEvent& event)
{
    const int key = event.key();
    if (key > 0xFF && key < Qt::Key_Escape)
        return QChar::script(char32_t(key)) != QChar::Script_Latin;
    return std::ranges::find(signsOfOtherScripts, std::pair(event.nativeScanCode(), key))
           != std::end(signsOfOtherScripts);
}

/// French and Czech keyboards write digits with Shift, which is easily left out of a shortcut. Zooming has
/// its own signs, which may lie there too.
bool isDigitWithoutShift(const QKeyEvent& event)
{
    const int key = event.key();
    return event.modifiers() == Qt::ControlModifier && event.nativeScanCode() - firstDigit < 10
           && (key < Qt::Key_0 || key > Qt::Key_9) && key != Qt::Key_Plus && key != Qt::Key_Minus;
}

bool isCommand(const QKeyEvent& event)
{
    return event.modifiers().testAnyFlags(Qt::ControlModifier | Qt::AltModifier)
           || qobject_cast<QMenu*>(QApplication::activePopupWidget());
}

} // namespace

int latinKey(const QKeyEvent& event)
{
    return isOfOtherScript(event) ? americanKey(event) : event.key();
}

void LatinKeys::follow()
{
    filterApplicationEvents<LatinKeys>();
}

bool LatinKeys::eventFilter(QObject* watched, QEvent* event)
{
    if (!watched->isWindowType()
        || (event->type() != QEvent::ShortcutOverride && event->type() != QEvent::KeyPress))
        return false;
    const auto& pressed = static_cast<const QKeyEvent&>(*event);
    const bool isUnclaimed = event->type() == QEvent::KeyPress;
    const int key = isUnclaimed && isDigitWithoutShift(pressed) ? americanKey(pressed) : latinKey(pressed);
    if (key == pressed.key() || !isCommand(pressed))
        return false;
    event->accept(); // or Qt would look for a shortcut with the letter that is written
    if (isUnclaimed)
        qt_handleKeyEvent(static_cast<QWindow*>(watched), QEvent::KeyPress, key, pressed.modifiers(),
                          QChar(key), pressed.isAutoRepeat(), ushort(pressed.count()));
    return true;
}
