#pragma once

#include "ui/views/BasicView.h"

#include <QPixmap>

/// A view with an image behind its children, standing in its bottom left corner.
class BackgroundImageView : public BasicView
{
    Q_OBJECT

public:
    using BasicView::BasicView;

    void setImage(const QPixmap& image);

    /// Off, the image is stretched over the whole view.
    void setRespectAspectRatio(bool respect);

    /// The image's own size, or less if it would not fit.
    QSizeF aspectFitSize(const QPixmap& image) const;

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    QPixmap m_image;
    bool m_respectAspectRatio = true;
};
