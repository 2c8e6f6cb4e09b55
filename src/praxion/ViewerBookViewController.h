#pragma once

#include "platform/Job.h"
#include "praxion/Book.h"
#include "praxion/BookOpenError.h"
#include "praxion/LXAppearance.h"
#include "praxion/LXBookContentControls.h"
#include "praxion/LXBookReaderDelegate.h"
#include "praxion/LXContentPointOfInterestSet.h"

#include <QWidget>

class LXBookSpeechController;
class QPageLayout;
class QPagedPaintDevice;
struct PrintSource;

/// The widget that shows a title, EPUB or PDF. Owned by the reader's container; link `praxion_view`.
///
/// Nothing is reported until the view has been shown, so there is time to set its delegate, its
/// settings and its first place. Getters show a change at once, and setters keep values in range.
/// The place holds through every resize, and is saved as the title's last location. The view follows
/// its own show and hide events. Tab, and arrow keys that it has no use for, go on to its parent.
class ViewerBookViewController : public QWidget
{
    Q_OBJECT

public:
    /// Fails with `BookOpenError`.
    static Task<std::unique_ptr<ViewerBookViewController>>
    create(BookPtr book, Book::Opening opening = Book::Opening::Chosen);

    /// Starts the web engine, so that an EPUB which is about to be opened need not wait for it.
    static void warmUp();

    ~ViewerBookViewController() override;

    const BookPtr& book() const;
    void setBookReaderDelegate(LXBookReaderDelegate* delegate);

    /// Stops showing the title, for good.
    void bookHasExpired();

    // Moving

    LXNavigation navigate(const LXBookLocation& location);
    /// Makes a place that is in view the one that stays there as the view changes its size. There is no way
    /// back from it, since the reader went nowhere.
    void hold(const LXBookLocation& location);
    /// Empty until the first page has loaded.
    LXBookLocation currentLocation() const;
    /// The current location, or where a jump under way is going. This is what a student calls "this page".
    LXBookLocation destination() const;
    /// What a citation is for: the start of what would be copied, while that is in sight, or else the
    /// `destination`.
    Job<LXBookLocation> citedLocation();
    /// Always false in a PDF, whose pages are told apart by their labels.
    bool isInSight(const LXBookLocation& location) const;

    /// To be called as the reader scrolls a margin, and the page with it. Their place goes along then, which
    /// it doesn't when a margin only shows a screen reader's user something in passing.
    void beginScrolling();

    /// A page of scrolled text is a chapter.
    void nextPage();
    void previousPage();
    bool hasNextPage() const;
    bool hasPreviousPage() const;

    /// Nearest first. Navigating to the first of either list counts as going back or forward.
    QList<LXBookLocation> backNavigationList() const;
    QList<LXBookLocation> forwardNavigationList() const;
    bool canGoBack() const;
    void back();
    void clearNavigationHistory();
    void setClearsNavigationHistoryOnPageTurn(bool clears);
    void setClearsNavigationHistoryOnScroll(bool clears);

    // Reflowable text

    bool isBookReflowable() const;
    /// Null unless the title is reflowable.
    LXBookContentControls* contentControls() const;

    bool canResizeText() const { return isBookReflowable(); }
    int textSize() const;
    void setTextSize(int size);
    int minTextSize() const;
    int maxTextSize() const;

    /// How far scrolled text can go on past its end, as a fraction of the view's height.
    void setOverscrollPercentage(double fraction);

    // Fixed pages

    bool canScale() const { return !isBookReflowable(); }
    /// 1 is the page's own size. While it is fitted, what that comes to.
    double scale() const;
    /// Ends fitting.
    void setScale(double scale);
    double minScale() const;
    double maxScale() const;

    bool canFitToWidth() const { return canScale(); }
    bool canFitToHeight() const { return canScale(); }
    bool isFitToWidth() const;
    bool isFitToHeight() const;
    void fitToWidth();
    /// Shows the whole page, also in a view too narrow for it to fill the height.
    void fitToHeight();

    /// Facing pages and continuous scrolling exclude each other: setting one clears the other.
    bool canSetFacingPages() const;
    bool preferFacingPages() const;
    void setPreferFacingPages(bool facing);
    bool canSetContinuousScroll() const;
    bool continuousScroll() const;
    void setContinuousScroll(bool continuous);

    // Selection and marks

    /// Empty when the copy limit of a PDF is 0.
    QString getSelectionText() const;
    void clearTextSelection();
    /// With the active highlighter; `context` comes back in `highlightCreated`. `awaitsNote` as for
    /// `Book::createHighlight`.
    void highlightSelectedText(const QString& context, bool awaitsNote = false);
    /// Both put no more on the clipboard than the title's copy limit allows.
    void copySelectedText();
    void copyHighlightText(LXHighlightToken token);

    /// Highlights whatever is selected with the pointer, at once.
    bool fastHighlightMode() const;
    void setFastHighlightMode(bool isOn);

    /// Bookmarks the `destination`.
    bool makeUserBookmark();

    /// Marks the words wherever they stand in the pages; an empty text takes the marks away.
    void search(const QString& terms);

    /// Shown on an image under the pointer, for a delegate that has a menu for images.
    void setImageOptionsLabel(const QString& label);

    // Around the page

    LXAppearance& appearance() const;
    /// Asks the delegate for the placeholder again.
    void refreshPlaceholder();
    void setScrollBarVisibility(bool hideVertical, bool hideHorizontal);
    /// When set, sideways swipes don't turn the page.
    void setSwipeOrientationVertical(bool isVertical);

    LXContentPointOfInterestSet& contentPointOfInterestSet() const;
    void setContentPointOfInterestRenderingStyle(LXContentPointOfInterestSet::RenderingStyle style);

    // Reading aloud

    /// One at a time: drop the last before asking for another.
    std::unique_ptr<LXBookSpeechController> createSpeechController();

    // Printing

    /// Prints the pages from `first` to `last` on a QPrinter or QPdfWriter, where their text stays
    /// searchable, and ends with the number of sheets. Fails with `PraxionError`. The view need not be shown.
    /// Closing the view cancels a job that has not reached the printer; one that has runs to its end.
    Task<int> print(LXPageLabelToken first, LXPageLabelToken last, std::shared_ptr<QPagedPaintDevice> device);

signals:
    /// What is in sight may be other text now, also because of a new layout.
    void sightChanged();

protected:
    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;

private:
    struct Parts;

    ViewerBookViewController(BookPtr book, Renderer* renderer);
    Job<QList<PrintSource>> printSources(LXPageLabelToken first, LXPageLabelToken last, QPageLayout paper);

    const std::unique_ptr<Parts> m_parts;
};

/// The reader view, as those know it who only steer it.
using LXBookReaderProtocol = ViewerBookViewController;
