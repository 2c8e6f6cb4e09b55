/*
 * Places the items of section 0 side by side, each one `pitch()` after the last, and derives the
 * content size, the frames and the items in an area from that same step. The page position is not
 * stored here but read from and written to the horizontal scroll bar of the parent. Without a
 * scroll area as parent, there is no next or previous page and scrolling does nothing.
 */
#include "ui/lists/PagedItemsFlowLayout.h"

#include <QAbstractScrollArea>
#include <QScrollBar>

bool PagedItemsFlowLayout::hasNextPage() const
{
    const QScrollBar* bar = scrollBar();
    return bar && bar->value() < bar->maximum();
}

bool PagedItemsFlowLayout::hasPreviousPage() const
{
    const QScrollBar* bar = scrollBar();
    return bar && bar->value() > 0;
}

int PagedItemsFlowLayout::itemsPerRow() const
{
    // The last card needs no gap after it, so one gap is added to the width: cards of 100 with
    // gaps of 10 fit three times into 320, as 330 / 110.
    return std::max(1, (viewWidth() + metrics().minimumLineSpacing) / pitch());
}

QSize PagedItemsFlowLayout::contentSize(int) const
{
    const int rowWidth = std::max(0, itemCount(0) * pitch() - metrics().minimumLineSpacing);
    return QSize(rowWidth, metrics().itemSize.height()).grownBy(metrics().sectionInset);
}

QRect PagedItemsFlowLayout::itemFrame(IndexPath indexPath) const
{
    const QMargins& inset = metrics().sectionInset;
    return {QPoint(inset.left() + indexPath.item * pitch(), inset.top()), metrics().itemSize};
}

QList<IndexPath> PagedItemsFlowLayout::itemsIn(const QRect& area) const
{
    const int left = metrics().sectionInset.left();
    const int end = std::min(itemCount(0), (area.right() - left) / pitch() + 1);
    QList<IndexPath> found;
    for (int item = std::max(0, (area.left() - left) / pitch()); item < end; ++item)
        found.append({item, 0});
    return found;
}

double PagedItemsFlowLayout::itemOpacity(const QRect& frame, const QRect& visibleArea) const
{
    const int widthInSight = frame.intersected(visibleArea).width();
    // A card wholly out of sight counts as opaque, which also keeps a frame without width from
    // being divided by.
    return widthInSight > 0 ? double(widthInSight) / frame.width() : 1;
}

QScrollBar* PagedItemsFlowLayout::scrollBar() const
{
    const auto* view = qobject_cast<QAbstractScrollArea*>(parent());
    return view ? view->horizontalScrollBar() : nullptr;
}

void PagedItemsFlowLayout::scrollByPages(int pages)
{
    const int pageWidth = viewWidth() - metrics().sectionInset.left() - metrics().sectionInset.right();
    if (QScrollBar* bar = scrollBar())
        bar->setValue(bar->value() + pages * pageWidth);
}
