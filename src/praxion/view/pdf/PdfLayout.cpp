/*
 * Turns page sizes in points into pixel rectangles within one scrollable area. The constructor
 * picks the pages to lay out, finds a scale for them and caps it, then `arrange` places the
 * rectangles from an origin of its own and shifts them to the middle of the final size. Rectangles
 * and scales are indexed from the first page laid out, so lookups subtract it. Nothing changes
 * after construction.
 */
#include "praxion/view/pdf/PdfLayout.h"

namespace {

constexpr double pixelsPerPointAtFullSize = 96.0 / 72;
// Keeps the scale above zero where the view is narrower than the padding and the bar.
constexpr double smallestFit = 0.01;

/// In pixels. Widgets and scroll bars count in `int`, and a tiny page that is fitted enlarges all the others.
constexpr double longestPage = 100'000;
constexpr double longestColumn = 1e9;

/// As in print, the first page stands alone and each later odd one faces the even one before it.
std::pair<int, int> spreadOf(int page, int pageCount)
{
    if (page == 0)
        return {0, 1};
    // Pages count from 0 here: 3 and 4 both give 3 as the first. In a title of four pages, page 3
    // has no partner and the count is 1.
    const int first = page - (page + 1) % 2;
    return {first, std::min(2, pageCount - first)};
}

QSizeF sizeSideBySide(const QList<QSizeF>& sizes)
{
    QSizeF total(0, 0);
    for (const QSizeF& size : sizes)
        total = {total.width() + size.width(), std::max(total.height(), size.height())};
    return total;
}

// `page` is in pixels at full size. With a bar of 20, a view 1000 wide and a page of 800 give
// (1000 - 32 - 20) / 800 = 1.185. The bar's width is taken off even while it is hidden, or its
// appearing would change the fit.
double scaleFor(const ReaderSettings& settings, QSizeF page, QSize view, int barWidth)
{
    if (settings.fit == ReaderSettings::Fit::None)
        return settings.scale;
    const double toWidth = (view.width() - 2 * PdfLayout::padding - barWidth) / page.width();
    const double toHeight = (view.height() - 2 * PdfLayout::padding) / page.height();
    return std::max(smallestFit,
                    settings.fit == ReaderSettings::Fit::Width ? toWidth : std::min(toWidth, toHeight));
}

double largestScale(const QList<QSizeF>& sizes)
{
    double side = 0;
    double column = 0;
    for (const QSizeF& size : sizes) {
        side = std::max({side, size.width(), size.height()});
        column += size.height();
    }
    // Sizes are in points and the limits in pixels, hence the last division: a single page whose
    // longer side is 800 points may be scaled by 100,000 / 800 / (4/3) = 93.75.
    return std::min(longestPage / side, longestColumn / column) / pixelsPerPointAtFullSize;
}

} // namespace

PdfLayout::PdfLayout(const QList<QSizeF>& pageSizes, int page, const ReaderSettings& settings, QSize view,
                     QSize bars)
{
    const auto [first, count] =
        settings.facingPages ? spreadOf(page, int(pageSizes.size())) : std::pair(page, 1);
    const QList<QSizeF> spread = pageSizes.mid(first, count);
    m_firstPage = settings.continuousScroll ? 0 : first;
    m_naturalSize = sizeSideBySide(spread) * pixelsPerPointAtFullSize;
    const QList<QSizeF>& laidOut = settings.continuousScroll ? pageSizes : spread;
    const double limit = largestScale(laidOut);
    m_scale = std::min(scaleFor(settings, m_naturalSize, view, bars.width()), limit);
    // In a column fitted to the width, pages of different widths get their own scales; `m_scale`
    // remains that of the page asked for.
    const bool fitsEach = settings.continuousScroll && settings.fit == ReaderSettings::Fit::Width;
    for (const QSizeF& size : laidOut)
        m_scales << (fitsEach ? std::min(
                         scaleFor(settings, size * pixelsPerPointAtFullSize, view, bars.width()), limit)
                              : m_scale);
    arrange(laidOut, !settings.continuousScroll, view, bars);
}

void PdfLayout::arrange(const QList<QSizeF>& sizes, bool sideBySide, QSize view, QSize bars)
{
    QRect bounds;
    QPoint corner;
    for (qsizetype index = 0; index < sizes.size(); ++index) {
        const QSizeF exact = sizes[index] * m_scales[index] * pixelsPerPointAtFullSize;
        // Rounded down, so that a fitted page doesn't outgrow its room by a pixel, but never to an
        // empty rectangle.
        const QSize pixels = QSize(int(exact.width()), int(exact.height())).expandedTo({1, 1});
        // In a column, the corner's x is the middle line that the pages share, so a page 600 wide
        // starts at -300.
        m_rects << QRect(sideBySide ? corner : corner - QPoint(pixels.width() / 2, 0), pixels);
        bounds |= m_rects.last();
        corner += sideBySide ? QPoint(pixels.width(), 0) : QPoint(0, pixels.height() + padding);
    }

    const QSize padded = bounds.size() + QSize(2 * padding, 2 * padding);
    // The bar at the bottom takes height, which may in turn call for the one at the side, so the
    // width is compared first. With bars of 20, content of 1100 by 790 in a view of 1000 by 800
    // needs both, as 780 are left of the height.
    if (padded.width() > view.width())
        view.rheight() -= bars.height();
    if (padded.height() > view.height())
        view.rwidth() -= bars.width();
    m_size = padded.expandedTo(view);
    // What the view has to spare is halved to centre the pages. The padding is part of `m_size`,
    // so it remains even where nothing is to spare.
    const QSize spare = (m_size - bounds.size()) / 2;
    for (QRect& rect : m_rects)
        rect.translate(QPoint(spare.width(), spare.height()) - bounds.topLeft());
}

double PdfLayout::pixelsPerPoint(int page) const
{
    return m_scales.at(page - m_firstPage) * pixelsPerPointAtFullSize;
}

int PdfLayout::pageNearest(QPoint point) const
{
    const bool sideBySide = m_rects.first().top() == m_rects.last().top();
    // The last page is left out of the search and so is the answer for a point beyond them all. A
    // point in a gap goes to the page after it: if one ends at 500 and the next begins at 517, 505
    // gives the next. The layout must not be empty.
    const auto found = std::partition_point(m_rects.begin(), m_rects.end() - 1, [&](const QRect& rect) {
        return sideBySide ? rect.right() < point.x() : rect.bottom() < point.y();
    });
    return m_firstPage + int(found - m_rects.begin());
}
