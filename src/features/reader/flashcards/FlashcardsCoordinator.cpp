/*
 * Connects the reader's signals to the flashcard panel's coordinator, which the workbook tab
 * shares. A card wanted from the page brings up the tab and is queued, entering the tab asks for
 * the editor, and a request to store typed text finishes the open edit. Reviews run the other way,
 * from the panel to a window.
 */
#include "features/reader/flashcards/FlashcardsCoordinator.h"

#include "features/reader/model/ReaderViewModel.h"
#include "features/reader/panels/ReaderHost.h"
#include "features/study/flashcards/WorkbookFlashcardsViewController.h"
#include "features/study/review/FlashcardReviewViewController.h"
#include "praxion/ViewerBookViewController.h"
#include "state/BookViewModel.h"

FlashcardsCoordinator::FlashcardsCoordinator(ReaderHost& host)
    : flashcardPanelCoordinator(*host.reader.bookViewModel,
                                [&host] { return host.reader.navigationProtocol.destination(); })
{
    host.makeFlashcardsTab = [this] {
        return new WorkbookFlashcardsViewController(flashcardPanelCoordinator);
    };

    bindReview(host.windows, host.reader.bookViewModel);
    connect(&host, &ReaderHost::flashcardWanted, this,
            [this, &host](const QString& deckUuid, const LXFlashcardContentRecord& front) {
                emit host.workbookWanted(WorkbookTab::Flashcards);
                flashcardPanelCoordinator.queueCard({deckUuid, front});
            });
    connect(&host, &ReaderHost::workbookEntered, this, [this](WorkbookTab tab) {
        if (tab == WorkbookTab::Flashcards)
            emit flashcardPanelCoordinator.editorWanted();
    });
    // The answer goes back through the reference. It is only ever set to false, so that a failure
    // reported by another listener is not overwritten.
    connect(&host, &ReaderHost::storingTypedText, this, [this, &host](bool& isAllStored) {
        // The edit has to be finished first, since the error read next tells whether that worked.
        flashcardPanelCoordinator.finishEdit();
        if (flashcardPanelCoordinator.editError().isEmpty())
            return;
        isAllStored = false;
        emit host.workbookWanted(WorkbookTab::Flashcards); // it may be out of sight
        emit flashcardPanelCoordinator.editorWanted();
    });
}

void FlashcardsCoordinator::bindReview(WindowManaging& windows, const BookViewModelPtr& book)
{
    // Copies the book's pointer, because the parameter is a reference and the signals fire long
    // after this method has returned. The same function serves an outdated review and the screen's
    // own wish to close.
    const auto close = [&windows, book] { windows.closeFlashcardReview(*book); };
    connect(&flashcardPanelCoordinator, &FlashcardPanelCoordinator::reviewOutdated, this, close);
    connect(&flashcardPanelCoordinator, &FlashcardPanelCoordinator::reviewWanted, this,
            [this, &windows, book, close](const FlashcardDeckViewModelPtr& deck) {
                auto* screen = new FlashcardReviewViewController(deck);
                connect(screen, &FlashcardReviewViewController::closeWanted, this, close);
                windows.openFlashcardReview(book, screen);
            });
}
