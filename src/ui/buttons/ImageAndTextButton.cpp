/*
 * Stacks an image over a wrapped title at the distances that `tileLayout()` gives, for the size
 * hint and the painting alike, so a subclass changes both by overriding it.
 */
#include "ui/buttons/ImageAndTextButton.h"

#include "core/Colors.h"
#include "ui/support/Spacing.h"
#include "ui/support/TextBlock.h"

#include <QStyle>

ImageAndTextButton::ImageAndTextButton(const QString& title, const QString& imageName, QWidget* parent)
    : BasicButton(title, Look::Plain, parent)
{
    setImage(imageName, 40);
    setImageColor(Colors::PaletteBrandPrimary);
    setBackgroundColor(Colors::PaletteAllOnes);
    setBorder(Colors::controlBorder);
    setCornerRadius(Metrics::panelRadius);
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Minimum);
}

QSize ImageAndTextButton::sizeHint() const
{
    constexpr int widestTitle = 128;
    const TileLayout tile = tileLayout();
    const TextBlock block(title(), font(), widestTitle);
    // By default, a title that fills 128 needs 128 + 2 * 8 = 144, which is just the minimum width.
    return {std::max(tile.minimumWidth, block.width() + 2 * tile.margin),
            tile.titleTop + block.height() + 2 * tile.margin};
}

void ImageAndTextButton::paintContent(QPainter& painter)
{
    const TileLayout tile = tileLayout();
    // A box twice as high as `imageCentre` puts the image's middle there: 86 high for 43.
    paintImage(painter, QStyle::alignedRect(layoutDirection(), Qt::AlignCenter, iconSize(),
                                            {0, 0, width(), 2 * tile.imageCentre}));

    const QRect box = rect().adjusted(tile.margin, tile.titleTop, -tile.margin, 0);
    // As many whole rows as fit, but at least one: a box 50 high with lines of 16 takes three.
    const int rows = std::max(1, box.height() / fontMetrics().height());
    TextBlock(title(), font(), box.width(), rows)
        .draw(painter, box, currentTextColor(), Qt::AlignHCenter | Qt::AlignTop);
}
