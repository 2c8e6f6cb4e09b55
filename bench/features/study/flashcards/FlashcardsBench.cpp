/*
 * Measures the flashcard lists at size: opening a deck of 2,000 cards, scrolling through it, and
 * showing the picker with 600 figures. LargeDeck stores and studies the deck, then shows the
 * workbook tab on the same coordinator that the benchmarks drive. A deck is opened through that
 * coordinator, and draining the events lets the tab follow. The picker needs no deck and has a
 * title of its own.
 */
#include "features/study/flashcards/FlashcardCardsViewController.h"
#include "features/study/flashcards/FlashcardPanelCoordinator.h"
#include "features/study/flashcards/WorkbookFlashcardsViewController.h"
#include "features/study/flashcards/picker/FlashcardFigurePickerViewController.h"
#include "features/study/flashcards/support/TestDecks.h"
#include "state/BookViewModel.h"

#include <QScrollBar>
#include <benchmark/benchmark.h>

namespace {

/// The tab, over a title with one deck of 2,000 cards that has been studied.
struct LargeDeck
{
    LargeDeck()
    {
        QStringList fronts;
        // Twelve lengths in turn, so the cards differ in height: card 0 has its question once,
        // card 11 twelve times and card 12 once again.
        for (int i = 0; i < 2000; ++i)
            fronts << QString("What does term %1 mean? ").arg(i).repeated(i % 12 + 1);
        uuid = storeDeck(*title->book, "Terms", fronts);
        const Flashcards service = engine.session().user().flashcards().value();
        // Every card gets a result before the deck list is refreshed, so the list is read with the
        // results already stored.
        for (const LXFlashcardCardRecord& card : storedDeck(uuid).cards)
            await(service.addProficiency(card.uuid, 100));
        panel.refreshDeckList();
        tab.resize(434, 900);
        tab.show();
        drainEvents();
    }

    void open()
    {
        // Needs the deck list to have been refreshed, as the deck is looked up there by its id.
        await(panel.selectDeck(panel.flashcardDeckListViewModel.deck(uuid)));
        drainEvents();
    }

    TestEngine engine;
    // The title, the coordinator and the tab are each built on the one before, so their order here
    // matters.
    BookViewModelPtr title = std::make_shared<BookViewModel>(engine.addDownloadedTitle("terms"));
    FlashcardPanelCoordinator panel{*title, [] { return LXBookLocation(); }};
    WorkbookFlashcardsViewController tab{panel};
    QString uuid;
};

void listTwoThousandCards(benchmark::State& state)
{
    state.SetLabel("target: 100 ms");
    LargeDeck deck;
    for (auto _ : state) {
        deck.open();
        // Going back to the deck list is not timed, but it has to happen, or the next open() would
        // find the deck already selected.
        state.PauseTiming();
        deck.panel.showDeckList();
        drainEvents();
        state.ResumeTiming();
    }
}

void scrollCardsOneFrame(benchmark::State& state)
{
    state.SetLabel("target: 16 ms");
    LargeDeck deck;
    deck.open();
    // Looked up after open(), when the tab is showing the cards.
    QScrollBar* bar = deck.tab.findChild<FlashcardCardsViewController*>()->verticalScrollBar();
    for (auto _ : state) {
        // The bar stops at its maximum, so 200 steps need 24,000 units of range to keep moving.
        bar->setValue(bar->value() + 120);
        drainEvents();
    }
}

void showSixHundredFigures(benchmark::State& state)
{
    state.SetLabel("target: 200 ms");
    TestEngine engine;
    // 30 times 20 makes the 600 figures.
    FigureListViewModel figures(engine.addDownloadedTitle("atlas", titleWithFigures(30, 20)));
    figures.setActive(true);
    // Loading is finished before the loop, so only the picker's own work is timed.
    if (!waitUntil([&] { return !figures.isLoading.value(); }))
        throw std::runtime_error("The figures did not load");

    for (auto _ : state) {
        // Opened at figure 300, halfway down, and not at the top. The picker is also destroyed
        // within the iteration.
        FlashcardFigurePickerViewController picker(figures.figuresByChapter.value(),
                                                   figures.items.value()[300].location());
        picker.show();
        drainEvents();
    }
}

} // namespace

BENCHMARK(listTwoThousandCards)->Unit(benchmark::kMillisecond)->Iterations(10);
BENCHMARK(scrollCardsOneFrame)->Unit(benchmark::kMillisecond)->Iterations(200);
BENCHMARK(showSixHundredFigures)->Unit(benchmark::kMillisecond)->Iterations(10);
