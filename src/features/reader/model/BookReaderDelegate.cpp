/*
 * Turns the reader view's callbacks into streams and published values that the rest of the reader
 * can subscribe to. Most callbacks do nothing but pack their arguments and pass them on, so the
 * subscribers run before the callback returns to the view. Navigation and scrolling also update
 * one shared location, from which locationDidChange is fed. The two placeholder methods go the
 * other way: they answer the view from the content's kind and settings.
 */
#include "features/reader/model/BookReaderDelegate.h"

#include "core/Colors.h"
#include "features/reader/model/ContentSettings.h"
#include "features/reader/model/PageSkeleton.h"

BookReaderDelegate::BookReaderDelegate(const ContentSettings& settings, LXContentKindEnum contentKind)
    : m_settings(settings), m_contentKind(contentKind)
{}

Stream<LXBookLocation> BookReaderDelegate::locationDidChange() const
{
    // m_location starts out empty, and the filter keeps that first value from passing for a place.
    return m_location.filter([](const LXBookLocation& location) { return !location.isEmpty(); });
}

QPixmap BookReaderDelegate::placeholderImage(LXContentKindEnum kind)
{
    const bool hasPages = kind == LXContentKindEnum::Pdf || kind == LXContentKindEnum::Epub;
    // Content of other kinds gets a null pixmap, which leaves just the background colour.
    return hasPages ? pageSkeleton(placeholderBackgroundColor()) : QPixmap();
}

QColor BookReaderDelegate::placeholderBackgroundColor()
{
    // Only Epub content follows the content mode; the rest counts as white. The mode is read at
    // each call, so a later change is picked up.
    const QColor page = m_contentKind == LXContentKindEnum::Epub ? pageColor(m_settings.contentMode.value())
                                                                 : QColor(Qt::white);
    // A dark window should not flash white before it is known how much of it the page will take.
    return page == Qt::white ? Colors::PaletteAllOnes.resolved() : page;
}

void BookReaderDelegate::showLoadingIndicator()
{
    didStartLoadingPage.send();
}

void BookReaderDelegate::hideLoadingIndicator()
{
    didFinishLoadingPage.send();
}

void BookReaderDelegate::pageLoadComplete()
{
    pageLoadCompleteRelay.send();
}

void BookReaderDelegate::onLongPageLoad(const LXBookLocation& location)
{
    longPageLoadSubject.send(location);
}

void BookReaderDelegate::onPageLoadFailed(const LXBookLocation& location, const QString& error)
{
    pageLoadFailedSubject.send({location, error});
}

void BookReaderDelegate::didShowRepairedPage()
{
    repairedPageShown.send();
}

void BookReaderDelegate::customizeAppearance(LXAppearance& appearance)
{
    // Subscribers get a pointer to the view's own object, so what they set there takes effect on
    // it. Nothing here keeps that object alive.
    customizeAppearanceSubject.set(&appearance);
}

void BookReaderDelegate::didNavigate(const LXBookLocation& location, const LXNavigation& navigation)
{
    // The order matters: while didEndMove is delivered, m_location and didNavigateSubject still
    // hold the former place, so a subscriber has to take the new one from the event.
    didEndMove.send({location, navigation});
    m_location.set(location);
    didNavigateSubject.set(location);
}

void BookReaderDelegate::didBlockNavigation(const LXBookLocation& location)
{
    // The reader has not moved, so m_location stays as it is.
    didBlockNavigationSubject.send(location);
}

void BookReaderDelegate::didScroll(const LXBookLocation& location)
{
    // Shares m_location with didNavigate, so that locationDidChange follows both ways of moving.
    // didNavigateSubject keeps the place of the last navigation.
    m_location.set(location);
    didScrollSubject.set(location);
}

void BookReaderDelegate::didScrollToStartOfContent(bool atStart)
{
    didScrollToStartSubject.set(atStart);
}

void BookReaderDelegate::didScrollToEndOfContent(bool atEnd, bool contentIsShorterThanPage)
{
    // Both values are flags and are matched by position, so their order has to be that of
    // ContentEnd.
    didScrollToEndSubject.set({atEnd, contentIsShorterThanPage});
}

