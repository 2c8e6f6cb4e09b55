#pragma once

#include "formats/SectionText.h"
#include "platform/Job.h"
#include "praxion/LXContentPointOfInterestSet.h"
#include "praxion/view/ReaderSettings.h"
#include "praxion/view/Writing.h"

#include <QWidget>

class PdfSource;
class QPageLayout;

enum class Direction { Back = -1, Forward = 1 };

/// What a key steps to in a section's text.
enum class LandmarkKind { Heading, Link, Table, Picture };

/// What part of the content is in view. The content is all that scrolls without a page being turned.
struct Viewport
{
    /// Tells this content from any other.
    int firstSection = 0;
    /// The text in view, up to where the next begins. Empty in a PDF, whose pages all have labels.
    formats::CfiRange inSight;
    QPointF offset;
    /// Without the room that overscroll and `setScrollHeight` add.
    QSizeF contentSize;
    /// Of the fixed page or spread before scaling; empty for flowing text.
    QSizeF pageSize;
    /// The content's start, or its end, is in view.
    bool atStart = true;
    bool atEnd = true;
    /// Where the renderer would scroll by itself; elsewhere, wheel and keys turn the page.
    bool canScrollBack = false;
    bool canScrollForward = false;
    bool canScrollLeft = false;
    bool canScrollRight = false;
    bool hasPreviousPage = false;
    bool hasNextPage = false;

    bool operator==(const Viewport&) const = default;
};

/// Where pages, notes and questions lie in the content, for the margin.
struct ContentLayout
{
    struct Note
    {
        LXHighlightToken highlight;
        double y = 0;
        int pageIndex = 0;
    };

    struct Question
    {
        LXMentivaEnrichmentToken enrichment;
        /// Of the end of its passage.
        double y = 0;
        int pageIndex = 0;
    };

    double height = 0;
    QList<LXContentPoiPageBoundary> pages;
    QList<Note> notes;
    QList<Question> questions;
};

/// The element, or the page, that a set of practice questions follows.
struct QuestionAnchor
{
    LXMentivaEnrichmentToken enrichment;
    formats::Cfi place;
};

struct DrawnHighlight
{
    LXHighlightToken token;
    formats::CfiRange range;
    QColor lightColor;
    QColor darkColor;
    bool hasNote = false;
};

struct TextSelection
{
    formats::CfiRange range;
    QString text;
    /// Around the part that is in view.
    QRect rect;
    bool isByPointer = true;
    /// It was begun at its end, so that keys move its start.
    bool isBackward = false;
};

/// What is being read aloud. The word is empty, but still has its place, when it is not on the page.
struct SpokenText
{
    formats::CfiRange sentence;
    formats::CfiRange word;

    bool operator==(const SpokenText&) const = default;
};

/// What the keyboard shows on the page.
struct Caret
{
    std::optional<formats::CaretPlace> place;
    std::optional<formats::CfiRange> selection;
};

/// A link that a section's text knows nothing of, because it is only an area of the page.
struct PageLink
{
    formats::CfiRange range;
    QString address;
};

struct ClickedImage
{
    formats::Cfi place;
    QString path;
    QString altText;
    /// Where its menu belongs: around the click, or around the picture if that was chosen by keyboard.
    QRect rect;
    bool isDoubleClick = false;
};

/// A run of pages of a PDF, both ends included.
struct PrintSource
{
    std::shared_ptr<PdfSource> pdf;
    int firstPage = 0;
    int lastPage = 0;
};

/// Draws one format. Owned by the reader view, which it fills, and which does all that is the same
/// for every format: history, the order of reports, the saved place, copying, storing highlights,
/// menus, turning pages and zooming by wheel and key, and the margin's feed.
///
/// Any call may come before the first `go`, and nothing is loaded before that. A renderer keeps its
/// place through resizing and settings without reporting a move. Rectangles are in its coordinates.
class Renderer : public QWidget
{
    Q_OBJECT

public:
    struct Traits
    {
        bool isReflowable = false;
        /// Reflowable text is to be shown in pages, unless the reader chooses otherwise.
        bool asksForPages = false;
        bool canFacePages = false;
        bool canScrollContinuously = false;
        bool isRightToLeft = false;
        /// What is selected may go on in the next section.
        bool selectsAcrossSections = false;
        /// Where a title opens for the first time.
        formats::Cfi start;
    };

    virtual Traits traits() const = 0;
    virtual void apply(const ReaderSettings& settings) = 0;
    /// The scale that the last settings come to in the present size, at once.
    virtual double scale() const = 0;
    /// Which part of the page lies in the view's middle, from 0 at its left edge to 1.
    virtual double middle() const { return 0.5; }

    /// Both end in `arrived` with `ticket`, at once or later, and a `go` may overtake what is under
    /// way. A place beyond the title means its last page. Turning past either end does nothing.
    virtual void go(const formats::Cfi& place, int ticket) = 0;
    /// As `go`, back to where the reader left off, with the same part of a wide page in the view's middle.
    virtual void resume(const formats::Cfi& place, double /*middle*/, int ticket) { go(place, ticket); }
    virtual void turnPage(Direction direction, int ticket) = 0;

