#pragma once

#include "platform/Timer.h"
#include "ui/views/BasicView.h"

/// Turns each scroll gesture, or burst of wheel steps, into one step to the left or right.
class ScrollWheelView : public BasicView
{
    Q_OBJECT

public:
    using BasicView::BasicView;

signals:
    void onScrollLeft();
    void onScrollRight();

protected:
    void wheelEvent(QWheelEvent* event) override;

private:
    Timer m_burst;
};
