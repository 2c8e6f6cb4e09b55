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

QString coverAccessibleName(const BookViewModel& book)
{
    const QString name = book.downloadState.value() == DownloadState::bookOnDevice
                             ? BookViewModel::tr("Book card for downloaded book: %1")
                             : BookViewModel::tr("Book card for %1");
    return name.arg(book.book->title());
}
