#pragma once

#include "praxion/view/pdf/PdfLayout.h"
#include "praxion/view/pdf/PdfPageView.h"

#include <QAbstractScrollArea>

/// The scrolling surface of a PDF. It lays the pages out, keeps a view for those in sight and their
/// neighbours, and holds its place through every change of size or settings. Owned by the renderer.
class PdfCanvas : public QAbstractScrollArea
{
    Q_OBJECT

public:
    PdfCanvas(std::shared_ptr<PdfSource> source, QWidget* parent);

    void apply(const ReaderSettings& settings);
    void setMarks(const PdfMarks& marks);

    /// Lets it scroll as far as content of this height would.
    void setScrollHeight(int height);

    /// Brings a page to the top of the view; with `point`, that point of it to near the top.
    /// Nothing is drawn before the first call.
    void showPage(int page, std::optional<QPointF> point = std::nullopt);
    /// Brings what lies at `box` of a page that is laid out into sight. False if it is there.
    bool reveal(int page, const QRectF& box);
    /// The same, as the reader's own scrolling; also on to another page.
    void scrollTo(int page, const QRectF& box);
    /// Brings a page's bottom to the bottom of the view.
    void showEndOf(int page);
    /// Has this row of text stay in sight when the view becomes too narrow for its page, as beside a panel.
    void keepInSight(int page, const QRectF& row);
    /// What `showPage` needs to show the current page as it is now: none if that is from its top.
    std::optional<QPointF> pointInSight() const;
    /// Whether a line of text that starts at `point` of the page is in sight.
    bool showsLineAt(int page, QPointF point) const;

    /// As of `Renderer`.
    double middle() const;
    void setMiddle(double middle);
    /// The page that is being read.
    int currentPage() const { return m_page; }
    /// The first and the last of the pages that are read at once; in a column, the current one alone.
    std::pair<int, int> spread() const;
    const PdfLayout& pageLayout() const { return m_layout; }
    QPoint offset() const;

    /// Null unless the page is in sight or next to it.
    PdfPageView* viewOf(int page) const { return m_views.value(page); }
    /// One that `showPage` would show and that is still being drawn.
    std::optional<int> pageAwaitedFor(int page) const;
    int pageNearest(QPoint viewportPoint) const { return m_layout.pageNearest(viewportPoint + offset()); }

signals:
    void layoutChanged();
    void offsetChanged();

    /// The reader has scrolled to another page.
    void pageScrolledTo(int page);

protected:
    void resizeEvent(QResizeEvent* event) override;
    void scrollContentsBy(int dx, int dy) override;
    void keyPressEvent(QKeyEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;

private:
    void show(int page, QPointF anchor, QPoint at);
    QPointF fractionOf(int page, QPointF point) const;
    PdfLayout layoutAround(int page) const;
    void relayout();
    void holdInPlace(QPoint position);
    enum class Anchor { New, Kept };
    void followReader(Anchor anchor);
    void rememberPlace();
    int pageBeingRead() const;
    void placeViews();
    PdfPageView* keepView(int page, const QRect& rect);

    const std::shared_ptr<PdfSource> m_source;
    ReaderSettings m_settings;
    PdfMarks m_marks;
    PdfLayout m_layout;
    QHash<int, PdfPageView*> m_views;
    int m_scrollHeight = 0;
    bool m_isShowing = false;
    bool m_isLayingOut = false;

    int m_page = 0;
    /// The place: `m_anchor`, a fraction of its page, lies at `m_anchorAt`, in pixels from the middle of the
    /// view's top edge. Only the reader's own moves change it, so it cannot drift.
    int m_anchorPage = 0;
    QPointF m_anchor{0.5, 0};
    QPoint m_anchorAt{0, PdfLayout::padding};
};
