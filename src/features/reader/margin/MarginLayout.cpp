/*
 * Works out where the items beside the content go, and converts heights between content and
 * margin. The constructor does all the placing: rowsOf groups the items by page,
 * placeBelowCollisions stacks those of a row, and compress closes gaps where a row overflows. What
 * still doesn't fit becomes the row's growth, which moves the rows below it down. The two
 * conversions then need only the rows that have grown.
 */
#include "features/reader/margin/MarginLayout.h"

#include <map>

namespace {

constexpr int padding = MarginLayout::padding;

struct Span
{
    qsizetype item = 0;
    int top = 0;
    int height = 0;

    /// With the padding that belongs to it.
    int bottom() const { return top + height + padding; }
};

/// `placed` is in order from the top, and stays so.
void placeBelowCollisions(Span span, QList<Span>& placed)
{
    // The search finds the first span that ends below the new one's top; each that overlaps then
    // pushes the new one down. With a span at 100 that is 40 high, and so ends at 145, a new one
    // at 120 goes to 150.
    auto next = std::ranges::upper_bound(placed, span.top, {}, &Span::bottom);
    for (; next != placed.end() && next->top < span.bottom(); ++next)
        span.top = next->bottom() + padding;
    placed.insert(next, span);
}

/// Closes the gaps from the bottom up, and gives what is left of `excess`.
int compress(QList<Span>& spans, int leastTop, int excess)
{
    int tightTop = leastTop;
    for (const Span& span : std::as_const(spans))
        tightTop += span.height + padding;
    // Saves no more than the excess, and no more than the gaps hold. Spans at 20 and 100, 30 and
    // 40 high, could end at 85 instead of 145 if leastTop is 5. For an excess of 20 they end at
    // 125, and only the second moves, to 80.
    const int saved = std::clamp(spans.last().bottom() - tightTop, 0, excess);

    int limit = spans.last().bottom() - saved;
    for (auto span = spans.rbegin(); span != spans.rend(); ++span) {
        span->top -= std::max(span->bottom() - limit, 0);
        limit = span->top;
    }
    return excess - saved;
}

} // namespace

MarginLayout::MarginLayout(const QList<Item>& items, const Content& content, int viewHeight, int leastTop)
    : m_tops(items.size())
{
    const double contentHeight = std::max<double>(content.height, viewHeight);
    const bool isOneColumn =
        content.pages.isEmpty() || (content.pages.size() == 2 && content.pages[0].bottomPage);
    int growthAbove = 0;
    int bottomGrowth = 0;

    for (Row& row : rowsOf(items, content)) {
        QList<Span> spans;
        for (const qsizetype i : std::as_const(row.items))
            placeBelowCollisions({i, std::max(qRound(items[i].y) + growthAbove, leastTop), items[i].height},
                                 spans);

        const int top = qRound(row.top) + growthAbove;
        const int bottom = qRound(row.isBottom ? contentHeight : row.top + row.height) + growthAbove;
        row.growth = std::max(spans.last().bottom() - bottom, 0);
        if (!isOneColumn)
            row.growth = compress(spans, std::max(top + padding, leastTop), row.growth);
        for (const Span& span : std::as_const(spans))
            m_tops[span.item] = span.top;

        if (row.isBottom) {
            bottomGrowth = row.growth;
        } else if (row.growth > 0 && row.height > 0) {
            // Later rows start lower by this much. A row without height is left out, since
            // contentToMarginY divides by the height.
            growthAbove += row.growth;
            m_grownRows.append(row);
        }
    }
    m_height = contentHeight + growthAbove + bottomGrowth;
    m_adjustedContentHeight = bottomGrowth > 0 ? contentHeight + bottomGrowth : content.height;
}

/// Only those that have items, from the top down.
QList<MarginLayout::Row> MarginLayout::rowsOf(const QList<Item>& items, const Content& content)
{
    QHash<qint32, LXContentPoiPageBoundary> pages;
    for (const LXContentPoiPageBoundary& page : content.pages)
        pages.insert(page.pageIndex, page);

    // Facing pages of different heights need not begin at the same y.
    const auto isBeside = [](const Row& row, const LXContentPoiPageBoundary& page) {
        // Beside a row from 0 to 800, a page at 20 of the same height has its middle at 420 and
        // joins it, while one at 820 opens a new row. A bottom row takes in whatever follows, so
        // it is the last.
        return row.isBottom || page.yLocation + page.height / 2 < row.top + row.height;
    };
    std::multimap<double, std::pair<qsizetype, LXContentPoiPageBoundary>> fromTheTop;
    for (qsizetype i = 0; i < items.size(); ++i) {
        const auto page = pages.value(items[i].page, {.height = content.height, .bottomPage = true});
        fromTheTop.insert({page.yLocation, {i, page}});
    }

    QList<Row> rows;
    for (const auto& [top, entry] : fromTheTop) {
        const auto& [item, page] = entry;
        if (rows.isEmpty() || !isBeside(rows.last(), page))
            rows.append({top, page.height, page.bottomPage});
        rows.last().items.append(item);
    }
    return rows;
}

double MarginLayout::contentToMarginY(double y) const
{
    double result = y;
    for (const Row& row : m_grownRows)
        result += row.growth * std::clamp((y - row.top) / row.height, 0.0, 1.0);
    return result;
}

double MarginLayout::marginToContentY(double y) const
{
    // Must go from the top down: row.top is in the content's coordinates, so y has to be rid of
    // the growth above it first. In a row from 0 to 800 that grew by 100, 450 becomes 400.
    for (const Row& row : m_grownRows)
        y -= row.growth * std::clamp((y - row.top) / (row.height + row.growth), 0.0, 1.0);
    return y;
}
