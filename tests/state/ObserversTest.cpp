/*
 * Checks how often the observers and the base view model send events, using one counter that adds
 * up the subscriptions of a test. Event streams stand in for the library's reports, and a manual
 * scheduler moves time on without waiting.
 */
#include "clients/LibraryServiceClient.h"
#include "state/LibraryObservers.h"
#include "state/RxViewModel.h"
#include "support/ManualScheduler.h"
#include "support/Waiting.h"

class ObserversTest : public testing::Test
{
protected:
    void count(const Stream<>& stream)
    {
        stream.subscribe(&owner, [this] { ++events; });
    }

    ManualScheduler time;
    DependencyOverride<LibraryServiceClient> library;
    QObject owner;
    int events = 0;
};

TEST_F(ObserversTest, ActivityDropsRepeatsAndThrottlesUnnamedReports)
{
    EventStream<QString> reports;
    library->observeBookActivity.answer(Stream<QString>(reports));
    count(BookActivityObserver().bookActivity());

    // The second T repeats the first and is dropped, leaving two events.
    for (const char* id : {"T", "T", "U"})
        reports.send(id);
    EXPECT_EQ(events, 2);
    // The first empty id passes at once and the next two are held back; U is named and passes,
    // making four. Once time moves on, the held-back reports come out as a single fifth event.
    for (const char* id : {"", "", "", "U"})
        reports.send(id);
    EXPECT_EQ(events, 4);
    time.advance(3s);
    EXPECT_EQ(events, 5);
}

TEST_F(ObserversTest, FavouritesLoadAtOnceAndForTheirOwnCategory)
{
    EventStream<CategoryPtr> changes;
    library->observeBookListCategoryChanged.answer(Stream<CategoryPtr>(changes));
    const FavoriteBooksObserver observer;
    count(observer.favoritesChanged());
    // Subscribing alone gives one event, so a list can load without waiting for a change.
    EXPECT_EQ(events, 1);

    // The names differ only in case, and just one of them is the observer's category.
    for (const char* name : {"favorites", "Favorites"})
        changes.send(std::make_shared<LXCategory>(name));
    drainEvents();
    EXPECT_EQ(events, 2);
}

TEST_F(ObserversTest, AViewModelTellsOfEachChangeOfActivityOnce)
{
    RxViewModel model;
    count(model.didBecomeActive());
    model.setActive(true);
    model.setActive(true);
    EXPECT_EQ(events, 1);
    // The model is already active, so the new subscriber hears of it at once, while the one for
    // inactivity hears nothing: 1 + 1 + 0 = 2.
    count(model.didBecomeActive());
    count(model.didBecomeInactive());
    EXPECT_EQ(events, 2);
}
