#pragma once

#include "praxion/Book.h"
#include "praxion/LXFlashcardRecords.h"

#include <QPixmap>

/// A picture of a title, by its path. A cheap value, which its tasks outlive. Each loads anew, and gives a
/// null picture if the title lacks it or cannot be read.
struct BookImageModel
{
    BookPtr book;
    QString path;

    Task<QPixmap> loadImage() const;
    Task<QPixmap> loadThumbnail() const;
};

/// The asset as a picture; a null one if the load fails or gives none.
Task<QPixmap> pictureOf(Task<std::optional<LXImage>> load);

/// What a screen reader says for a side: its text, or what is known of its picture.
QString spokenText(const LXFlashcardContentRecord& side);
