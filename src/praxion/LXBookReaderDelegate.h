#pragma once

#include "praxion/AnnotationTokens.h"
#include "praxion/LXBookTextRange.h"
#include "praxion/LXPopupMenuLocation.h"
#include "praxion/PraxionEnums.h"

#include <QPixmap>
#include <QUrl>

class LXAppearance;

/// One move of a reader view. Moves end some time after they are asked for, so `navigate` answers
/// with the value that its own report will carry.
struct LXNavigation
{
    enum class Cause { Opening, Jump, Link, History, Hold, PageTurn, Speech };

    Cause cause = Cause::Opening;
    int id = 0;

    bool operator==(const LXNavigation&) const = default;
};

/// Hears all that happens in a reader view, on the main thread. The view holds it weakly.
///
/// A move is reported in this order: `showLoadingIndicator` and `hideLoadingIndicator` if anything
/// had to be loaded, as the first page always has; `didNavigate`, with the history up to date;
/// `pageLoadComplete` or `onPageLoadFailed`; `didScrollToStartOfContent`; `didScrollToEndOfContent`.
/// A page that says itself why it can't be shown has loaded. A jump that is overtaken by a later one is not
/// reported.
class LXBookReaderDelegate : public QObject
{
public:
    using QObject::QObject;
    using MenuLocation = std::optional<LXPopupMenuLocation>;

    // Loading

    virtual void showLoadingIndicator() {}
    virtual void hideLoadingIndicator() {}
    virtual void pageLoadComplete() {}
    virtual void onLongPageLoad(const LXBookLocation&) {}
    virtual void onPageLoadFailed(const LXBookLocation&, const QString& /*error*/) {}
    /// It had an XML error. Only the first is reported.
    virtual void didShowRepairedPage() {}

    /// What stands in for the first page until it has loaded.
    virtual QPixmap placeholderImage(LXContentKindEnum) { return {}; }
    virtual QColor placeholderBackgroundColor() { return Qt::white; }
    /// Comes just before the first page loads.
    virtual void customizeAppearance(LXAppearance&) {}

    // Moving

    /// After a jump, the location is exactly the one that was asked for.
    virtual void didNavigate(const LXBookLocation&, const LXNavigation&) {}
    /// The title has expired.
    virtual void didBlockNavigation(const LXBookLocation&) {}
    /// The reader, or the margin, has scrolled to another place.
    virtual void didScroll(const LXBookLocation&) {}
    virtual void didScrollToStartOfContent(bool /*atStart*/) {}
    virtual void didScrollToEndOfContent(bool /*atEnd*/, bool /*contentIsShorterThanPage*/) {}
    /// In pixels a second, negative backwards.
    virtual void didFastScroll(double /*velocity*/) {}
    virtual void didStopFastScrolling() {}
    virtual void onNavigationHistoryCleared() {}
    /// A link that leaves the title. Never one to a local file or to a script.
    virtual void open(const QUrl&) {}
    /// A link into the title, to what is missing there.
    virtual void foundDeadLink() {}

    // Wheel, touchpad and keys

    virtual void userWillBeginScrollDragging(const QPointF& /*offset*/) {}
    virtual void userDidEndScrollDragging(const QPointF& /*offset*/, const QSizeF& /*visibleSize*/) {}
    virtual void userSwipedToChangePage() {}
    virtual void onUserSwipedBeforeFirstPage() {}
    virtual void onUserSwipedPastLastPage() {}
    virtual void userWillBeginScrollZooming() {}
    virtual void userDidEndScrollZooming() {}
    /// With a key, to read on elsewhere. Neither a selection counts, nor a screen reader's caret.
    virtual void userMovedCaret() {}

    // Fixed pages

    virtual void fixedLayoutScaleDidChange(double /*scale*/, bool /*isZoomedOut*/) {}
    /// The size of the page or spread in view, before scaling; empty for flowing text.
    virtual void currentPageSizeUpdated(bool /*isFixed*/, const QSizeF&) {}

    // The pointer, and the keys that stand for it

    /// A selection that is being made with the caret has no menu location, until the Menu key reports it
    /// again.
    virtual void selectionChanged(bool /*hasSelectedText*/, bool /*canBeHighlighted*/, const MenuLocation&,
                                  const std::optional<LXBookTextRange>&)
    {}
    /// A gesture that selects text has met none.
    virtual void foundNothingToSelect() {}
    virtual void highlightSelected(LXHighlightToken, const MenuLocation&, bool /*noteIconSelected*/) {}
    /// The title's highlights already hold it. `context` is the caller's, or "fasthighlight".
    virtual void highlightCreated(LXHighlightToken, const QString& /*context*/, const MenuLocation&) {}
    /// In place of that if the student has highlighted the very same words before.
    virtual void highlightRepeated(LXHighlightToken, const QString& /*context*/, const MenuLocation&) {}
    /// It could not be stored. The words stay selected.
    virtual void highlightFailed() {}
    /// `path` is as `Book::getImage` takes it.
    virtual void imageSelected(const LXBookLocation&, const QString& /*path*/, const QString& /*altText*/,
                               const MenuLocation&)
    {}
    virtual void imageDoubleClicked(const LXBookLocation&, const QString& /*path*/) {}
    virtual void unhandledContentTap() {}
    virtual void unhandledContentTapWithLocation(const QPointF& /*inViewport*/,
                                                 const QSizeF& /*viewportSize*/, const QPointF& /*inContent*/,
                                                 const QSizeF& /*contentSize*/)
    {}
};
