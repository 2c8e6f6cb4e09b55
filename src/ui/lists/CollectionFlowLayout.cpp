/*
 * Works out where cards and headers lie in a vertical flow of sections. `prepare` stores the item
 * counts, the width and the top of each section, and must run again when any count or the width
 * changes, because the frames and `itemsIn` are derived from them. `contentSize` uses the stored
 * counts but takes its own width, so it can be asked about a width that is not yet in use.
 */
#include "ui/lists/CollectionFlowLayout.h"

void CollectionFlowLayout::prepare(QList<int> itemCounts, int width)
{
    m_itemCounts = std::move(itemCounts);
    m_width = width;
    m_sectionTops.clear();
    int top = 0;
    for (const int count : std::as_const(m_itemCounts)) {
        m_sectionTops.append(top);
        top += sectionHeight(count, columnsIn(width));
    }
}

QSize CollectionFlowLayout::contentSize(int width) const
{
    int height = 0;
    for (const int count : m_itemCounts)
        height += sectionHeight(count, columnsIn(width));
    return {width, height};
}

QRect CollectionFlowLayout::itemFrame(IndexPath indexPath) const
{
    const int columns = columnsIn(m_width);
    const QMargins& inset = m_metrics.sectionInset;
    // A full row reaches both edges, so the spare width goes into its gaps.
    const int travel = std::max(0, m_width - inset.left() - inset.right() - m_metrics.itemSize.width());
    // With a travel of 270 and 5 columns, item 7 is in column 2 and lies at 270 * 2 / 4 = 135.
    // Multiplying first puts the last column exactly at the far edge. A single column is centred,
    // which also avoids dividing by zero.
    const int x = columns > 1 ? travel * (indexPath.item % columns) / (columns - 1) : travel / 2;
    const int y = firstRowTop(indexPath.section) + indexPath.item / columns * rowPitch();
    return {QPoint(inset.left() + x, y), m_metrics.itemSize};
}

QList<IndexPath> CollectionFlowLayout::itemsIn(const QRect& area) const
{
    QList<IndexPath> found;
    const int columns = columnsIn(m_width);
    for (int section = 0; section < m_itemCounts.size() && firstRowTop(section) <= area.bottom(); ++section) {
        // An area that starts above the section's first row would give a negative row, hence the
        // floor of 0.
        const int firstRow = std::max(0, (area.top() - firstRowTop(section)) / rowPitch());
        const int lastRow = (area.bottom() - firstRowTop(section)) / rowPitch();
        // The last row may be partly filled, so the section's item count limits the range.
        const int end = std::min(itemCount(section), (lastRow + 1) * columns);
        for (int item = firstRow * columns; item < end; ++item)
            found.append({item, section});
    }
    return found;
}

QRect CollectionFlowLayout::headerFrame(int section) const
{
    return {0, m_sectionTops.value(section), m_width, m_metrics.headerHeight};
}

int CollectionFlowLayout::columnsIn(int width) const
{
    const int room = width - m_metrics.sectionInset.left() - m_metrics.sectionInset.right();
    const int spacing = m_metrics.minimumInteritemSpacing;
    // Five items have four gaps, so one spacing is added to the room: (320 + 10) / (50 + 10) gives
    // 5 columns. The minimum of 1 keeps a narrow view usable and the divisions by the column count
    // valid.
    return std::max(1, (room + spacing) / (m_metrics.itemSize.width() + spacing));
}

int CollectionFlowLayout::sectionHeight(int itemCount, int columns) const
{
    // Rounds up: 7 items in 5 columns take 2 rows. At a pitch of 60 with a spacing of 10 they are
    // 110 high, as no spacing follows the last row. An empty section comes to -10, raised to 0,
    // and keeps its header and insets.
    const int rows = (itemCount + columns - 1) / columns;
    return m_metrics.headerHeight + m_metrics.sectionInset.top() + m_metrics.sectionInset.bottom()
           + std::max(0, rows * rowPitch() - m_metrics.minimumLineSpacing);
}

int CollectionFlowLayout::firstRowTop(int section) const
{
    return m_sectionTops.value(section) + m_metrics.headerHeight + m_metrics.sectionInset.top();
}
