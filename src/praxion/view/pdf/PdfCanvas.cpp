/*
 * Shows the pages of a PDF in a scroll area, with a child view for each page in sight and for its
 * neighbours. The reader's place is an anchor: a page, a fraction of that page, and the spot in
 * the viewport where it belongs, counted from the middle across and from the top down. relayout()
 * turns the anchor into scroll bar values, while scrolling by the user goes through
 * followReader(), which turns those values back into an anchor. m_isLayingOut keeps the one from
 * setting off the other. Page views are placed once show() has set m_isShowing.
 */
#include "praxion/view/pdf/PdfCanvas.h"

#include <QKeyEvent>
#include <QScopedValueRollback>
#include <QScrollBar>
#include <QWheelEvent>

namespace {

constexpr int lineStep = 40;
/// How far into the view the reader's place stands, as in scrolled text.
constexpr int readingLine = 48;
/// A hand that turns the wheel may move the pointer this far.
constexpr int sameSpot = 20;

} // namespace

PdfCanvas::PdfCanvas(std::shared_ptr<PdfSource> source, QWidget* parent)
    : QAbstractScrollArea(parent), m_source(std::move(source))
{
    setFrameShape(NoFrame);
    // The sums below count scroll values from the left edge, also where the application's language
    // runs from right to left.
    setLayoutDirection(Qt::LeftToRight);
    setAutoFillBackground(true); // behind the scroll bars
    viewport()->setAutoFillBackground(true);
    viewport()->setMouseTracking(true);
    horizontalScrollBar()->setSingleStep(lineStep);
    verticalScrollBar()->setSingleStep(lineStep);
    apply(m_settings);
}

void PdfCanvas::apply(const ReaderSettings& settings)
{
    // Compares with the old settings, so it has to come before they are replaced. A new scale
    // without a point to zoom around keeps the anchor there is.
    const bool isZoom =
        settings.scaledAround
        && std::pair(settings.fit, settings.scale) != std::pair(m_settings.fit, m_settings.scale);
    // Reads the layout and scroll values of the old scale, which relayout() replaces.
    if (isZoom)
        holdInPlace(settings.scaledAround->toPoint());
    m_settings = settings;
    QPalette surround;
    for (const QPalette::ColorRole role : {backgroundRole(), viewport()->backgroundRole()})
        surround.setColor(role, settings.pdfSurround);
    setPalette(surround);
    {
        // A new policy can show or hide a bar and so resize the viewport. Without the guard each
        // such resize would start a layout of its own before the one below.
        const QScopedValueRollback layingOut(m_isLayingOut, true);
        setVerticalScrollBarPolicy(settings.hidesVerticalBar ? Qt::ScrollBarAlwaysOff
                                                             : Qt::ScrollBarAsNeeded);
        setHorizontalScrollBarPolicy(settings.hidesHorizontalBar ? Qt::ScrollBarAlwaysOff
                                                                 : Qt::ScrollBarAsNeeded);
    }
    relayout();
    // Zooming can bring another page to the reading line. The anchor is kept rather than read back
    // from the bars, whose whole pixels would shift it a little at each step.
    if (isZoom)
        followReader(Anchor::Kept);
}

void PdfCanvas::setMarks(const PdfMarks& marks)
{
    m_marks = marks;
    for (PdfPageView* view : std::as_const(m_views))
        view->setMarks(marks);
}

void PdfCanvas::setScrollHeight(int height)
{
    if (std::exchange(m_scrollHeight, height) != height)
        relayout();
}

void PdfCanvas::showPage(int page, std::optional<QPointF> point)
{
    // A point comes to the middle of the view, at the reading line. Without one, the top of the
    // page is shown and the position across stays as it was.
    if (point)
        show(page, fractionOf(page, *point), {0, readingLine});
    else
        show(page, {m_anchor.x(), 0}, {m_anchorAt.x(), PdfLayout::padding});
}

void PdfCanvas::showEndOf(int page)
{
    // The fraction 1 is the bottom edge of the page, which is to stand just above the bottom of
    // the view.
    show(page, {m_anchor.x(), 1}, {m_anchorAt.x(), viewport()->height() - PdfLayout::padding});
    if (horizontalScrollBar()->maximum() == 0)
        m_page = m_layout.firstPage(); // by which a spread is known, whichever way it was turned to
}

