/*
 * Checks coroutines that belong to a QObject. Worker's methods are the coroutines, and the cases
 * end them by destroying the worker, cancelling the job, replacing it or failing what it awaits.
 * Shared pointers serve as probes: their use count shows whether a coroutine's parameters and
 * locals are gone. Where delays matter, ManualScheduler moves the time by hand.
 */
#include "platform/Job.h"
#include "platform/Published.h"
#include "support/ManualScheduler.h"
#include "support/Waiting.h"

#include <QImage>
#include <QSemaphore>
#include <QThreadPool>
#include <gmock/gmock.h>

namespace {

class Worker : public QObject
{
public:
    Job<int> addOne(Job<int> source) { co_return co_await source + 1; }

    // Has no end of its own, so it stops only by being cancelled or losing its worker. Its copy of
    // the pointer counts as a holder until the coroutine is unwound.
    Job<> tick(std::shared_ptr<int> ticks)
    {
        for (;;) {
            co_await delay(1s);
            ++*ticks;
        }
    }

    Job<QString> run(std::function<QString()> work)
    {
        try {
            co_return co_await inBackground(work);
        } catch (const std::invalid_argument& error) {
            co_return error.what();
        }
    }

    // Holds the pointer twice while it waits, as a parameter and as a local, so that both kinds of
    // storage are watched.
    Job<> holdUntil(Job<> end, std::shared_ptr<int> parameter, bool fails)
    {
        const auto local = parameter;
        co_await end;
        if (fails)
            throw std::runtime_error("failed");
    }

    Job<long> holdersAfter(Job<> work, std::weak_ptr<int> held)
    {
        try {
            co_await work;
        } catch (const std::runtime_error&) {
        }
        co_return held.use_count();
    }

    Job<> destroyOwnerThenWait(std::shared_ptr<int> ticks)
    {
        // The owner dies while its own coroutine is running, so the unwinding has to happen at the
        // co_await below. The increment after it must not be reached.
        delete this;
        co_await nextTurn();
        ++*ticks;
    }
};

TEST(Job, IsUnwoundWhenItsOwnerDiesOrItIsCancelled)
{
    ManualScheduler time;
    const auto ticks = std::make_shared<int>();
    auto worker = std::make_unique<Worker>();
    const Job<> cancelled = worker->tick(ticks);
    // The returned job is dropped, yet the coroutine runs on, because the worker keeps it.
    worker->tick(ticks);
    time.advance(1s);
    cancelled.cancel();
    time.advance(1s);
    worker.reset();
    (new Worker)->destroyOwnerThenWait(ticks);
    time.advance(1min);
    // Both tickers count in the first second, only the second one in the next, and nothing after
    // that: 2 + 1 = 3.
    EXPECT_EQ(*ticks, 3);
    EXPECT_EQ(ticks.use_count(), 1);
}

TEST(Job, IsCancelledByTheNextOneInItsPlace)
{
    ManualScheduler time;
    Worker worker;
    const auto earlier = std::make_shared<int>();
    const auto later = std::make_shared<int>();
    LatestJob<> latest;
    latest = worker.tick(earlier);
    latest = worker.tick(later);
    time.advance(1s);
    EXPECT_TRUE(latest.isRunning());
    EXPECT_EQ(*earlier, 0);
    EXPECT_EQ(*later, 1);
}

TEST(Job, EndsWithTheJobThatItAwaits)
{
    Worker outer;
    auto inner = std::make_unique<Worker>();
    const Deferred<int> answer;
    const Job<int> sum = outer.addOne(inner->addOne(answer.job()));
    inner.reset();
    answer.resolve(1);
    EXPECT_THROW(await(sum), Cancelled);
}

TEST(Job, ResumesItsCallerWhenAllThatItHeldIsGone)
{
    Worker worker;
    for (const bool fails : {false, true}) {
        const Deferred<> end;
        auto held = std::make_shared<int>();
        const std::weak_ptr watched = held;
        const auto holders =
            worker.holdersAfter(worker.holdUntil(end.job(), std::move(held), fails), watched);
        // The pointer was moved in, so the two holders are the parameter and the local of
        // holdUntil.
        EXPECT_EQ(watched.use_count(), 2);
        end.resolve();
        EXPECT_EQ(await(holders), 0) << fails;
    }
}

TEST(Job, GetsResultsAndExceptionsFromTheBackground)
{
    Worker worker;
    EXPECT_EQ(await(worker.run([] { return QString("done"); })), "done");
    EXPECT_EQ(await(worker.run([]() -> QString { throw std::invalid_argument("bad"); })), "bad");
    EXPECT_THROW(await(worker.run([]() -> QString { throw std::range_error("worse"); })), std::range_error);
    EXPECT_THROW(await(inBackground([] { throw std::range_error("void"); })), std::range_error);
}

TEST(Job, BlockedBackgroundWorkDoesNotHoldUpDrawing)
{
    const int count = workers().maxThreadCount();
    QSemaphore drawn;
    std::vector<Task<bool>> blocked;
    // Takes up every thread of the pool. The time limit of 30 seconds makes a failure end with
    // false instead of hanging.
    for (int thread = 0; thread < count; ++thread)
        blocked.push_back(inBackground([&drawn] { return drawn.tryAcquire(1, 30'000); }));

    QImage picture(2000, 2000, QImage::Format_RGB32); // large enough for Qt to share the work out
    picture.fill(Qt::white);
    EXPECT_FALSE(picture.scaledToWidth(1500, Qt::SmoothTransformation).isNull());
    drawn.release(count);

    for (Task<bool>& work : blocked)
        EXPECT_TRUE(await(std::move(work)));
}

TEST(Job, WaitsForAValueOfAStream)
{
    Worker worker;
    Published<int> number;
    // A new subscriber gets the stored 0 first, which the filter holds back, so the job goes on
    // waiting until 4 is set.
    const auto next = worker.addOne(firstValue(&worker, number.filter([](int n) { return n > 0; })));
    EXPECT_TRUE(next.isRunning());
    number.set(4);
    EXPECT_EQ(await(next), 5);
    EXPECT_EQ(await(firstValue(&worker, number)), 4);
}

} // namespace
