/*
 * Pins down what subscribers of a Stream receive and when: the replayed value, equal values, and
 * deliveries during which a handler assigns or destroys something. The fixture's record appends
 * what arrives to seen for as long as owner lives. Time moves only when a case advances it, so
 * delays are exact.
 */
#include "platform/Published.h"
#include "support/ManualScheduler.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::Pair;

namespace {

struct Streams : testing::Test
{
    // The result may be dropped: the subscription then lasts as long as owner does.
    Subscription record(const Stream<int>& stream)
    {
        return stream.subscribe(&owner, [this](int value) { seen.push_back(value); });
    }

    ManualScheduler time;
    std::vector<int> seen;
    QObject owner;
};

TEST_F(Streams, APublishedValueIsStoredBeforeItArrivesEvenWhenEqual)
{
    Published<int> number = 1;
    // Pairs each delivered value with what number holds at that moment, which shows whether
    // storing came before or after. The list is shared because the handler outlives this call.
    const auto follow = [&](const Stream<int>& changes) {
        const auto pairs = std::make_shared<std::vector<std::pair<int, int>>>();
        changes.subscribe(&owner,
                          [&number, pairs](int value) { pairs->emplace_back(value, number.value()); });
        return pairs;
    };
    const auto plain = follow(number);
    const auto filtered = follow(number.filter([](int n) { return n > 1; }));
    const auto first = follow(number.dropFirst().first());
    // This stream replays nothing and runs before the value is stored, hence (2, 1) for the first
    // change.
    const auto early = follow(number.aboutToChange());
    number.set(2);
    number.set(2);
    EXPECT_THAT(*plain, ElementsAre(Pair(1, 1), Pair(2, 2), Pair(2, 2)));
    EXPECT_THAT(*filtered, ElementsAre(Pair(2, 2), Pair(2, 2)));
    EXPECT_THAT(*first, ElementsAre(Pair(2, 2)));
    EXPECT_THAT(*early, ElementsAre(Pair(2, 1), Pair(2, 2)));
}

TEST_F(Streams, AnAssignmentFromAHandlerWins)
{
    for (const bool isEarly : {false, true}) {
        Published<int> number;
        const Stream<int> changes = isEarly ? number.aboutToChange() : number;
        changes.subscribe(&owner, [&](int value) {
            if (value > 10)
                number.set(10);
        });
        seen.clear();
        record(number);
        number.set(99);
        EXPECT_EQ(number.value(), 10);
        // The recorder subscribed last. By its turn the 99 has been replaced, so it sees the
        // replayed 0 and then 10.
        EXPECT_THAT(seen, ElementsAre(0, 10));
    }
}

TEST_F(Streams, EitherSideMayDieDuringADelivery)
{
    auto number = std::make_unique<Published<int>>();
    auto listener = std::make_unique<QObject>();
    const Stream<int> changes = number->dropFirst();
    changes.subscribe(&owner, [&] {
        // The first handler removes both the second listener and the source in mid-delivery. The
        // second handler must not run, and the stream must stay usable though silent.
        listener.reset();
        number.reset();
    });
    changes.subscribe(listener.get(), [] { ADD_FAILURE(); });
    number->set(1);
    record(changes);
    EXPECT_TRUE(seen.empty());
}

TEST_F(Streams, OperatorsKeepTheirStateFromTheReplayedValueOn)
{
    Published<int> number = 1;
    const Subscription subscription = record(number.removeDuplicates().map([](int n) { return n * 10; }));
    for (int value : {1, 2, 2, 1})
        number.set(value);
    subscription.cancel();
    number.set(5);
    // The replayed 1 gives 10 and also makes the 1 set next a duplicate. Then 2 gives 20, its
    // repeat is dropped, and 1 gives 10 again.
    EXPECT_THAT(seen, ElementsAre(10, 20, 10));
}

TEST_F(Streams, DebounceAndThrottleFollowTheScheduler)
{
    EventStream<int> events;
    record(events.debounce(100ms).map([](int n) { return -n; }));
    record(events.throttle(100ms));
    for (int value : {1, 2, 3}) {
        events.send(value);
        time.advance(40ms);
    }
    time.advance(1s);
    // The values come at 0, 40 and 80 ms. Throttle passes 1 at once and the latest, 3, at 100 ms;
    // debounce waits for 100 quiet ms after the last and gives -3 at 180 ms.
    EXPECT_THAT(seen, ElementsAre(1, 3, -3));
}

TEST_F(Streams, ARepeatingTimerCanStopItself)
{
    Timer timer;
    int ticks = 0;
    timer.repeat(1s, [&] {
        if (++ticks == 3)
            timer.stop();
    });
    time.advance(1min);
    EXPECT_EQ(ticks, 3);
}

} // namespace
