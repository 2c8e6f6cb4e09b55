#pragma once

#include "features/study/flashcards/FlashcardListView.h"

class FlashcardPanelCoordinator;

/// The title's decks, newest first. A deck that is being named is an editor: on top, if it is new.
class FlashcardDecksViewController : public FlashcardListView
{
    Q_OBJECT

public:
    explicit FlashcardDecksViewController(FlashcardPanelCoordinator& coordinator);

    /// False if the deck isn't listed.
    bool focusDeck(const QString& uuid) { return selectRow(indexOfKey(uuid)) != nullptr; }

private:
    struct Row;

    void updateDecks();

    FlashcardPanelCoordinator& m_coordinator;
};
