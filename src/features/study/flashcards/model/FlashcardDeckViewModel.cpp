/*
 * Holds one deck's cards in two lists: `m_cards` has them whatever the filter, and `filteredCards`
 * has those on show. A load fills the first from the engine and derives the second from it. Later
 * additions, edits, removals and marks go through `changeCards`, which edits both lists without a
 * new load or a new filtering. Adding, updating and removing wait for the engine first, so a
 * failure there leaves both lists as they were.
 */
#include "features/study/flashcards/model/FlashcardDeckViewModel.h"

#include "clients/NotificationCenterClient.h"
#include "core/AnalyticsLogger.h"
#include "features/study/flashcards/model/LoggingFailure.h"

// `uuid` is declared before `deck`, so it is copied before the record is moved from.
// `hasBeenReviewed` comes later and therefore reads the member `deck`, not the parameter.
FlashcardDeckViewModel::FlashcardDeckViewModel(Flashcards flashcards, LXFlashcardDeckRecord record,
                                               BookPtr book)
    : flashcards(std::move(flashcards)), book(std::move(book)), uuid(record.uuid), deck(std::move(record)),
      hasBeenReviewed(!deck.latestProficiencies.isEmpty())
{
    didBecomeActive().first().subscribe(this, [this] { load(); });
    dependency<NotificationCenterClient>()
        .publisher(proficiencyAddedNotification)
        .subscribe(this, [this](const LXFlashcardProficiencyRecord& mark) { handleProficiencyAdded(mark); });
}

Job<> FlashcardDeckViewModel::load()
{
    if (!m_load.isRunning())
        m_load = fetch();
    return m_load;
}

Job<> FlashcardDeckViewModel::fetch()
{
    isLoading.set(true);
    try {
        deck = co_await flashcards.getDeck(uuid);
        m_cards.emplace();
        for (const LXFlashcardCardRecord& card : std::as_const(deck.cards))
            m_cards->append({card});
        hasBeenReviewed.set(!deck.latestProficiencies.isEmpty());
        // Applies the filter chosen last to the new cards, even one that was set before the first
        // load.
        applyConfidenceFilter(m_filter);
    } catch (const std::exception& error) {
        qCWarning(Log::error) << "error loading deck:" << error.what();
    }
    isLoading.set(false);
}

void FlashcardDeckViewModel::applyConfidenceFilter(ViewByConfidenceOptions filter)
{
    m_filter = filter;
    // Starts from the full list, not from the cards on show, so a wider filter can bring cards
    // back. Cards that stayed listed although they no longer match go now. Before the first load
    // this publishes an empty list.
    Cards kept = m_cards.value_or(Cards());
    kept.removeIf(
        [filter](const FlashcardCardViewModel& model) { return !passesFilter(model.card, filter); });
    filteredCards.set(kept);
}

int FlashcardDeckViewModel::latestProficiencyCount(ProficiencyType type) const
{
    // Levels are compared with the numbers of the enum: marks of 100, 0 and 100 give 2 for
    // `iKnowIt`.
    return int(
        std::ranges::count(deck.latestProficiencies, qint32(type), &LXFlashcardProficiencyRecord::level));
}

Job<> FlashcardDeckViewModel::addCard(LXFlashcardContentRecord front, LXFlashcardContentRecord back)
{
    const auto card = co_await loggingFailure("error adding card:", flashcards.addCard(uuid, front, back));
    logEvent(AnalyticsEvent::flashcards_card_create, {{"lxbid", deck.lxbid}});
    changeCards([&](Cards& cards) { cards.prepend({card}); });
}

Job<> FlashcardDeckViewModel::updateCard(QString cardUuid, LXFlashcardContentRecord front,
                                         LXFlashcardContentRecord back)
{
    const auto updated =
        co_await loggingFailure("error updating card:", flashcards.updateCard(cardUuid, front, back));
    changeCard(cardUuid, [&](LXFlashcardCardRecord& card) { card = updated; });
}

Job<> FlashcardDeckViewModel::removeCard(QString cardUuid)
{
    co_await loggingFailure("error removing card:", flashcards.removeCard(cardUuid));
    changeCards([&](Cards& cards) {
        cards.removeIf([&](const FlashcardCardViewModel& model) { return model.card.uuid == cardUuid; });
    });
}

// Once the cards have loaded, `change` runs twice, so it must do the same to either list and not
// use up what it captures. Before that, only the published list is changed.
void FlashcardDeckViewModel::changeCards(const std::function<void(Cards&)>& change)
{
    if (m_cards)
        change(*m_cards);
    Cards listed = filteredCards.value();
    change(listed);
    filteredCards.set(listed);
}

void FlashcardDeckViewModel::changeCard(const QString& cardUuid,
                                        const std::function<void(LXFlashcardCardRecord&)>& change)
{
    changeCards([&](Cards& cards) {
        for (FlashcardCardViewModel& model : cards) {
            if (model.card.uuid == cardUuid)
                change(model.card);
        }
    });
}

void FlashcardDeckViewModel::handleProficiencyAdded(const LXFlashcardProficiencyRecord& mark)
{
    // The notification is not addressed to one deck, so marks for other decks arrive here too.
    if (mark.deckUuid != uuid)
        return;
    hasBeenReviewed.set(true);
    // Goes in front because `proficiencyType` reads the first mark. Under the `iDontKnowIt`
    // filter, a card now marked 100 stays on show until the filter is next applied.
    changeCard(mark.cardUuid, [&](LXFlashcardCardRecord& card) { card.proficiencies.prepend(mark); });
}
