#pragma once

#include "features/study/flashcards/model/FlashcardDeckViewModel.h"
#include "features/study/flashcards/rows/FlashcardRow.h"

/// A deck in the list: its name, how many cards it has, and the ways to delete, rename and study it.
class FlashcardDeckItemCellView : public FlashcardRow
{
    Q_OBJECT

public:
    FlashcardDeckItemCellView(FlashcardPanelCoordinator& coordinator, FlashcardDeckViewModelPtr deck);

private:
    QWidget* makeName();
    BasicButton* makeCardCount();
    void open();
    void confirmDeleteDeck();

    FlashcardDeckViewModelPtr m_deck;
};
