#pragma once

#include <QList>
#include <QRectF>

#include <algorithm>
#include <optional>
#include <vector>

/// The lines of a page as the eye sees them, from the boxes of its runs of text in reading order. A value.
class PdfRows
{
public:
    struct Row
    {
        QRectF box; ///< without a large initial
        QList<QRectF> runs;

        /// How far along the row a point is: across the page, or down it.
        double along(QPointF point) const { return isUpright(box) ? point.y() : point.x(); }
        /// The place on the row's text that is nearest to `point`.
        QPointF nearest(QPointF point) const;

        void append(const QList<QRectF>& more);
    };

    PdfRows() = default;
    explicit PdfRows(const std::vector<QRectF>& runs);

    bool isEmpty() const { return m_rows.isEmpty(); }
    int size() const { return int(m_rows.size()); }
    const Row& at(int index) const { return m_rows.at(index); }

    /// The row that a pointer at `point` means, which need not be the nearest: past the end of a paragraph's
    /// last line, it is that line. There must be one.
    int rowAt(QPointF point) const;
    /// The first to be read of those that begin below and to the right of `corner`, but for what stands much
    /// lower: the number at a page's foot may come first in its text.
    std::optional<int> rowBelow(QPointF corner) const;
    /// Whether a pointer is level with a row, however far it is past its ends.
    bool isLevel(int row, QPointF point) const;

    /// Those that start a little further in than the lines right above and below, as a new paragraph does.
    QList<int> indented() const;

    /// As a line is that runs up or down the page. A letter may be as narrow, but not as tall.
    static bool isUpright(const QRectF& box) { return box.height() > std::max(3 * box.width(), 15.0); }

private:
    void joinStacked();
    double distance(int row, QPointF point) const;
    QRectF columnAround(int row) const;

    QList<Row> m_rows;
};
