#pragma once

#include "praxion/view/Renderer.h"

#include <QPageLayout>
#include <QUrl>

/// Lays a document of a title's site out on paper, with scripts off, and gives its pages. A fixed page
/// of `pageSize` pixels makes one sheet of that size. Fails with `PraxionError`.
Job<PrintSource> printToPdf(const QObject* owner, QUrl url, QPageLayout paper, QSizeF pageSize);
