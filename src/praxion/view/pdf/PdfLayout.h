#pragma once

#include "praxion/view/ReaderSettings.h"

#include <QList>
#include <QRect>

/// Where a PDF's pages lie in what scrolls: one page, two facing ones, or all in a column. A value.
class PdfLayout
{
public:
    static constexpr int padding = 16;

    PdfLayout() = default;

    /// `page` chooses the spread, and is the page that gets fitted; in a column, each is fitted to the width.
    /// `view` includes the room that the scroll bars take, once they are needed: the width of the one at the
    /// side, and the height of the one at the bottom.
    PdfLayout(const QList<QSizeF>& pageSizes, int page, const ReaderSettings& settings, QSize view,
              QSize bars);

    int firstPage() const { return m_firstPage; }
    int lastPage() const { return m_firstPage + int(m_rects.size()) - 1; }
    bool contains(int page) const { return page >= firstPage() && page <= lastPage(); }

    /// The fitted page or spread in pixels, before scaling.
    QSizeF naturalSize() const { return m_naturalSize; }
    double scale() const { return m_scale; }
    double pixelsPerPoint(int page) const;

    /// With the padding, and never smaller than the view.
    QSize size() const { return m_size; }
    QRect rectOf(int page) const { return m_rects.at(page - m_firstPage); }
    int pageNearest(QPoint point) const;

private:
    void arrange(const QList<QSizeF>& sizes, bool sideBySide, QSize view, QSize bars);

    int m_firstPage = 0;
    QList<QRect> m_rects;
    QSizeF m_naturalSize;
    double m_scale = 1;
    QList<double> m_scales; ///< of each page
    QSize m_size;
};
