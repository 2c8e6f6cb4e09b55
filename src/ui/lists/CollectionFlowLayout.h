#pragma once

#include "ui/lists/IndexPath.h"

#include <QList>
#include <QMargins>
#include <QObject>
#include <QRect>

/// Where the cards of a collection view lie: in rows that wrap, section under section. Frames are
/// worked out rather than stored, left to right; the view, which owns the layout, mirrors them.
class CollectionFlowLayout : public QObject
{
    Q_OBJECT

public:
    struct Metrics
    {
        QSize itemSize{50, 50};
        int minimumInteritemSpacing = 10;
        int minimumLineSpacing = 10;
        QMargins sectionInset;
        int headerHeight = 0;
    };

    explicit CollectionFlowLayout(Metrics metrics) : m_metrics(metrics) {}

    const Metrics& metrics() const { return m_metrics; }

    /// Takes the number of items of each section and the width of the view.
    void prepare(QList<int> itemCounts, int width);

    virtual Qt::Orientation scrollDirection() const { return Qt::Vertical; }
    virtual int itemsPerRow() const { return columnsIn(m_width); }
    virtual QSize contentSize(int width) const;
    virtual QRect itemFrame(IndexPath indexPath) const;
    virtual QList<IndexPath> itemsIn(const QRect& area) const;
    QRect headerFrame(int section) const;

    virtual double itemOpacity(const QRect& /*frame*/, const QRect& /*visibleArea*/) const { return 1; }

signals:
    /// The view has placed its cards, after scrolling, resizing or reloading.
    void didLayout();

protected:
    int itemCount(int section) const { return m_itemCounts.value(section); }
    int viewWidth() const { return m_width; }

private:
    int columnsIn(int width) const;
    int rowPitch() const { return m_metrics.itemSize.height() + m_metrics.minimumLineSpacing; }
    int sectionHeight(int itemCount, int columns) const;
    int firstRowTop(int section) const;

    Metrics m_metrics;
    QList<int> m_itemCounts;
    QList<int> m_sectionTops;
    int m_width = 0;
};
