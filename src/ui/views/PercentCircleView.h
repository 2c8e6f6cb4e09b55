#pragma once

#include "core/DynamicColor.h"
#include "platform/Job.h"

#include <QWidget>

/// A ring that fills clockwise from the top.
class PercentCircleView : public QWidget
{
    Q_OBJECT

public:
    explicit PercentCircleView(QWidget* parent = nullptr);

    /// The widths of the filled ring and of the track under it.
    void setRingWidths(qreal inner, qreal outer);
    void setFillColor(DynamicColor color);

    /// From 0 to 1.
    qreal percent() const { return m_percent; }
    void animatePercent(qreal fraction);

    QSize sizeHint() const override { return {96, 96}; }

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    LatestJob<> m_filling;
    DynamicColor m_fillColor = DynamicColor::opaque(0xE06107);
    qreal m_innerWidth = 16;
    qreal m_outerWidth = 18;
    qreal m_percent = 0;
    qreal m_shown = 0; ///< Trails `m_percent` while the ring fills.
};
