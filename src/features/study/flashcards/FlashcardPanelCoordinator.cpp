/*
 * Holds the state of the flashcards tab and moves it between listing decks, showing one deck and
 * editing one name or card. Edits start and end through setEdit(), which also sets the lock that
 * the other actions test. A card sent from the page waits in m_pending: placePendingCard() finds
 * its deck, selectDeck() opens it, and startCardIfNeeded() puts the card in the editor. Each step
 * that was blocked is tried again when the deck list changes or a save ends, so an edit must be
 * ended before the waiting card is placed.
 */
#include "features/study/flashcards/FlashcardPanelCoordinator.h"

#include "state/BookViewModel.h"
#include "state/ErrorMessage.h"

FlashcardPanelCoordinator::FlashcardPanelCoordinator(BookViewModel& title,
                                                     std::function<LXBookLocation()> lastLocation)
    : book(title.book), flashcardDeckListViewModel(*title.childViewModel<FlashcardDeckListViewModel>()),
      figureListViewModel(*title.childViewModel<FigureListViewModel>()), lastLocation(std::move(lastLocation))
{
    flashcardDeckListViewModel.decks.subscribe(this, [this] { followDecks(); });
    // The list outlives the reader, which may have closed on a deck whose cards had changed.
    flashcardDeckListViewModel.fetchDecks();
}

void FlashcardPanelCoordinator::log(AnalyticsEvent event) const
{
    logEvent(event, {{"lxbid", book->id()}});
}

void FlashcardPanelCoordinator::followDecks()
{
    // The deck under review has left the list, so its review has nothing to show any more.
    if (!m_deckBeingReviewed.isEmpty() && !flashcardDeckListViewModel.deck(m_deckBeingReviewed)) {
        m_deckBeingReviewed.clear();
        emit reviewOutdated();
    }
    placePendingCard();
}

void FlashcardPanelCoordinator::showDeckList()
{
    if (inEditMode.value())
        return;
    // Going back to the list gives up a card that was waiting for its deck.
    m_pending.reset();
    // The list is fetched again only if cards have changed since the last time, and the flag is
    // cleared with it.
    if (std::exchange(m_cardsEdited, false))
        flashcardDeckListViewModel.fetchDecks();
    openedDeck.set(nullptr);
}

void FlashcardPanelCoordinator::refreshDeckList()
{
    showDeckList();
    flashcardDeckListViewModel.fetchDecks();
}

Job<> FlashcardPanelCoordinator::selectDeck(FlashcardDeckViewModelPtr deck)
{
    // A rename that would change nothing gives way to the chosen deck. "Biology" left as it was,
    // or emptied, is dropped; "Biology 2" stays in the editor, and the deck is not opened.
    if (deckEdit.value() && !deckEdit.value()->hasNewName() && !m_save.isRunning())
        endEdit();
    if (inEditMode.value())
        co_return;
    figureListViewModel.setActive(true);
    deck->applyConfidenceFilter(ViewByConfidenceOptions::all);
    // The load begins before the deck is published but is awaited after, so the page opens without
    // waiting for the cards.
    const Job<> load = deck->load();
    if (openedDeck.value() != deck) {
        log(AnalyticsEvent::flashcards_deck);
        openedDeck.set(deck);
    }
    co_await load;
    // The student may have gone elsewhere during the load, and a new card must not start in
    // another deck.
    if (openedDeck.value() == deck)
        startCardIfNeeded();
}

Job<> FlashcardPanelCoordinator::deleteDeck(FlashcardDeckViewModelPtr deck)
{
    // A change in the list places the waiting card, which should not open a deck because another
    // was deleted.
    m_pending.reset();
    try {
        co_await flashcardDeckListViewModel.deleteDeck(deck->uuid);
    } catch (const std::exception&) { // logged, and the deck stays in the list
    }
}

void FlashcardPanelCoordinator::studyDeck(const FlashcardDeckViewModelPtr& deck)
{
    m_deckBeingReviewed = deck->uuid;
    log(AnalyticsEvent::flashcards_study);
    emit reviewWanted(deck);
}

void FlashcardPanelCoordinator::addNewItem()
{
    if (inEditMode.value())
        return;
    if (openedDeck.value()) {
        log(AnalyticsEvent::flashcards_card_create);
        emit reviewOutdated();
        // A record without a uuid stands for a new card.
        editCard({});
    } else {
        log(AnalyticsEvent::flashcards_deckcreate_reader);
        setEdit(std::make_shared<FlashcardEditDeckViewModel>(), nullptr);
    }
}

void FlashcardPanelCoordinator::editDeckName(const FlashcardDeckViewModel& deck)
{
    if (!inEditMode.value())
        setEdit(std::make_shared<FlashcardEditDeckViewModel>(deck.uuid, deck.deck.title), nullptr);
}

