#pragma once

#include "state/BookViewModel.h"

#include <QPixmap>

/// The title's cover in a thin outline, decoded off the main thread to be sharp at `size` on any screen. The
/// default cover for a title that has none.
Job<QPixmap> loadCoverPicture(const QObject* owner, BookViewModelPtr book, QSize size);
