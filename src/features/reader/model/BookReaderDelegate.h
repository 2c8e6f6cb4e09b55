/*
 * Gives the reader's parts public channels to subscribe to, and hides the callbacks that feed
 * them. Mere events go through an EventStream, while values that are still of use later, such as
 * the place or whether an end of the content is reached, are held in a Published. Where a callback
 * has several arguments, a small struct carries them as one value. The place is also kept
 * privately, for locationDidChange to combine navigation and scrolling.
 */
#pragma once

#include "platform/Published.h"
#include "praxion/LXBookReaderDelegate.h"

class ContentSettings;

/// Republishes what the reader view reports, so that any number of the reader's parts can follow it,
/// and chooses the view's placeholder. Owned by the reader's view model. Values arrive synchronously.
class BookReaderDelegate : public LXBookReaderDelegate
{
public:
    // Where a move ended, and the navigation that led there. didNavigateSubject carries the place
    // alone.
    struct Move
    {
        LXBookLocation location;
        LXNavigation navigation;
    };
    // The error is the text that the view gave, passed on unchanged.
    struct LoadFailure
    {
        LXBookLocation location;
        QString error;
    };
    // Both flags begin as false, so until the first report the end counts as not reached.
    struct ContentEnd
    {
        bool atEnd = false;
        bool contentIsShorterThanPage = false;
    };
    // Has the size of the visible part as well, which the start of a drag does not report.
    struct DragEnd
    {
        QPointF offset;
        QSizeF visibleSize;
    };
    struct Zoom
    {
        double scale = 1;
        bool isZoomedOut = false;
    };
    struct PageSize
    {
        bool isFixed = false;
        QSizeF size;
    };
    // The range can be missing, so test it before use, whatever hasSelectedText says.
    struct Selection
    {
        bool hasSelectedText = false;
        bool canBeHighlighted = false;
        MenuLocation menuLocation;
        std::optional<LXBookTextRange> range;
    };
    // Tells by noteIconSelected whether the note's icon was hit or the highlight itself.
    struct SelectedHighlight
    {
        LXHighlightToken token;
        MenuLocation menuLocation;
        bool noteIconSelected = false;
    };
    // Serves highlightCreatedSubject and highlightRepeatedSubject alike. Nothing in it says which
    // of the two happened; only the stream does.
    struct CreatedHighlight
    {
        LXHighlightToken token;
        QString context;
        MenuLocation menuLocation;
    };
    struct SelectedImage
    {
        LXBookLocation location;
        QString path;
        QString altText;
        MenuLocation menuLocation;
    };
    // One tap in two coordinate systems, each point with the size that it is measured against.
    // Dividing them gives a relative place: 300 in a viewport that is 1200 wide is a quarter of
    // the way across.
    struct Tap
    {
        QPointF inViewport;
        QSizeF viewportSize;
        QPointF inContent;
        QSizeF contentSize;
    };

    // Keeps a reference to the settings, which therefore have to outlive this object. The
    // content's kind is fixed from here on.
    BookReaderDelegate(const ContentSettings& settings, LXContentKindEnum contentKind);

    // Loading
    EventStream<> didStartLoadingPage;
    EventStream<> didFinishLoadingPage;
    EventStream<> pageLoadCompleteRelay;
    EventStream<LXBookLocation> longPageLoadSubject;
    EventStream<LoadFailure> pageLoadFailedSubject;
    EventStream<> repairedPageShown;
    /// Null until just before the first page loads.
    Published<LXAppearance*> customizeAppearanceSubject;

    // Moving. The published locations are none until the first is reported.
    Published<std::optional<LXBookLocation>> didNavigateSubject;
    // The last place reached by scrolling. A navigation does not change it, so use
    // locationDidChange to follow both.
    Published<std::optional<LXBookLocation>> didScrollSubject;
    /// Comes just before `didNavigateSubject`, for those who must know which move has ended.
    EventStream<Move> didEndMove;
    // Carries the location the view reported with the block; the published places stay as they
    // are.
    EventStream<LXBookLocation> didBlockNavigationSubject;
    Published<bool> didScrollToStartSubject;
    // A late subscriber can still read the last state here, unlike with the events around it.
    Published<ContentEnd> didScrollToEndSubject;
    EventStream<double> didFastScrollSubject;
    EventStream<> didStopFastScrollingSubject;
    EventStream<> onNavigationHistoryClearedSubject;
    EventStream<QUrl> openURL;
    EventStream<> deadLinkFollowed;

