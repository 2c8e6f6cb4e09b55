/*
 * Assembles the model of one open title and connects its parts to the view. The members are built
 * in the order of their declaration, which matters: the delegate takes the settings, and the
 * navigation and the way back take the delegate.
 */
#include "features/reader/model/ReaderViewModel.h"

#include "features/reader/model/TableOfContentsViewModel.h"

namespace {

/// The title's model outlives its readers, and may hold the contents of an earlier download.
BookViewModelPtr withCurrentContents(BookViewModelPtr book)
{
    // Runs while the first member is initialised, so the contents are refreshed before the page
    // labels begin to follow them.
    book->tableOfContentsViewModel()->refresh();
    return book;
}

} // namespace

ReaderViewModel::ReaderViewModel(BookViewModelPtr book, LXBookReaderProtocol& reader, QObject* parent)
    : RxViewModel(parent), bookViewModel(withCurrentContents(std::move(book))), navigationProtocol(reader),
      settings(reader), bookReaderDelegate(settings, bookViewModel->book->contentKind()),
      navigation(*bookViewModel, reader, bookReaderDelegate), pageLabelsCoordinator(*bookViewModel),
      backToPageViewModel(reader, bookReaderDelegate)
{
    // The view gets its delegate only now, when the parts that listen to it exist.
    reader.setBookReaderDelegate(&bookReaderDelegate);
    bookReaderDelegate.fixedLayoutScaleSubject.subscribe(this, [this] { settings.publishReaderState(); });
    // The value present at the start is skipped; only a later change of page colour calls for a
    // new placeholder.
    settings.contentMode.dropFirst().subscribe(this, [&reader] { reader.refreshPlaceholder(); });
}
