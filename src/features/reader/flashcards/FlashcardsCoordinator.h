#pragma once

#include "features/study/flashcards/FlashcardPanelCoordinator.h"

class ReaderHost;

/// Brings flashcards to a reader: gives the workbook its tab, and starts the cards that are asked for from
/// the page. Owned by the reader's screen.
class FlashcardsCoordinator : public QObject
{
    Q_OBJECT

public:
    explicit FlashcardsCoordinator(ReaderHost& host);

    FlashcardPanelCoordinator flashcardPanelCoordinator;
};
