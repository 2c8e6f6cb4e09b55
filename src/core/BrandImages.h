#pragma once

#include <QIcon>
#include <QPixmap>

/// One of the brand's pictures, by the name that the configuration gives it, fitted into `size` and
/// sharp on every screen. Null for an unknown name.
QPixmap brandImage(const QString& name, QSize size);

/// What a title without a cover shows, 300 by 400.
QPixmap defaultBookCover();

QIcon applicationIcon();
