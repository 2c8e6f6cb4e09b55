/*
 * Checks at once, then every two seconds, until no modal window or popup is open.
 */
#include "ui/dialogs/Interruption.h"

#include <QApplication>

namespace {

constexpr auto lookAgainWait = 2s;

} // namespace

Job<> momentToInterrupt(const QObject*)
{
    while (QApplication::activeModalWidget() || QApplication::activePopupWidget())
        co_await delay(lookAgainWait);
}
