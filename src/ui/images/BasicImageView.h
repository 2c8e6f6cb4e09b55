#pragma once

#include "ui/support/Spacing.h"
#include "ui/views/BasicView.h"

#include <QPixmap>

#include <optional>

/// A picture, centred and scaled to fit, within the rounded corners of the view. It reports clicks like any
/// view, and is read by screen readers once it has an accessible name.
class BasicImageView : public BasicView
{
    Q_OBJECT

public:
    explicit BasicImageView(QWidget* parent = nullptr);

    const QPixmap& image() const { return m_image; }
    void setImage(const QPixmap& image);

    /// A name from resources/icons.txt, in place of a picture. `side` is the size that it asks for.
    void setImage(const QString& name, int side = Metrics::iconSize);
    void setImageColor(DynamicColor color);

    /// `KeepAspectRatio` at first; `KeepAspectRatioByExpanding` fills the view and crops.
    void setScaling(Qt::AspectRatioMode mode);

    /// Where the picture lies in the view.
    QRect imageRect() const;

    QSize sizeHint() const override { return m_naturalSize.grownBy(contentsMargins()); }

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    void showImage(const QPixmap& image, const QString& name, QSize naturalSize);
    const QPixmap& fittedImage();

    QPixmap m_image;
    QPixmap m_fitted; ///< `m_image` as last painted.
    qreal m_fittedRadius = 0;
    QString m_name;
    QSize m_naturalSize{0, 0};
    std::optional<DynamicColor> m_color;
    Qt::AspectRatioMode m_scaling = Qt::KeepAspectRatio;
};
