#include "features/reader/flashcards/FlashcardsCoordinator.h"

#include "features/reader/model/ReaderViewModel.h"
#include "features/reader/panels/ReaderHost.h"
#include "features/study/flashcards/WorkbookFlashcardsViewController.h"
#include "praxion/ViewerBookViewController.h"
#include "state/BookViewModel.h"
#include "ui/sheets/Question.h"

FlashcardsCoordinator::FlashcardsCoordinator(ReaderHost& host)
    : flashcardPanelCoordinator(*host.reader.bookViewModel,
                                [&host] { return host.reader.navigationProtocol.currentLocation(); })
{
    host.makeFlashcardsTab = [this] {
        return new WorkbookFlashcardsViewController(flashcardPanelCoordinator);
    };

    connect(&host, &ReaderHost::flashcardWanted, this,
            [this, &host](const QString& deckUuid, const LXFlashcardContentRecord& front) {
                emit host.workbookWanted(WorkbookTab::Flashcards);
                flashcardPanelCoordinator.queueCard({deckUuid, front});
            });
    connect(&host, &ReaderHost::aboutToClose, this, [this, &host] {
        flashcardPanelCoordinator.finishEdit();
        if (const QString error = flashcardPanelCoordinator.editError(); !error.isEmpty())
            presentError(&host.screen, tr("Your changes could not be saved"), error);
    });
}
