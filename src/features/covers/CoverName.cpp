/*
 * Fills a translated phrase with a book's title. The overload for a book picks the phrase by its
 * download state: one other than bookOnDevice, or none, gets the plain wording.
 */
#include "features/covers/CoverName.h"

#include "state/BookViewModel.h"

QString coverAccessibleName(const QString& title, bool isDownloaded)
{
    const QString name = isDownloaded ? BookViewModel::tr("Book card for downloaded book: %1")
                                      : BookViewModel::tr("Book card for %1");
    return name.arg(title);
}

QString coverAccessibleName(const BookViewModel& book)
{
    return coverAccessibleName(book.book->title(), book.downloadState.value() == DownloadState::bookOnDevice);
}
