#pragma once

#include "features/common/WindowManaging.h"
#include "features/study/flashcards/FlashcardPanelCoordinator.h"

class ReaderHost;

/// Brings flashcards to a reader: gives the workbook its tab, and starts the cards that are asked for from
/// the page, and opens the study screen. Owned by the reader's screen.
class FlashcardsCoordinator : public QObject
{
    Q_OBJECT

public:
    explicit FlashcardsCoordinator(ReaderHost& host);

    FlashcardPanelCoordinator flashcardPanelCoordinator;

private:
    void bindReview(WindowManaging& windows, const BookViewModelPtr& book);
};
