/*
 * Shows two tips about the voices: an offer with choices, and a hint on where to choose a voice.
 * Both wait as a job in `m_waiting` until a tip is welcome, are then recorded as seen for the
 * title, and end up in `m_tip`. The offer is not checked again here, so `isOfferDue` has to be
 * asked before it, while the hint checks its own conditions.
 */
#include "features/reader/readaloud/AIVoicesOnboarding.h"

#include "core/AppConfiguration.h"
#include "features/reader/model/ReaderViewModel.h"
#include "features/reader/panels/ReaderHost.h"
#include "state/BookState.h"
#include "ui/popups/TipBar.h"

bool AIVoicesOnboarding::isOfferDue() const
{
    // Whoever has seen the tip has found the player.
    const BookState state(m_host.reader.bookViewModel->bookid);
    return !state.hasSeenAIVoicesOnboarding() && !state.hasSeenAIVoicesEnabled() && m_host.screen.isVisible();
}

void AIVoicesOnboarding::showAIVoicesOnboarding(const std::function<void()>& tryIt)
{
    m_waiting = showOffer(tryIt);
}

Job<> AIVoicesOnboarding::showOffer(std::function<void()> tryIt)
{
    co_await untilTipIsWelcome(&m_host.screen);
    // Recorded only after the wait, so an offer that is dropped while waiting can still come
    // another time.
    BookState(m_host.reader.bookViewModel->bookid).setHasSeenAIVoicesOnboarding(true);
    m_tip = m_host.toolbar.tips->showTip(
        {.title = tr("%1 Meet the new voices").arg(u"👋"),
         .text =
             tr("This title can be read to you by an AI-enhanced voice, which is easier to follow. It needs "
                "an internet connection."),
         .icon = {},
         .choices = {{tr("Try It"), tryIt}, {tr("Maybe Later")}},
         .hasCloseButton = false});
}

void AIVoicesOnboarding::showAIVoicesEnabledTip(const QWidget& player)
{
    // A tip that is already waiting goes first, and this one is then left out without being marked
    // as seen.
    if (!m_waiting.isRunning())
        m_waiting = showTip(&player);
}

Job<> AIVoicesOnboarding::showTip(const QWidget* player)
{
    BookState state(m_host.reader.bookViewModel->bookid);
    if (!m_host.configuration.onboardingEnabled || state.hasSeenAIVoicesEnabled())
        co_return;
    co_await untilTipIsWelcome(player);
    // The reader may have been hidden during the wait. Leaving before the tip is recorded keeps it
    // due.
    if (!m_host.screen.isVisible())
        co_return;
    state.setHasSeenAIVoicesEnabled(true);
    m_tip = m_host.toolbar.tips->showTip(
        {.title = tr("AI-enhanced voices are here"),
         .text = tr("Choose one, or a device voice, under Voice in the player’s settings."),
         .icon = "star2",
         .iconColor = Colors::PaletteBrandPrimary});
}

void AIVoicesOnboarding::close()
{
    // The waiting job goes first, so that it cannot show a new tip after the current one has been
    // closed.
    m_waiting.cancel();
    if (m_tip)
        m_tip->close();
}
