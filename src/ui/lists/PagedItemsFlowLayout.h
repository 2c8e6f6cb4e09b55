#pragma once

#include "ui/lists/CollectionFlowLayout.h"

class QScrollBar;

/// One row of cards that scrolls sideways a page at a time and fades the cards that its edges cut.
/// Shows the first section. Owned by its collection view; scroll buttons follow `didLayout`.
class PagedItemsFlowLayout : public CollectionFlowLayout
{
    Q_OBJECT

public:
    using CollectionFlowLayout::CollectionFlowLayout;

    void scrollToNextPage() { scrollByPages(1); }
    void scrollToPreviousPage() { scrollByPages(-1); }
    bool hasNextPage() const;
    bool hasPreviousPage() const;

    Qt::Orientation scrollDirection() const override { return Qt::Horizontal; }
    int itemsPerRow() const override;
    QSize contentSize(int width) const override;
    QRect itemFrame(IndexPath indexPath) const override;
    QList<IndexPath> itemsIn(const QRect& area) const override;
    double itemOpacity(const QRect& frame, const QRect& visibleArea) const override;

private:
    QScrollBar* scrollBar() const;
    void scrollByPages(int pages);
    int pitch() const { return metrics().itemSize.width() + metrics().minimumLineSpacing; }
};
