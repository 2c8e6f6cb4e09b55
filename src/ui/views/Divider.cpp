/*
 * Fixes its thickness at one pixel, leaves its length to the layout, and looks up its colour at
 * each paint.
 */
#include "ui/views/Divider.h"

#include "core/Colors.h"

#include <QPainter>

Divider::Divider(Qt::Orientation orientation, QWidget* parent) : QWidget(parent)
{
    if (orientation == Qt::Horizontal)
        setFixedHeight(1);
    else
        setFixedWidth(1);
}

void Divider::paintEvent(QPaintEvent*)
{
    QPainter(this).fillRect(rect(), Colors::separator.resolved());
}
