/*
 * Fixes the view's size and corners, then starts a load for that same size; the image is set once
 * the load has finished.
 */
#include "features/covers/CoverThumbnail.h"

#include "features/covers/CoverPicture.h"

CoverThumbnail::CoverThumbnail(const BookViewModelPtr& book, QWidget* parent) : BasicImageView(parent)
{
    setFixedSize(coverSize);
    setCornerRadius(Spacing::tiny);
    load(book);
}

Job<> CoverThumbnail::load(BookViewModelPtr book)
{
    setImage(co_await loadCoverPicture(this, book, coverSize));
}