/// Where there is more to come, some of it shows too.
bool PdfCanvas::reveal(int page, const QRectF& box)
{
    // False means that nothing moved, either because the box is in sight already or because there
    // is nothing here to move to.
    if (!m_layout.contains(page) || box.isNull())
        return false;
    const double scale = m_layout.pixelsPerPoint(page);
    // From points on the page to pixels in the viewport. At 2 pixels per point, a box at (50, 100)
    // on a page laid out at (10, 300), scrolled by (0, 200), stands at (110, 300).
    const QRect there = QRectF(box.topLeft() * scale, box.size() * scale)
                            .toAlignedRect()
                            .translated(m_layout.rectOf(page).topLeft() - offset());
    const QRect sight = viewport()->rect();
    const bool isAcross = there.left() >= 0 && there.right() <= sight.right();
    const bool isAbove = there.top() < 0;
    const bool isBelow = there.bottom() > sight.bottom();
    if (isAcross && !isAbove && !isBelow)
        return false;
    // Counted from the middle, as anchors are. In a view 800 wide, a box at 300 gives -100, and
    // relayout() puts it back at 400 - 100 = 300, so a box that fits across doesn't move sideways.
    const int x = isAcross ? there.x() - sight.width() / 2 : 0;
    const int y = isAbove ? readingLine : isBelow ? sight.height() / 3 : there.y();
    show(page, fractionOf(page, box.topLeft()), {x, y});
    return true;
}

void PdfCanvas::scrollTo(int page, const QRectF& box)
{
    // reveal() needs the page in the layout, so it is shown first. show() doesn't report a change
    // of page, which is why that is done here.
    if (!m_layout.contains(page)) {
        showPage(page);
        emit pageScrolledTo(page);
    }
    if (reveal(page, box))
        followReader(Anchor::Kept);
}

void PdfCanvas::show(int page, QPointF anchor, QPoint at)
{
    // From here on placeViews() makes views. The page must be one of the document's, since the
    // layout is built around it.
    m_isShowing = true;
    m_page = m_anchorPage = page;
    m_anchor = anchor;
    m_anchorAt = at;
    relayout();
}

// Fractions outlast a change of scale, as pixels would not: the point (153, 198) on a page of 612
// by 792 is (0.25, 0.25) at any zoom.
QPointF PdfCanvas::fractionOf(int page, QPointF point) const
{
    const QSizeF size = m_source->pageSizes().at(page);
    return {point.x() / size.width(), point.y() / size.height()};
}

void PdfCanvas::keepInSight(int page, const QRectF& row)
{
    // Once the view scrolls sideways, the reader's own position across counts, and is left alone.
    if (row.isNull() || horizontalScrollBar()->maximum() > 0 || !m_layout.contains(page))
        return;
    const QRect current = m_layout.rectOf(m_anchorPage);
    const double middle =
        m_layout.rectOf(page).x() + row.center().x() * m_layout.pixelsPerPoint(page) - current.x();
    // Measured in widths of the anchor page, though the row may be on the page facing it: with
    // pages 500 wide side by side, a row centred on the right one gives 750 / 500 = 1.5.
    setMiddle(middle / current.width());
}

double PdfCanvas::middle() const
{
    const QRect page = m_layout.rectOf(m_page);
    // Undoes the sum in relayout(): scrolled by 100 in a view 800 wide, over a page at 20 that is
    // 960 wide, this is (100 + 400 - 20) / 960 = 0.5.
    return (offset().x() + viewport()->width() / 2.0 - page.x()) / page.width();
}

/// Seen with the next layout.
void PdfCanvas::setMiddle(double middle)
{
    m_anchor.setX(middle);
    m_anchorAt.setX(0);
}

std::optional<QPointF> PdfCanvas::pointInSight() const
{
    // Where the view's corner lies on the page. There is no point to give if the page stands just
    // as showPage() leaves it, or if it begins below the reading line: a page 100 down the view
    // has a depth of 48 - 100 = -52.
    const QPoint corner = offset() - m_layout.rectOf(m_page).topLeft();
    const int depth = corner.y() + readingLine;
    if (corner.y() == -PdfLayout::padding || depth < 0)
        return std::nullopt;
    return QPointF(corner.x(), depth) / m_layout.pixelsPerPoint(m_page);
}

/// Past the end, a bar would pass the event on, and whoever gets it next counts it as another push to turn
/// the page.
void PdfCanvas::wheelEvent(QWheelEvent* event)
{
    const QPoint delta = event->angleDelta();
    if (event->modifiers() & Qt::ShiftModifier && delta.x() == 0) {
        // Passed on without modifiers, or an event with no delta at all would come back here with
        // Shift still set and recurse without end.
        QWheelEvent sideways(event->position(), event->globalPosition(), event->pixelDelta().transposed(),
                             delta.transposed(), event->buttons(), {}, event->phase(), event->inverted());
        wheelEvent(&sideways);
        return event->accept();
    }
    const bool isSideways = std::abs(delta.x()) > std::abs(delta.y());
    const QScrollBar* bar = isSideways ? horizontalScrollBar() : verticalScrollBar();
    // A positive delta scrolls towards the minimum.
    const int end = (isSideways ? delta.x() : delta.y()) > 0 ? bar->minimum() : bar->maximum();
    if (bar->value() != end)
        QAbstractScrollArea::wheelEvent(event);
    event->accept();
}