void FlashcardPanelCoordinator::editCard(const LXFlashcardCardRecord& card)
{
    if (inEditMode.value())
        return;
    log(AnalyticsEvent::flashcards_edit_card);
    const auto edit = std::make_shared<FlashcardEditCardViewModel>(card);
    // Typing on either side notes a draft. The callback reads the card from cardEdit, so endEdit()
    // stops the timer before it clears the edit.
    merge(edit->frontInput, edit->backInput).subscribe(this, [this] {
        m_drafting.noteChange([this] { return keepDraft(typedCard()); });
    });
    setEdit(nullptr, edit);
}

bool FlashcardPanelCoordinator::keepDraft(const LXFlashcardCardRecord& card) const
{
    // A deck must be open, as it is whenever a card is edited.
    return openedDeck.value()->flashcards.keepDraft(card);
}

Job<> FlashcardPanelCoordinator::deleteCard(QString uuid)
{
    const FlashcardDeckViewModelPtr deck = openedDeck.value();
    if (!deck || inEditMode.value())
        co_return;
    try {
        co_await deck->removeCard(uuid);
    } catch (const std::exception&) { // logged, and the card stays in the list
        co_return;
    }
    // Set only after the removal has succeeded. If that was the deck's last card,
    // startCardIfNeeded() then opens a new one.
    m_cardsEdited = true;
    emit reviewOutdated();
    startCardIfNeeded();
}

/// The lock changes first: a control that it disables passes the focus on, and the editor then takes it.
void FlashcardPanelCoordinator::setEdit(FlashcardDeckEdit deck, FlashcardCardEdit card)
{
    inEditMode.set(deck || card);
    // An edit that stays the same is not set again, so starting a card does not make the followers
    // of the deck edit redraw.
    if (deckEdit.value() != deck)
        deckEdit.set(deck);
    if (cardEdit.value() != card)
        cardEdit.set(card);
}

void FlashcardPanelCoordinator::endEdit()
{
    if (cardEdit.value()) {
        m_drafting.stop();
        // A record with no text on either side takes the place of what was typed. This needs the
        // open deck, so it comes before the edit is cleared.
        keepDraft({.deckUuid = openedDeck.value()->uuid});
    }
    setEdit(nullptr, nullptr);
}

void FlashcardPanelCoordinator::saveEdit()
{
    // A second request during a save is ignored. In edit mode one of the two edits is set, so
    // without a deck edit there is a card.
    if (inEditMode.value() && !m_save.isRunning())
        m_save = deckEdit.value() ? saveDeck(deckEdit.value()) : saveCard(cardEdit.value());
}

bool FlashcardPanelCoordinator::hasUnsavedText() const
{
    // A card waiting for the deck's name would be lost too, even if no name has been typed.
    if (deckEdit.value())
        return deckEdit.value()->hasNewName() || m_pending;
    // A new card always counts as changed, so one that is still blank has to be ruled out
    // separately.
    return cardEdit.value() && cardEdit.value()->isChanged() && !typedCard().isBlank();
}

void FlashcardPanelCoordinator::cancelEdit()
{
    m_pending.reset();
    m_earlierFronts.clear();
    endEdit();
    // An empty deck would have nothing to show without its editor. The edit has ended by now, so
    // showDeckList() is not held back by the lock.
    if (const auto deck = openedDeck.value(); deck && deck->isEmpty())
        showDeckList();
}

void FlashcardPanelCoordinator::finishEdit()
{
    const bool isWorthKeeping =
        deckEdit.value() ? deckEdit.value()->isValid() : cardEdit.value() && !typedCard().isBlank();
    // With no edit at all this reaches endEdit(), which then changes nothing.
    isWorthKeeping ? saveEdit() : endEdit();
}

QString FlashcardPanelCoordinator::editError() const
{
    if (deckEdit.value())
        return deckEdit.value()->error.value();
    return cardEdit.value() ? cardEdit.value()->error.value() : QString();
}

Job<> FlashcardPanelCoordinator::saveDeck(FlashcardDeckEdit edit)
{
    if (!edit->isValid()) {
        edit->error.set(FlashcardEditDeckViewModel::invalidNameText());
        co_return;
    }
    try {
        if (edit->uuid.isEmpty()) {
            const auto added = co_await flashcardDeckListViewModel.addDeck(edit->name);
            // Even without a waiting card an empty one is made, so that the new deck opens with a
            // blank card. A card that already names a deck keeps it.
            if (!m_pending)
                m_pending.emplace();
            if (m_pending->deckUuid.isEmpty())
                m_pending->deckUuid = added->uuid;
            co_await addEarlierCards(added);
        } else {
            co_await flashcardDeckListViewModel.renameDeck(edit->uuid, edit->name);
        }
    } catch (const std::exception& error) {
        edit->error.set(errorMessage({}, error).description);
        co_return;
    }
    // placePendingCard() does nothing while an edit is open, so the edit has to end first.
    endEdit();
    placePendingCard();
}

