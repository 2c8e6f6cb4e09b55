/*
 * Centres one brand picture, requested at 128 by 128, in the view, and names it with the title, as
 * a picture alone gives a screen reader nothing to say.
 */
#include "features/program/signin/LaunchViewController.h"

#include "core/BrandImages.h"
#include "core/Colors.h"
#include "ui/images/BasicImageView.h"

#include <QBoxLayout>

namespace {

constexpr QSize logoSize(128, 128);

} // namespace

LaunchViewController::LaunchViewController(const QString& logoName, const QString& title)
{
    setBackgroundColor(Colors::PaletteAllOnes);

    auto* imageView = new BasicImageView;
    imageView->setImage(brandImage(logoName, logoSize));
    imageView->setAccessibleName(title);
    (new QVBoxLayout(this))->addWidget(imageView, 0, Qt::AlignCenter);
}
