/*
 * Offers two waits to code that wants to bring up a sheet: one polls for a quiet moment, the other
 * wakes as the sheets in front are destroyed.
 */
#include "ui/sheets/Interruption.h"

#include "ui/sheets/Sheet.h"
#include "ui/support/TextInFocus.h"

#include <QApplication>

namespace {

constexpr auto lookAgainWait = 2s;

const Sheet* sheetInFrontOf(const QWidget* view)
{
    const auto* front = qobject_cast<Sheet*>(QApplication::activeModalWidget());
    // An application-modal sheet blocks every window, so it counts whatever `view` is.
    return front && front->windowModality() == Qt::ApplicationModal ? front : Sheet::attachedTo(view);
}

bool isQuestionOrMenuOpen()
{
    return QApplication::activeModalWidget() || QApplication::activePopupWidget()
           || Sheet::containing(QApplication::activeWindow())
           || Sheet::attachedTo(Sheet::viewFor(nullptr)); // on a minimised window, which has yet to show it
}

} // namespace

Job<> momentToInterrupt(const QObject*)
{
    QString before;
    // A text that differs from the last look counts as being written. `before` starts empty, so a
    // field with text in it costs at least one wait of two seconds.
    for (QString written = textInFocus(); isQuestionOrMenuOpen() || written != before;
         written = textInFocus()) {
        before = written;
        co_await delay(lookAgainWait);
    }
}

Job<> sheetsToEnd(const QObject* owner, QPointer<QWidget> view)
{
    while (const Sheet* sheet = sheetInFrontOf(view)) {
        const Deferred<> gone;
        // Queued, so that the waiting code goes on from the event loop and not from within the
        // sheet's destruction.
        QObject::connect(
            sheet, &QObject::destroyed, owner, [gone] { gone.resolve(); }, Qt::QueuedConnection);
        co_await gone.job();
    }
}
