#pragma once

#include "core/DynamicColor.h"

#include <QWidget>

#include <array>

/// A half-circle gauge of up to three coloured segments.
class PercentHalfCircleView : public QWidget
{
    Q_OBJECT

public:
    explicit PercentHalfCircleView(QWidget* parent = nullptr);

    /// Percentages of the gauge. Each is cut to what those before it leave.
    void setProgress(int first, int second, int third);
    const std::array<int, 3>& progress() const { return m_percentages; }

    /// The first segment is then purple.
    void setColors(DynamicColor second, DynamicColor third);

    QSize sizeHint() const override { return {128, 64}; }

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    std::array<int, 3> m_percentages{};
    std::array<DynamicColor, 3> m_colors;
};
