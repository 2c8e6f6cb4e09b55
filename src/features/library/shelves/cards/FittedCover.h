#pragma once

// Covers as cards show them: scaled and rounded once, so that painting one is a plain copy.

#include "platform/Job.h"

#include <QPixmap>

struct CoverShape
{
    static constexpr int cornerRadius = 8;

    QSize size;

    /// Whether an upright cover is stretched to `size`. Otherwise a cover is only ever shrunk.
    bool fills = false;

    qreal pixelRatio = 1;
};

/// Decodes `data` off the main thread, or ends at once with what is cached. Null if it is no image.
Job<QPixmap> loadFittedCover(const QObject* owner, QByteArray data, CoverShape shape);

QPixmap fittedDefaultCover(CoverShape shape);
