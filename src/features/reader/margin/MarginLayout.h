#pragma once

#include "praxion/LXContentPointOfInterestSet.h"

/// Where the margin's items go: each at its line, or pushed down past those in its way. A page whose items
/// don't fit closes the gaps between them, and then grows, so that the margin is longer than the page's
/// content. A plain value.
class MarginLayout
{
public:
    static constexpr int padding = 5;

    struct Item
    {
        /// In the content's coordinates.
        double y = 0;
        qint32 page = 0;
        int height = 0;
    };

    struct Content
    {
        QList<LXContentPoiPageBoundary> pages;
        double height = 0;
    };

    MarginLayout() = default;

    /// Of two items that collide, the earlier stays. None is put above `leastTop`, and content that is
    /// shorter than `viewHeight` leaves them the rest of the view.
    MarginLayout(const QList<Item>& items, const Content& content, int viewHeight, int leastTop);

    /// Of each item, in the margin's coordinates.
    const QList<int>& tops() const { return m_tops; }
    int height() const { return qRound(m_height); }

    /// How far the page has to scroll for the margin's end to come into view.
    double adjustedContentHeight() const { return m_adjustedContentHeight; }

    /// The margin passes a page that has grown faster than the content does.
    double contentToMarginY(double y) const;
    double marginToContentY(double y) const;

private:
    /// A page, or two that face each other.
    struct Row
    {
        double top = 0;
        double height = 0;
        bool isBottom = false;
        QList<qsizetype> items = {};
        int growth = 0;
    };

    static QList<Row> rowsOf(const QList<Item>& items, const Content& content);

    QList<int> m_tops;
    /// Without the bottom one, with which the content grows too.
    QList<Row> m_grownRows;
    double m_height = 0;
    double m_adjustedContentHeight = 0;
};
