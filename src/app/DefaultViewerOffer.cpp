/*
 * Waits in one cancellable job for the library to settle, then asks whether EPUB files should open
 * here. The job that schedule starts gives up if the question was answered before or the program
 * is already the default; otherwise quietMoment looks for a pause. The event filter only notes
 * input in m_isBusy, which the loop there reads.
 */
#include "app/DefaultViewerOffer.h"

#include "app/DesktopEntry.h"
#include "platform/UserDefaults.h"
#include "ui/sheets/Interruption.h"
#include "ui/sheets/Question.h"

#include <QApplication>
#include <QScopeGuard>

namespace {

constexpr auto offerWait = 10s;
constexpr auto restTime = 3s;

void recordAnswer()
{
    UserDefaults::set(DefaultViewerOffer::answeredKey, true);
}

} // namespace

void DefaultViewerOffer::schedule()
{
    cancel();
    m_offer = offerDefaultEPUBViewer();
}

Job<> DefaultViewerOffer::offerDefaultEPUBViewer()
{
    co_await delay(offerWait);
    if (UserDefaults::value(answeredKey).toBool())
        co_return;
    // An unknown answer counts as yes, so no question is put. Nothing is recorded, and the next
    // schedule tries again.
    if ((co_await DesktopEntry::isDefaultEPUBViewer()).value_or(true))
        co_return;

    co_await quietMoment();
    askDefaultEPUBViewer();
}

Job<> DefaultViewerOffer::quietMoment()
{
    qApp->installEventFilter(this);
    const auto stopWatching = qScopeGuard([this] { qApp->removeEventFilter(this); });
    do {
        // Input during either wait means another round: a mouse move two seconds into the rest
        // sets the flag, and a fresh three seconds follow.
        m_isBusy = false;
        co_await delay(restTime);
        co_await momentToInterrupt(this);
    } while (m_isBusy || !m_libraryView.isVisible() || !m_libraryView.isActiveWindow());
}

bool DefaultViewerOffer::eventFilter(QObject*, QEvent* event)
{
    switch (event->type()) {
    case QEvent::KeyPress:
    case QEvent::MouseButtonPress:
    case QEvent::MouseMove:
    case QEvent::Wheel:
        m_isBusy = true;
        break;
    default:
        break;
    }
    return false;
}

void DefaultViewerOffer::askDefaultEPUBViewer()
{
    const QString accept = tr("Make Default");
    const QString decline = tr("No Thanks");
    const auto makeDefault = [] {
        // Recorded first, whether or not the desktop then accepts the change.
        recordAnswer();
        DesktopEntry::makeDefaultEPUBViewer();
    };
    askQuestion(nullptr, {.title = tr("Make %1 your default EPUB reader?").arg(m_brand),
                          .question = tr("EPUB files will then open in %1.").arg(m_brand),
                          .trueChoice = accept,
                          .trueTooltip = accept,
                          .falseChoice = decline,
                          .falseToolTip = decline,
                          .isUnasked = true,
                          .owner = this,
                          .okMethod = makeDefault,
                          .cancelMethod = recordAnswer});
}
