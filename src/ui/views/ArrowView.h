#pragma once

#include "ui/views/BasicView.h"

/// A callout: a rounded outline with a pointer in the middle of its top or bottom edge. The pointer
/// lies within the widget, in a contents margin that keeps the layout clear of it.
class ArrowView : public BasicView
{
    Q_OBJECT

public:
    enum class ArrowDirection { up, down };

    static constexpr int arrowHeight = 12;

    explicit ArrowView(QWidget* parent = nullptr);

    ArrowDirection arrowDirection() const { return m_direction; }
    void setArrowDirection(ArrowDirection direction);

    /// The background fills the pointer too.
    void setArrowColor(DynamicColor color) { setBackgroundColor(color); }
    void setMyBorderColor(DynamicColor color) { setBorder(color, surface().borderWidth); }

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    ArrowDirection m_direction = ArrowDirection::up;
};
