#pragma once

#include "core/Colors.h"
#include "ui/views/BasicView.h"

/// A background that fades from the top down.
class GradientView : public BasicView
{
    Q_OBJECT

public:
    using BasicView::BasicView;

    void setColors(DynamicColor starting, DynamicColor ending);

protected:
    QLinearGradient gradient(QPointF from, QPointF to) const;
    void paintEvent(QPaintEvent* event) override;

private:
    DynamicColor m_startingColor = Colors::PaletteDropShadow;
    DynamicColor m_endingColor = Colors::PaletteDefaultBackground;
};

/// A diagonal fade whose lower edge rises from left to right.
class SlantedGradientView : public GradientView
{
    Q_OBJECT

public:
    static constexpr int bottomOffset = 12;

    explicit SlantedGradientView(QWidget* parent = nullptr);

protected:
    void paintEvent(QPaintEvent* event) override;
};