    /// Where the reader is, if that is known yet, and then each place that it navigates or scrolls to.
    Stream<LXBookLocation> locationDidChange() const;

    // Wheel, touchpad and keys
    EventStream<QPointF> willBeginScrollDragging;
    EventStream<DragEnd> didEndScrollDragging;
    EventStream<> swipedToChangePage;
    EventStream<> onUserSwipedBeforeFirstPageRelay;
    EventStream<> onUserSwipedPastLastPageRelay;
    EventStream<> willBeginScrollZoom;
    EventStream<> didEndScrollZooming;
    EventStream<> didMoveCaret;

    // Fixed pages
    EventStream<Zoom> fixedLayoutScaleSubject;
    EventStream<PageSize> pageSizeDidChange;

    // The pointer
    EventStream<Selection> selectionChangedSubject;
    // Comes apart from selectionChangedSubject, whose report can itself say that no text is
    // selected.
    EventStream<> nothingToSelect;
    EventStream<SelectedHighlight> highlightSelectedSubject;
    EventStream<CreatedHighlight> highlightCreatedSubject;
    EventStream<CreatedHighlight> highlightRepeatedSubject;
    EventStream<> highlightFailedSubject;
    EventStream<SelectedImage> imageSelectedSubject;
    EventStream<> unhandledContentTapSubject;
    EventStream<Tap> unhandledContentTapWithLocationSubject;

private:
    // These are private because the view calls them through the base class, while the reader's
    // parts only subscribe.
    void showLoadingIndicator() override;
    void hideLoadingIndicator() override;
    void pageLoadComplete() override;
    void onLongPageLoad(const LXBookLocation& location) override;
    void onPageLoadFailed(const LXBookLocation& location, const QString& error) override;
    // This and the next method send nothing on: the view needs their result at once.
    QPixmap placeholderImage(LXContentKindEnum kind) override;
    QColor placeholderBackgroundColor() override;
    void customizeAppearance(LXAppearance& appearance) override;

    void didShowRepairedPage() override;
    void didNavigate(const LXBookLocation& location, const LXNavigation& navigation) override;
    void didBlockNavigation(const LXBookLocation& location) override;
    void didScroll(const LXBookLocation& location) override;
    void didScrollToStartOfContent(bool atStart) override;
    void didScrollToEndOfContent(bool atEnd, bool contentIsShorterThanPage) override;
    void didFastScroll(double velocity) override;
    void didStopFastScrolling() override;
    void onNavigationHistoryCleared() override;
    void open(const QUrl& url) override;
    void foundDeadLink() override;

    void userWillBeginScrollDragging(const QPointF& offset) override;
    void userDidEndScrollDragging(const QPointF& offset, const QSizeF& visibleSize) override;
    void userSwipedToChangePage() override;
    void onUserSwipedBeforeFirstPage() override;
    void onUserSwipedPastLastPage() override;
    void userWillBeginScrollZooming() override;
    void userDidEndScrollZooming() override;
    void userMovedCaret() override;

    void fixedLayoutScaleDidChange(double scale, bool isZoomedOut) override;
    void currentPageSizeUpdated(bool isFixed, const QSizeF& size) override;

    void selectionChanged(bool hasSelectedText, bool canBeHighlighted, const MenuLocation& menuLocation,
                          const std::optional<LXBookTextRange>& range) override;
    void foundNothingToSelect() override;
    void highlightSelected(LXHighlightToken token, const MenuLocation& menuLocation,
                           bool noteIconSelected) override;
    void highlightCreated(LXHighlightToken token, const QString& context,
                          const MenuLocation& menuLocation) override;
    void highlightRepeated(LXHighlightToken token, const QString& context,
                           const MenuLocation& menuLocation) override;
    void highlightFailed() override;
    void imageSelected(const LXBookLocation& location, const QString& path, const QString& altText,
                       const MenuLocation& menuLocation) override;
    void unhandledContentTap() override;
    void unhandledContentTapWithLocation(const QPointF& inViewport, const QSizeF& viewportSize,
                                         const QPointF& inContent, const QSizeF& contentSize) override;

    // Not a copy, so the placeholder's colour follows the content mode of the moment.
    const ContentSettings& m_settings;
    const LXContentKindEnum m_contentKind;
    // Written by didNavigate and didScroll. It is not optional: an empty location stands for one
    // not yet known, and locationDidChange leaves it out.
    Published<LXBookLocation> m_location;
};
