#include "app/DefaultViewerOffer.h"

#include "app/DesktopEntry.h"
#include "platform/UserDefaults.h"
#include "ui/popups/TipBar.h"
#include "ui/sheets/Interruption.h"
#include "ui/sheets/Question.h"

#include <QApplication>

namespace {

constexpr auto offerWait = 10s;
constexpr auto lookAgainWait = 2s;

bool isReading()
{
    return TipBar::nearest(QApplication::activeWindow());
}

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
    if ((co_await DesktopEntry::isDefaultEPUBViewer()).value_or(true))
        co_return;

    while (isReading())
        co_await delay(lookAgainWait);
    co_await momentToInterrupt(this);
    askDefaultEPUBViewer();
}

void DefaultViewerOffer::askDefaultEPUBViewer()
{
    const QString accept = tr("Make Default");
    const QString decline = tr("No Thanks");
    const auto makeDefault = [] {
        recordAnswer();
        DesktopEntry::makeDefaultEPUBViewer();
    };
    askQuestion(nullptr, {.title = tr("Make %1 your default EPUB reader?").arg(m_brand),
                          .question = tr("EPUB files will then open in %1.").arg(m_brand),
                          .trueChoice = accept,
                          .trueTooltip = accept,
                          .falseChoice = decline,
                          .falseToolTip = decline,
                          .owner = this,
                          .okMethod = makeDefault,
                          .cancelMethod = recordAnswer});
}
