#pragma once

#include "ui/images/BasicImageView.h"

/// A picture that can be dragged into another program, where its title allows copying.
class DragSourceImageView : public BasicImageView
{
    Q_OBJECT

public:
    using BasicImageView::BasicImageView;

    void setAllowImageCopy(bool allows) { m_allowsCopy = allows; }

protected:
    void mouseMoveEvent(QMouseEvent* event) override;

private:
    bool m_allowsCopy = false;
};
