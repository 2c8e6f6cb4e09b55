#pragma once

#include "features/study/flashcards/FlashcardListView.h"
#include "platform/Subscription.h"

class FlashcardPanelCoordinator;

/// The cards of the open deck that pass its filter. A card that is being edited is an editor: on top, if it
/// is new, and over a tip if it is the deck's first.
class FlashcardCardsViewController : public FlashcardListView
{
    Q_OBJECT

public:
    explicit FlashcardCardsViewController(FlashcardPanelCoordinator& coordinator);

private:
    struct Row;

    BasicTableCellView* viewForRow(const Row& row);
    void showDeck();
    void showCards();
    std::vector<Row> currentRows() const;

    FlashcardPanelCoordinator& m_coordinator;
    Subscriptions m_deckSubscriptions;
};
