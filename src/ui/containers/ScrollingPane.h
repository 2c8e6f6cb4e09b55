#pragma once

#include "ui/views/BasicScrollView.h"

/// Asks for all the height that its pane needs at `width`, and scrolls when it is given less.
class ScrollingPane : public BasicScrollView
{
public:
    /// Takes `pane`.
    ScrollingPane(QWidget* pane, int width);

    QSize sizeHint() const override;

protected:
    bool event(QEvent* event) override;

private:
    const int m_width;
};
