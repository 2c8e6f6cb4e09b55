/*
 * Turns the open deck, its filtered cards and the current card edit into a list of rows, and
 * rebuilds them whenever one of these changes. currentRows() derives the rows from the
 * coordinator's state, showCards() hands them to the table inside keepingFocus(), and viewForRow()
 * makes the view for one row. Rows are plain values that compare by content. Opening another deck
 * swaps the subscription to its cards and starts again at the top.
 */
#include "features/study/flashcards/FlashcardCardsViewController.h"

#include "features/study/flashcards/FlashcardPanelCoordinator.h"
#include "features/study/flashcards/rows/FlashcardCardEditorCellView.h"
#include "features/study/flashcards/rows/FlashcardCardItemCellView.h"
#include "features/study/flashcards/rows/FlashcardToolTipCellView.h"
#include "platform/Announcements.h"
#include "ui/support/UnreportedChanges.h"

#include <QScrollBar>

struct FlashcardCardsViewController::Row
{
    struct Card
    {
        FlashcardCardViewModel model;
        bool showsMark;

        bool operator==(const Card&) const = default;
    };

    struct Tip
    {
        bool titleHasFigures;

        bool operator==(const Tip&) const = default;
    };

    // Identifies the row from one update to the next. It is the card's uuid, or a fixed word for
    // the editor and the tip.
    QString key;
    std::variant<Card, Tip, FlashcardCardEdit> content;

    bool operator==(const Row&) const = default;
};

FlashcardCardsViewController::FlashcardCardsViewController(FlashcardPanelCoordinator& coordinator)
    : FlashcardListView(coordinator, tr("Flashcards")), m_coordinator(coordinator)
{
    configure<Row>(&Row::key, [this](int, const Row& row) { return viewForRow(row); });
    coordinator.openedDeck.subscribe(this, [this] { showDeck(); });
    // The subscription above already draws the first rows, so this one and the next skip the
    // current value.
    coordinator.figureListViewModel.figuresByChapter.dropFirst().subscribe(this, [this] { showCards(); });
    coordinator.cardEdit.dropFirst().subscribe(this, [this](const FlashcardCardEdit& edit) {
        showCards();
        // An empty uuid means a new card. Changing a stored card, or ending an edit, is not
        // announced.
        if (edit && edit->uuid.isEmpty())
            announceForAccessibility(tr("New card added"));
    });
}

BasicTableCellView* FlashcardCardsViewController::viewForRow(const Row& row)
{
    const UnreportedChanges notYetShown;
    if (const auto* card = std::get_if<Row::Card>(&row.content))
        return new FlashcardCardItemCellView(m_coordinator, card->model, card->showsMark);
    if (const auto* edit = std::get_if<FlashcardCardEdit>(&row.content))
        return new FlashcardCardEditorCellView(m_coordinator, *edit);

    auto* tip = new FlashcardToolTipCellView(std::get<Row::Tip>(row.content).titleHasFigures);
    connect(tip, &FlashcardToolTipCellView::tipPressed, this, [this] {
        // The tip is added only for a deck without cards, so the editor is then row 0.
        if (auto* editor = qobject_cast<FlashcardCardEditorCellView*>(viewAtRow(0)))
            editor->insertFigureForFocusedSide();
    });
    return tip;
}

void FlashcardCardsViewController::showDeck()
{
    // The former deck's subscription goes first, or its later changes would still redraw this
    // list.
    m_deckSubscriptions.clear();
    resetCurrentCell();
    verticalScrollBar()->setValue(0);
    if (const auto deck = m_coordinator.openedDeck.value())
        m_deckSubscriptions.add(deck->filteredCards.subscribe(this, [this] { showCards(); }));
    else
        showCards();
}

void FlashcardCardsViewController::showCards()
{
    const FlashcardCardEdit edit = m_coordinator.cardEdit.value();
    // An edit with an empty uuid is a new card, while no value at all means that no editor is
    // open.
    keepingFocus(edit ? std::optional(edit->uuid) : std::nullopt, [this] { updateContent(currentRows()); });
}

std::vector<FlashcardCardsViewController::Row> FlashcardCardsViewController::currentRows() const
{
    const FlashcardDeckViewModelPtr deck = m_coordinator.openedDeck.value();
    if (!deck)
        return {};
    std::vector<Row> rows;
    for (const FlashcardCardViewModel& card : deck->filteredCards.value())
        rows.push_back({card.card.uuid, Row::Card{card, deck->hasBeenReviewed.value()}});

    const FlashcardCardEdit edit = m_coordinator.cardEdit.value();
    if (!edit)
        return rows;
    // A card that the filter has meanwhile left out goes on being edited, on top like a new one.
    if (const auto edited = std::ranges::find(rows, edit->uuid, &Row::key); edited != rows.end())
        *edited = {editorKey, edit};
    else
        rows.insert(rows.begin(), {editorKey, edit});
    // A new card in an empty deck gives two rows, the editor and then the tip. Without an edit the
    // function has already returned, so the tip never stands alone.
    if (deck->isEmpty())
        rows.push_back(
            {"tip", Row::Tip{!m_coordinator.figureListViewModel.figuresByChapter.value().isEmpty()}});
    return rows;
}