std::optional<int> PdfCanvas::pageAwaitedFor(int page) const
{
    // A page turned to is awaited together with the rest of its spread. In continuous scroll the
    // empty layout leaves just the page itself. Pages without a view don't count as awaited.
    const PdfLayout spread = m_settings.continuousScroll ? PdfLayout() : layoutAround(page);
    for (const auto& [each, view] : m_views.asKeyValueRange()) {
        if ((each == page || spread.contains(each)) && view->drawn().isRunning())
            return each;
    }
    return std::nullopt;
}

bool PdfCanvas::showsLineAt(int page, QPointF point) const
{
    if (!m_layout.contains(page))
        return false;
    // The lowest strip doesn't count until the end, since a page step repeats it at the top: in a
    // view 600 high, lines down to 560 count, and the step is 560.
    const bool isAtEnd = offset().y() == verticalScrollBar()->maximum();
    const QRect sight(offset(), viewport()->size() - QSize(0, isAtEnd ? 0 : lineStep));
    return sight.contains(m_layout.rectOf(page).topLeft()
                          + (point * m_layout.pixelsPerPoint(page)).toPoint());
}

QPoint PdfCanvas::offset() const
{
    return {horizontalScrollBar()->value(), verticalScrollBar()->value()};
}

void PdfCanvas::resizeEvent(QResizeEvent*)
{
    // Setting the ranges in relayout() can show or hide a bar, which resizes the viewport and
    // would lead back into relayout().
    if (!m_isLayingOut)
        relayout();
}

void PdfCanvas::scrollContentsBy(int, int)
{
    // Values set by relayout() come from the anchor, which must not be overwritten with their
    // rounded or clamped result.
    if (!m_isLayingOut)
        followReader(Anchor::New);
}

void PdfCanvas::followReader(Anchor anchor)
{
    // The page comes first, since rememberPlace() measures from m_page. The signals come last,
    // when the views are in place.
    const int previous = std::exchange(m_page, pageBeingRead());
    if (anchor == Anchor::New)
        rememberPlace();
    placeViews();
    emit offsetChanged();
    if (m_page != previous)
        emit pageScrolledTo(m_page);
}

void PdfCanvas::keyPressEvent(QKeyEvent* event)
{
    // Each page that a held key runs past would have its drawing given up, and none would ever be seen.
    if (event->isAutoRepeat() && pageAwaitedFor(pageNearest({0, 0})))
        return;
    QScrollBar* bar = verticalScrollBar();
    const bool isShifted = event->modifiers() & Qt::ShiftModifier;
    if (event->key() == Qt::Key_Space)
        bar->triggerAction(isShifted ? QScrollBar::SliderPageStepSub : QScrollBar::SliderPageStepAdd);
    else if (event->key() == Qt::Key_Home)
        bar->triggerAction(QScrollBar::SliderToMinimum);
    else if (event->key() == Qt::Key_End)
        bar->triggerAction(QScrollBar::SliderToMaximum);
    else
        QAbstractScrollArea::keyPressEvent(event);
}

PdfLayout PdfCanvas::layoutAround(int page) const
{
    // Room for a bar is reckoned whether or not it is showing, and from the full size of the
    // widget. Otherwise a bar that appears would change the layout that called for it.
    const QSize bars(m_settings.hidesVerticalBar ? 0 : verticalScrollBar()->sizeHint().width(),
                     m_settings.hidesHorizontalBar ? 0 : horizontalScrollBar()->sizeHint().height());
    return {m_source->pageSizes(), page, m_settings, size(), bars};
}

void PdfCanvas::relayout()
{
    {
        const QScopedValueRollback layingOut(m_isLayingOut, true);
        m_layout = layoutAround(m_page);
        const QSize content = m_layout.size();
        // The horizontal bar is settled first, because it takes height from the viewport that the
        // vertical range depends on.
        const bool isWide = content.width() > width();
        horizontalScrollBar()->setRange(0, isWide ? content.width() - viewport()->width() : 0);
        horizontalScrollBar()->setPageStep(viewport()->width());
        const int viewHeight = isWide ? viewport()->height() : height(); // now that the bar is there
        // Content shorter than the view gives a negative maximum, which Qt raises to 0.
        // m_scrollHeight can lengthen the range beyond the pages.
        verticalScrollBar()->setRange(0, std::max(content.height(), m_scrollHeight) - viewHeight);
        verticalScrollBar()->setPageStep(std::max(lineStep, viewHeight - lineStep));

        // The spread may have been turned since. The fractions are kept and now apply to the
        // current page.
        if (!m_layout.contains(m_anchorPage))
            m_anchorPage = m_page;
        const QRect page = m_layout.rectOf(m_anchorPage);
        // A page at 20 that is 960 wide, anchored at 0.5 in a view 800 wide, gives 500 - 400 =
        // 100. Values out of range are clamped by the bar, while the anchor stays exact for the
        // next layout.
        horizontalScrollBar()->setValue(qRound(page.x() + m_anchor.x() * page.width())
                                        - viewport()->width() / 2 - m_anchorAt.x());
        verticalScrollBar()->setValue(qRound(page.y() + m_anchor.y() * page.height()) - m_anchorAt.y());
    }
    placeViews();
    emit layoutChanged();
}

