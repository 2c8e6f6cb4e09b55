/*
 * Turns each figure request from the reader into a viewer: location, image path and alternative
 * text go into a new view controller, which the host's window manager opens for the reader's
 * current book.
 */
#include "features/reader/figures/FiguresCoordinator.h"

#include "features/reader/model/ReaderViewModel.h"
#include "features/reader/panels/ReaderHost.h"
#include "features/study/figures/FigureViewerViewController.h"

FiguresCoordinator::FiguresCoordinator(ReaderHost& host)
{
    connect(&host, &ReaderHost::figureWanted, this,
            [&host](const LXBookLocation& location, const QString& imagePath, const QString& altText) {
                const BookViewModelPtr& book = host.reader.bookViewModel;
                host.windows.openFigureViewer(
                    book, new FigureViewerViewController(host.windows, book, {location, imagePath, altText}));
            });
}
