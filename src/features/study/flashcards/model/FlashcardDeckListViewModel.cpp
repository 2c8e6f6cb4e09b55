/*
 * Keeps a title's list of decks in step with the engine. A fetch turns the engine's records into
 * deck models and reuses those already published. Adding, renaming or deleting a deck ends with a
 * new fetch instead of an edit to the list here. Callers share the job in `m_fetch`, so a request
 * made during a fetch does not start a second one.
 */
#include "features/study/flashcards/model/FlashcardDeckListViewModel.h"

#include "clients/DateClient.h"
#include "clients/UserServiceClient.h"
#include "core/AnalyticsLogger.h"
#include "features/study/flashcards/model/LoggingFailure.h"

FlashcardDeckListViewModel::FlashcardDeckListViewModel(BookPtr book) : m_book(std::move(book))
{
    // Stays empty for a side-loaded title. `fetch` then returns at once, while adding, renaming
    // and deleting throw from `value()`, so callers need `isAvailable` first.
    if (!m_book->isSideLoaded())
        m_flashcards = dependency<UserServiceClient>().flashcards();
    fetchDecks();
}

FlashcardDeckViewModelPtr FlashcardDeckListViewModel::deck(const QString& uuid) const
{
    const Decks listed = decks.value().value_or(Decks());
    const auto found = std::ranges::find(listed, uuid, &FlashcardDeckViewModel::uuid);
    return found == listed.end() ? nullptr : *found;
}

Job<> FlashcardDeckListViewModel::fetchDecks()
{
    if (!m_fetch.isRunning())
        m_fetch = fetch();
    return m_fetch;
}

Job<> FlashcardDeckListViewModel::fetch()
{
    if (!m_flashcards)
        co_return;
    isLoading.set(true);
    try {
        const auto records = co_await m_flashcards->getDeckList(m_book->id());
        Decks fetched;
        // `modelFor` looks in the list that is still published, so this has to come before
        // `decks.set`. A deck that the engine no longer lists drops out here.
        for (const LXFlashcardDeckRecord& record : records)
            fetched.append(modelFor(record));
        decks.set(fetched);
        lastSynced.set(dependency<DateClient>().now().toLocalTime().toString(tr("MM/dd/yy 'at' h:mm AP")));
    } catch (const std::exception& error) {
        qCWarning(Log::error) << "error loading decks:" << error.what();
    }
    isLoading.set(false);
}

/// A fetch that began before the change may have missed it.
Job<> FlashcardDeckListViewModel::fetchAfterChange()
{
    if (m_fetch.isRunning())
        co_await m_fetch;
    // If two changes waited for the same old fetch, the first to go on starts a new one, and the
    // second joins it while it runs.
    co_await fetchDecks();
}

FlashcardDeckViewModelPtr FlashcardDeckListViewModel::modelFor(const LXFlashcardDeckRecord& record) const
{
    const auto known = deck(record.uuid);
    if (!known)
        return std::make_shared<FlashcardDeckViewModel>(*m_flashcards, record, m_book);
    // The cards come from the model's own load, so they are put aside before the list's record
    // overwrites them.
    const auto loadedCards = known->deck.cards;
    known->deck = record;
    known->deck.cards = loadedCards;
    return known;
}

Job<FlashcardDeckViewModelPtr> FlashcardDeckListViewModel::addDeck(QString title)
{
    const auto record =
        co_await loggingFailure("error adding deck:", m_flashcards.value().addDeck(title, m_book->id()));
    qCInfo(Log::general).noquote() << "added deck for uuid:" << record.uuid;
    logEvent(AnalyticsEvent::flashcards_deck_create, {{"lxbid", record.lxbid}});
    co_await fetchAfterChange();
    // Once the fetch has listed the deck, this finds that model, so the caller and the list share
    // one object.
    co_return modelFor(record);
}

Job<> FlashcardDeckListViewModel::renameDeck(QString uuid, QString title)
{
    co_await loggingFailure("error renaming deck:", m_flashcards.value().updateDeck(uuid, title));
    qCInfo(Log::general).noquote() << "renamed deck for uuid:" << uuid;
    co_await fetchAfterChange();
}

Job<> FlashcardDeckListViewModel::deleteDeck(QString uuid)
{
    co_await loggingFailure("error removing deck:", m_flashcards.value().removeDeck(uuid));
    qCInfo(Log::general).noquote() << "deleted deck for uuid:" << uuid;
    co_await fetchAfterChange();
}