/// While a page that is zoomed has yet to outgrow the view, it stays in the middle, and what was under the
/// pointer moves away from it; that is still what will come back there.
void PdfCanvas::holdInPlace(QPoint position)
{
    const QPoint at = position - QPoint(viewport()->width() / 2, 0);
    // The new spot is stored either way, but the point on the page is kept for a small move: from
    // (10, 200) to (15, 210) is 15, so a run of zoom steps holds on to one point.
    if ((at - std::exchange(m_anchorAt, at)).manhattanLength() < sameSpot)
        return;
    m_anchorPage = pageNearest(position);
    const QRect page = m_layout.rectOf(m_anchorPage);
    const QPointF inside = position + offset() - page.topLeft();
    m_anchor = {inside.x() / page.width(), inside.y() / page.height()};
}

void PdfCanvas::rememberPlace()
{
    m_anchorPage = m_page;
    const QRect page = m_layout.rectOf(m_page);
    // While the page fits across, the bar says nothing about the reader's position, so the one
    // from keepInSight() or an earlier zoom is kept.
    if (horizontalScrollBar()->maximum() > 0)
        setMiddle(middle());
    // The fraction of the page at the top edge of the view: scrolled to 1200 over a page at 1000
    // that is 800 high, it is 0.25.
    m_anchor.setY(double(offset().y() - page.y()) / page.height());
    m_anchorAt.setY(0);
}

std::pair<int, int> PdfCanvas::spread() const
{
    return m_settings.continuousScroll ? std::pair(m_page, m_page)
                                       : std::pair(m_layout.firstPage(), m_layout.lastPage());
}

int PdfCanvas::pageBeingRead() const
{
    // When pages are turned rather than scrolled, scrolling doesn't change the page.
    if (!m_settings.continuousScroll)
        return m_page;
    // On a page under 144 pixels high the line moves up, to 30 for a height of 90, so as not to
    // skip past it. At the end the last page counts, as it may be too short to reach the line.
    const int depth = std::min(readingLine, m_layout.rectOf(m_page).height() / 3);
    const bool isAtEnd = offset().y() == verticalScrollBar()->maximum();
    return isAtEnd ? m_layout.lastPage() : m_layout.pageNearest(offset() + QPoint(0, depth));
}

void PdfCanvas::placeViews()
{
    if (!m_isShowing)
        return;
    const int first = pageNearest({0, 0});
    const int last = pageNearest(viewport()->rect().bottomRight());
    const int reach = m_settings.facingPages ? 2 : 1;

    QList<int> wanted;
    for (int page = first; page <= last; ++page)
        wanted << page;
    // The nearest come first, and the next page before the previous one, which is the order in
    // which new views are drawn. With facing pages, two on either side cover a whole spread.
    for (int step = 1; step <= reach; ++step)
        wanted << last + step << first - step;
    wanted << m_page;
    wanted.removeIf([this](int page) { return page < 0 || page >= m_source->pageSizes().size(); });

    // keys() is a copy, so views can be taken out during the loop.
    for (const int page : m_views.keys()) {
        if (!wanted.contains(page))
            delete m_views.take(page);
    }
    for (const int page : wanted) {
        const bool isLaidOut = m_layout.contains(page);
        // A neighbour outside the current spread gets the size it will have in its own, so that it
        // can be drawn ahead while hidden.
        const QRect rect = (isLaidOut ? m_layout : layoutAround(page)).rectOf(page).translated(-offset());
        keepView(page, rect)->setVisible(isLaidOut && rect.intersects(viewport()->rect()));
    }
}

PdfPageView* PdfCanvas::keepView(int page, const QRect& rect)
{
    PdfPageView* view = viewOf(page);
    const bool isNew = !view;
    if (isNew) {
        view = new PdfPageView(m_source, page, viewport());
        m_views.insert(page, view);
    }
    view->setGeometry(rect);
    view->draw();
    // Views that exist already were given the marks by setMarks().
    if (isNew)
        view->setMarks(m_marks);
    return view;
}
