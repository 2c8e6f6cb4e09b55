/*
 * Offers a way back after a jump by watching the reader's navigation history. The button's state
 * is worked out anew when a move ends or the history is cleared, and backToPreviousPage asks for
 * the place again when it is called.
 */
#include "features/reader/model/BackToPageViewModel.h"

#include "features/reader/model/BookReaderDelegate.h"
#include "praxion/ViewerBookViewController.h"

BackToPageViewModel::BackToPageViewModel(ViewerBookViewController& reader, const BookReaderDelegate& events)
    : m_reader(reader)
{
    reader.setClearsNavigationHistoryOnScroll(false);
    reader.setClearsNavigationHistoryOnPageTurn(true);

    const auto update = [this] { shouldShowBackToPageButton.set(placeLeft().has_value()); };
    events.didEndMove.subscribe(this, update);
    events.onNavigationHistoryClearedSubject.subscribe(this, update);
}

void BackToPageViewModel::backToPreviousPage()
{
    if (const auto place = placeLeft())
        m_reader.navigate(*place);
}

std::optional<LXBookLocation> BackToPageViewModel::placeLeft() const
{
    // The back list goes first, so its first entry wins: with 12 and 3 behind and 40 ahead the
    // result is 12, and with nothing behind it is 40.
    const QList<LXBookLocation> places = m_reader.backNavigationList() + m_reader.forwardNavigationList();
    return places.isEmpty() ? std::nullopt : std::optional(places.first());
}