/// As cards whose deck exists, which are stored when the next is chosen.
Job<> FlashcardPanelCoordinator::addEarlierCards(FlashcardDeckViewModelPtr deck)
{
    for (const LXFlashcardContentRecord& front : std::exchange(m_earlierFronts, {})) {
        m_cardsEdited = true;
        const Job<> store = deck->addCard(front, {});
        co_await store;
    }
}

Job<> FlashcardPanelCoordinator::saveCard(FlashcardCardEdit edit)
{
    // Deck and card are taken before the wait, so what is stored is what stood in the editor when
    // saving began.
    const FlashcardDeckViewModelPtr deck = openedDeck.value();
    const LXFlashcardCardRecord card = typedCard();
    edit->wasRefusedAsBlank.set(card.isBlank());
    if (card.isBlank())
        co_return;
    try {
        // An empty uuid adds a card; any other changes the stored one.
        const Job<> store = card.uuid.isEmpty() ? deck->addCard(card.front, card.back)
                                                : deck->updateCard(card.uuid, card.front, card.back);
        co_await store;
    } catch (const std::exception& error) {
        edit->error.set(errorMessage({}, error).description);
        co_return;
    }
    m_cardsEdited = true;
    emit reviewOutdated();
    endEdit();
    placePendingCard();
}

/// The card in the editor, as it is to be stored.
LXFlashcardCardRecord FlashcardPanelCoordinator::typedCard() const
{
    const FlashcardEditCardViewModel& edit = *cardEdit.value();
    return {edit.uuid, openedDeck.value()->uuid, withAltText(edit.frontInput.value()),
            withAltText(edit.backInput.value())};
}

/// A picture from the page may come without the description that the title's figures have for it.
LXFlashcardContentRecord FlashcardPanelCoordinator::withAltText(LXFlashcardContentRecord side) const
{
    // Text, and a picture that already has a description, are left alone.
    if (!side.isImage() || !side.metadata.value(LXFlashcardContentRecord::AltText).isEmpty())
        return side;
    const QList<FigureViewModel>& figures = figureListViewModel.items.value();
    if (const auto found = std::ranges::find(figures, side.value, &FigureViewModel::imageDataPath);
        found != figures.end())
        side.metadata[LXFlashcardContentRecord::AltText] = found->altText();
    return side;
}

void FlashcardPanelCoordinator::queueCard(const PendingFlashcardData& card)
{
    if (!flashcardDeckListViewModel.isAvailable())
        return;
    // A deck that is being named is the one that a card without a deck is waiting for.
    const bool isNamingItsDeck =
        card.deckUuid.isEmpty() && deckEdit.value() && deckEdit.value()->uuid.isEmpty();
    // If passages A, B and C are chosen while the first deck is being named, A and B end up here
    // and C is the waiting card. Once the deck is saved, A and B are stored and C opens in the
    // editor.
    if (isNamingItsDeck && m_pending)
        m_earlierFronts.append(m_pending->front);
    // Who had left without naming the deck chooses the passage once more.
    m_earlierFronts.removeAll(card.front);
    // Set before the open edit is finished, because a successful save ends by placing the waiting
    // card.
    m_pending = card;
    if (!isNamingItsDeck)
        finishEdit();
    if (inEditMode.value()) // the deck's name, or a card that could not be stored
        emit editorWanted();
    placePendingCard();
}

void FlashcardPanelCoordinator::placePendingCard()
{
    const auto& decks = flashcardDeckListViewModel.decks.value();
    // The card goes on waiting until the decks are loaded and no edit is open.
    if (!m_pending || !decks || inEditMode.value())
        return;
    // The newest deck comes first. An empty list gives null here, as does a uuid that is no longer
    // listed.
    const FlashcardDeckViewModelPtr deck = m_pending->deckUuid.isEmpty()
                                               ? decks->value(0)
                                               : flashcardDeckListViewModel.deck(m_pending->deckUuid);
    if (deck) {
        selectDeck(deck);
        return;
    }
    // The card goes to whichever deck the student opens or makes.
    openedDeck.set(nullptr);
    // With no deck left, naming one starts at once. The old uuid is cleared so that saveDeck() can
    // fill in the new deck's.
    if (decks->isEmpty()) {
        m_pending->deckUuid.clear();
        addNewItem();
    }
}

void FlashcardPanelCoordinator::startCardIfNeeded()
{
    const FlashcardDeckViewModelPtr deck = openedDeck.value();
    // The waiting card is taken out as it is used, so it cannot be placed twice. A deck that is
    // merely empty gets a blank card.
    if (deck && !inEditMode.value() && (m_pending || deck->isEmpty()))
        editCard({.front = std::exchange(m_pending, std::nullopt).value_or(PendingFlashcardData()).front});
}
