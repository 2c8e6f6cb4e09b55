#pragma once

#include "platform/Job.h"
#include "ui/images/DragSourceImageView.h"

/// A figure that fills the view, on white, and is sharp however large the view is. It keeps only a modest
/// picture of the whole, and has the part in sight drawn anew for the screen.
class FigureImageView : public DragSourceImageView
{
    Q_OBJECT

public:
    /// `overview` is the whole of what `data` holds. Both are empty for a figure that cannot be shown.
    struct Picture
    {
        QByteArray data;
        QPixmap overview;
    };

    static Task<Picture> decode(QByteArray data);

    explicit FigureImageView(QWidget* parent = nullptr);

    void setPicture(const Picture& picture);

    /// Whether what is in sight has been drawn at the present size.
    bool isSharp() const;

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    /// What lies within `clip` when the whole is `size` large, in the screen's pixels.
    struct Detail
    {
        QSize size;
        QRect clip;
        QImage image;
    };

    QSize pixelSize() const { return size() * devicePixelRatio(); }
    QRect pixelsInSight(int margin = 0) const;
    Job<> sharpen();

    QByteArray m_data;
    Detail m_detail;
    LatestJob<> m_sharpening;
};
