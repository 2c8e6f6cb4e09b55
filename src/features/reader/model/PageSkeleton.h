#pragma once

#include <QPixmap>

/// Faint bars in the shape of a heading and paragraphs, which stand in for a page of that colour while it
/// loads. The rest of the picture is transparent.
QPixmap pageSkeleton(const QColor& pageColor);
