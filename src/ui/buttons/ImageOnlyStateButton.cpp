/*
 * Gives the base class an empty title and paints the image in its place, centred and sized at 0.7
 * of the button: 28 in a button of 40.
 */
#include "ui/buttons/ImageOnlyStateButton.h"

#include <QStyle>

ImageOnlyStateButton::ImageOnlyStateButton(QWidget* parent) : ImageOnlyStateButton({}, {}, parent) {}

ImageOnlyStateButton::ImageOnlyStateButton(const QString& imageName, const QString& toolTip, QWidget* parent)
    : TextStateButton({}, parent)
{
    setImage(imageName);
    setToolTip(toolTip);
}

void ImageOnlyStateButton::paintContent(QPainter& painter)
{
    paintImage(painter, QStyle::alignedRect(layoutDirection(), Qt::AlignCenter, size() * 0.7, rect()));
}