void BookReaderDelegate::didFastScroll(double velocity)
{
    didFastScrollSubject.send(velocity);
}

void BookReaderDelegate::didStopFastScrolling()
{
    didStopFastScrollingSubject.send();
}

void BookReaderDelegate::onNavigationHistoryCleared()
{
    onNavigationHistoryClearedSubject.send();
}

void BookReaderDelegate::open(const QUrl& url)
{
    // Nothing is opened here; that is up to whoever subscribes.
    openURL.send(url);
}

void BookReaderDelegate::foundDeadLink()
{
    deadLinkFollowed.send();
}

void BookReaderDelegate::userWillBeginScrollDragging(const QPointF& offset)
{
    willBeginScrollDragging.send(offset);
}

void BookReaderDelegate::userDidEndScrollDragging(const QPointF& offset, const QSizeF& visibleSize)
{
    didEndScrollDragging.send({offset, visibleSize});
}

void BookReaderDelegate::userSwipedToChangePage()
{
    swipedToChangePage.send();
}

void BookReaderDelegate::onUserSwipedBeforeFirstPage()
{
    onUserSwipedBeforeFirstPageRelay.send();
}

void BookReaderDelegate::onUserSwipedPastLastPage()
{
    onUserSwipedPastLastPageRelay.send();
}

void BookReaderDelegate::userWillBeginScrollZooming()
{
    willBeginScrollZoom.send();
}

void BookReaderDelegate::userDidEndScrollZooming()
{
    didEndScrollZooming.send();
}

void BookReaderDelegate::userMovedCaret()
{
    didMoveCaret.send();
}

void BookReaderDelegate::fixedLayoutScaleDidChange(double scale, bool isZoomedOut)
{
    fixedLayoutScaleSubject.send({scale, isZoomedOut});
}

void BookReaderDelegate::currentPageSizeUpdated(bool isFixed, const QSizeF& size)
{
    pageSizeDidChange.send({isFixed, size});
}

void BookReaderDelegate::selectionChanged(bool hasSelectedText, bool canBeHighlighted,
                                          const MenuLocation& menuLocation,
                                          const std::optional<LXBookTextRange>& range)
{
    // The range goes on as it came, and may be none.
    selectionChangedSubject.send({hasSelectedText, canBeHighlighted, menuLocation, range});
}

void BookReaderDelegate::highlightSelected(LXHighlightToken token, const MenuLocation& menuLocation,
                                           bool noteIconSelected)
{
    highlightSelectedSubject.send({token, menuLocation, noteIconSelected});
}

void BookReaderDelegate::highlightCreated(LXHighlightToken token, const QString& context,
                                          const MenuLocation& menuLocation)
{
    highlightCreatedSubject.send({token, context, menuLocation});
}

void BookReaderDelegate::highlightRepeated(LXHighlightToken token, const QString& context,
                                           const MenuLocation& menuLocation)
{
    // Has the same payload as highlightCreated but its own stream, so that subscribers can tell a
    // repeated highlight from a new one.
    highlightRepeatedSubject.send({token, context, menuLocation});
}

void BookReaderDelegate::foundNothingToSelect()
{
    nothingToSelect.send();
}

void BookReaderDelegate::highlightFailed()
{
    highlightFailedSubject.send();
}

void BookReaderDelegate::imageSelected(const LXBookLocation& location, const QString& path,
                                       const QString& altText, const MenuLocation& menuLocation)
{
    // Path and alternative text are both strings, so swapping them would compile without
    // complaint.
    imageSelectedSubject.send({location, path, altText, menuLocation});
}

void BookReaderDelegate::unhandledContentTap()
{
    unhandledContentTapSubject.send();
}

void BookReaderDelegate::unhandledContentTapWithLocation(const QPointF& inViewport,
                                                         const QSizeF& viewportSize, const QPointF& inContent,
                                                         const QSizeF& contentSize)
{
    // The viewport's pair comes before the content's, as in Tap. Both pairs have the same types,
    // so the compiler would not notice an exchange.
    unhandledContentTapWithLocationSubject.send({inViewport, viewportSize, inContent, contentSize});
}
