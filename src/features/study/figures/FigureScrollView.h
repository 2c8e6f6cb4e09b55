#pragma once

#include "features/study/figures/FigureImageView.h"
#include "ui/views/CenteringClipView.h"

/// Magnifies and pans a figure. At a magnification of 1 the figure just fits.
class FigureScrollView : public CenteringClipView
{
    Q_OBJECT

public:
    explicit FigureScrollView(QWidget* parent = nullptr);

    FigureImageView* const imageView;

    /// Starts at a magnification of 1.
    void setPicture(const FigureImageView::Picture& picture);

    double magnification() const { return m_magnification; }
    bool canZoomIn() const;
    bool canZoomOut() const;

    /// What is in the middle of the view stays there. These stop at the limits.
    void zoomIn();
    void zoomOut();

    /// Looks so many lines to the right and down.
    void pan(QPoint lines);

signals:
    void magnificationChanged();

protected:
    bool viewportEvent(QEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void scrollContentsBy(int dx, int dy) override;
    void wheelEvent(QWheelEvent* event) override;

private:
    void setMagnification(double magnification);
    void stepMagnification(double step);
    void magnifyAround(QPointF globalPoint, double magnification);
    void lookFurther(QPoint pixels);
    void sizeImageView();

    double m_magnification = 1;

    /// Where the student has panned to: from the figure's middle, as a fraction of its size.
    QPointF m_offCentre;
    bool m_isSizing = false;
};
