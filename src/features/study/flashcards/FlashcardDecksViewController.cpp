/*
 * Lists the title's decks, with an editor row for the one that is being named. Each change of the
 * decks or of the deck edit runs updateDecks(), which builds all rows anew from the coordinator's
 * state and passes them on inside keepingFocus(). The row's content then decides between an editor
 * and an ordinary deck view.
 */
#include "features/study/flashcards/FlashcardDecksViewController.h"

#include "features/study/flashcards/FlashcardPanelCoordinator.h"
#include "features/study/flashcards/rows/FlashcardDeckEditorCellView.h"
#include "features/study/flashcards/rows/FlashcardDeckItemCellView.h"
#include "platform/Announcements.h"
#include "ui/support/UnreportedChanges.h"

/// Either `edit` or the rest is set. A deck keeps its model, so what its row shows is copied for comparing.
struct FlashcardDecksViewController::Row
{
    QString key;
    FlashcardDeckEdit edit = {};
    FlashcardDeckViewModelPtr deck = {};
    QString title = {};
    int cardCount = 0;

    bool operator==(const Row&) const = default;
};

FlashcardDecksViewController::FlashcardDecksViewController(FlashcardPanelCoordinator& coordinator)
    : FlashcardListView(coordinator, tr("Flashcard decks")), m_coordinator(coordinator)
{
    configure<Row>(&Row::key, [&coordinator](int, const Row& row) -> BasicTableCellView* {
        const UnreportedChanges notYetShown;
        if (row.edit)
            return new FlashcardDeckEditorCellView(coordinator, row.edit);
        return new FlashcardDeckItemCellView(coordinator, row.deck);
    });
    coordinator.flashcardDeckListViewModel.decks.subscribe(this, [this] { updateDecks(); });
    // The decks' subscription has already drawn the list once, so the present edit is skipped
    // here.
    coordinator.deckEdit.dropFirst().subscribe(this, [this](const FlashcardDeckEdit& edit) {
        updateDecks();
        if (edit && edit->uuid.isEmpty())
            announceForAccessibility(tr("New deck added"));
    });
}

void FlashcardDecksViewController::updateDecks()
{
    const FlashcardDeckEdit edit = m_coordinator.deckEdit.value();
    std::vector<Row> rows;
    // A new deck has no entry in the list yet, so its editor is put in front. One that is being
    // renamed is replaced in its own place by the loop.
    if (edit && edit->uuid.isEmpty())
        rows.push_back({editorKey, edit});
    // The decks have no value until they are there. An empty list stands in, so the editor for a
    // new deck can show even then.
    for (const FlashcardDeckViewModelPtr& deck :
         m_coordinator.flashcardDeckListViewModel.decks.value().value_or(
             FlashcardDeckListViewModel::Decks())) {
        if (edit && edit->uuid == deck->uuid)
            rows.push_back({editorKey, edit});
        else
            rows.push_back({deck->uuid, nullptr, deck, deck->deck.title, deck->deck.cardCount});
    }
    keepingFocus(edit ? std::optional(edit->uuid) : std::nullopt, [&] { updateContent(rows); });
}
