/*
 * Checks how pictures are tinted, rounded and fitted, and how a gauge limits its segments. Small
 * test pictures are drawn in code and read back pixel by pixel. Those reads count device pixels,
 * which differ from layout units once a picture has a scale; the views are judged by a pixel of
 * what grab() draws.
 */
#include "core/Colors.h"
#include "platform/Appearance.h"
#include "ui/images/ImageHelpers.h"
#include "ui/images/TintedImageView.h"
#include "ui/views/PercentHalfCircleView.h"

#include <QPainter>
#include <gtest/gtest.h>

namespace {

QPixmap filled(const QColor& color, QSize size)
{
    QPixmap image(size);
    image.fill(color);
    return image;
}

/// 10 by 20 at scale 2: red at the top left, clear elsewhere.
QPixmap cornerMark()
{
    QPixmap image = filled(Qt::transparent, {20, 40});
    QPainter(&image).fillRect(0, 0, 10, 10, Qt::red);
    // Set after painting: with the ratio already at 2, the painter would enlarge the red square to
    // 20 by 20 pixels, and the clear pixel at (15, 5) would be red.
    image.setDevicePixelRatio(2);
    return image;
}

QColor pixel(const QPixmap& image, int x, int y)
{
    return image.toImage().pixelColor(x, y);
}

} // namespace

TEST(ImageHelpers, TintKeepsTransparencyAndScaleAndIsCachedByColour)
{
    const QPixmap image = cornerMark();
    const QPixmap blue = tintedImage(image, Qt::blue);
    EXPECT_EQ(pixel(blue, 5, 5), QColor(Qt::blue));
    EXPECT_EQ(pixel(blue, 15, 5).alpha(), 0);
    EXPECT_EQ(blue.deviceIndependentSize(), QSizeF(10, 20));
    // Equal cache keys mean that both pixmaps share the same data, so the second call returned the
    // stored result.
    EXPECT_EQ(tintedImage(image, Qt::blue).cacheKey(), blue.cacheKey());
    EXPECT_EQ(pixel(tintedImage(image, Qt::green), 5, 5), QColor(Qt::green));
}

TEST(ImageHelpers, RoundsTheCornersAndLeavesANullImageAlone)
{
    const QPixmap rounded = roundedImage(cornerMark(), 4);
    EXPECT_EQ(pixel(rounded, 0, 0).alpha(), 0);
    EXPECT_EQ(pixel(rounded, 8, 8), QColor(Qt::red));
    EXPECT_EQ(pixel(rounded, 10, 20).alpha(), 0);

    EXPECT_TRUE(tintedImage({}, Qt::red).isNull());
    EXPECT_TRUE(roundedImage({}, 4).isNull());
}

TEST(ImageViews, FitThePictureAndTintItForTheAppearance)
{
    TintedImageView view;
    view.resize(100, 100);
    view.setImage(filled(Qt::red, {400, 200}));
    // 400 by 200 shrinks to 100 by 50, and the 50 left over is split into 25 above and 25 below.
    EXPECT_EQ(view.imageRect(), QRect(0, 25, 100, 50));
    EXPECT_EQ(pixel(view.grab(), 50, 50), QColor(Qt::red));

    view.setImageColor(Colors::PaletteBrighterText);
    // The palette colour is set once, so the view has to resolve it again when the preference
    // changes.
    Appearance::shared().setPreference(Appearance::Preference::Dark);
    EXPECT_EQ(pixel(view.grab(), 50, 50), QColor(Qt::white));
    Appearance::shared().setPreference(Appearance::Preference::Light);
    EXPECT_EQ(pixel(view.grab(), 50, 50), QColor(Qt::black));
}

TEST(ImageViews, GaugeSegmentsNeverExceedTheWhole)
{
    PercentHalfCircleView gauge;
    gauge.setProgress(60, 60, 10);
    // 60 leaves 40 of 100 for the second segment and nothing for the third. Below, -5 counts as 0
    // and 500 is cut to the 80 that remain.
    EXPECT_EQ(gauge.progress(), (std::array{60, 40, 0}));
    gauge.setProgress(-5, 20, 500);
    EXPECT_EQ(gauge.progress(), (std::array{0, 20, 80}));
}