    /// All of the title's, in reading order.
    virtual void setHighlights(const QList<DrawnHighlight>& highlights) = 0;
    /// All of the title's. They are only measured, for the `contentLayout`.
    virtual void setQuestionAnchors(const QList<QuestionAnchor>& anchors) = 0;
    /// `LXBookSearchTermLocator` finds them in a text. Empty for none.
    virtual void setSearchTerms(const QString& terms) = 0;
    virtual void setSpokenText(const std::optional<SpokenText>& text) = 0;
    virtual void clearSelection() = 0;
    /// Answered by `copied` with what is selected at this moment, also if that has yet to be reported.
    virtual void copySelection() = 0;

    virtual void setCaret(const Caret& caret) = 0;
    /// Scrolls, or turns columns, only if `place` is out of sight, and reports no move. Does nothing for
    /// a section that is not shown.
    virtual void reveal(const formats::Cfi& place) = 0;
    /// The words and the box of a stretch that is shown, as if the pointer had selected it.
    virtual Job<TextSelection> describe(formats::CfiRange range) = 0;
    /// The place on the next line of the page, or at the edge of this one. None if that can't be told.
    virtual Job<std::optional<formats::CaretPlace>> stepByLine(formats::CaretPlace caret, Direction direction,
                                                               bool toEdge) = 0;
    /// Of the caret's line.
    virtual Job<Writing> writingAt(formats::CaretPlace caret) = 0;

    /// What Select All takes in with a section. None if that is its text.
    virtual Job<std::optional<formats::CfiRange>> allBeside(int /*section*/) { co_return std::nullopt; }

    /// The next spine item or page in the reading order.
    virtual std::optional<int> sectionBeside(int section, Direction direction) const = 0;
    /// The next that may hold a landmark of that kind.
    virtual Job<std::optional<int>> sectionWith(LandmarkKind /*kind*/, int section, Direction direction)
    {
        co_return sectionBeside(section, direction);
    }
    virtual Job<QList<PageLink>> linksOn(int /*section*/) { co_return QList<PageLink>(); }
    /// What is shown with a section, or in its place, and is no part of its text. Known once the section has
    /// arrived.
    virtual QString noticeOn(int /*section*/) const { return {}; }
    /// As a click would. `address` is that of a link in the section's text, or of one from `linksOn`.
    virtual Job<> followLink(int section, QString address) = 0;
    /// Plays or pauses a recording, or opens or closes what a summary stands for.
    virtual void operate(const formats::Cfi& /*control*/) {}

    /// The first line in view, from a renderer whose reports of scrolling may name no more than the page.
    virtual Job<std::optional<formats::Cfi>> firstLineInSight() { co_return std::nullopt; }

    /// Counts as the reader's own scrolling.
    virtual void scrollTo(double y) = 0;
    /// Where the reader has scrolled to, if `scrolled` is yet to tell. For when that would be too late, since
    /// it waits for the answer. One that takes too long goes to `tellLate`, which may outlive the renderer.
    virtual std::optional<formats::Cfi>
    unreportedPlace(const std::function<void(const formats::Cfi&)>& /*tellLate*/)
    {
        return std::nullopt;
    }
    virtual void setScrollHeight(double height) = 0;

    /// What lies from `start` up to `end`, or to the title's end. Fails with `PraxionError`.
    virtual Job<QList<PrintSource>> printSources(formats::Cfi start, std::optional<formats::Cfi> end,
                                                 QPageLayout paper) = 0;

    const Viewport& viewport() const { return m_viewport; }
    /// Of the sections that have been shown.
    const formats::FoldedText& folded() const { return m_folded; }
    const ContentLayout& contentLayout() const { return m_contentLayout; }

signals:
    /// A move has to wait for something. The first needs no telling.
    void loading(const formats::Cfi& place);
    /// The page shows and the viewport is up to date. After `go`, `place` is the one that was given.
    /// With an `error`, not even a notice stands in for the page. Ticket 0 is for a page that has failed by
    /// itself.
    void arrived(const formats::Cfi& place, int ticket, const QString& error = {});
    /// The reader has scrolled, and `place` is now at the top.
    void scrolled(const formats::Cfi& place);
    /// The first page that had to be repaired before it could be shown has arrived.
    void repairedPageShown();
    /// Any scrolling by the reader, while `viewport` is still the old one.
    void aboutToScroll();
    /// Answers `setSpokenText` if its word cannot be seen, unless a move is under way.
    void spokenTextOutOfSight();

    /// When a selection is complete, not while it is dragged; none when it has gone.
    void selectionChanged(const std::optional<TextSelection>& selection);
    /// A gesture that selects text has met none.
    void nothingSelected();
    void copied(const QString& text);
    void highlightClicked(LXHighlightToken token, const QRect& rect, bool onNoteIcon);
    void imageClicked(const ClickedImage& image);
    void innerLinkClicked(const formats::Cfi& target);
    /// What it leads to is missing from the title.
    void deadLinkClicked();
    /// Any address; the view decides which are safe to pass on.
    void outerLinkClicked(const QUrl& url);
    /// A click that meant none of the above.
    void tapped(const QPointF& position);
    /// Follows a tap on text or near it, or a click on a highlight.
    void textClicked(const formats::CaretPlace& place);

    void foldedChanged();
    void viewportChanged();
    void contentLayoutChanged();

protected:
    void setFolded(int section, const QList<formats::CfiRange>& folded);
    void setViewport(const Viewport& viewport);
    void setContentLayout(const ContentLayout& layout);

private:
    formats::FoldedText m_folded;
    Viewport m_viewport;
    ContentLayout m_contentLayout;
};
