/*
 * Checks when the work of worker threads becomes visible to the main thread, and when posted
 * completions run. The tests raise a target under a lock and wake the worker, which makes items
 * until it has caught up. In virtual time the counts can be foretold for each retrace; in real
 * time a test has to poll or stop the worker first.
 */
#include "clock.h"
#include "worker_threads.h"
#include <cstdlib>
#include <gtest/gtest.h>

namespace {

/// Has a worker thread that makes the items which `order` requests, one at a time.
struct Workshop {
    OSMutex lock;
    int ordered = 0;
    int made = 0;
    u32 slowUntil = 0; ///< until this retrace, no item gets finished
    WorkerThread worker;

    // The result says whether an item was made, and so whether to call again: one wake is enough
    // for an order of three.
    static bool makeOne(void* owner) {
        auto& shop = *static_cast<Workshop*>(owner);
        // Held during the slow wait too, so count() can't return before the item is finished.
        OSLockMutex(&shop.lock);
        const bool work = shop.made < shop.ordered;
        while (work && retraceCount() < shop.slowUntil) OSYieldThread();
        if (work) ++shop.made;
        OSUnlockMutex(&shop.lock);
        return work;
    }

    void order(int items) {
        OSLockMutex(&lock);
        ordered += items;
        OSUnlockMutex(&lock);
        worker.wake();
    }

    int count() {
        OSLockMutex(&lock);
        const int now = made;
        OSUnlockMutex(&lock);
        return now;
    }
};

TEST(Worker, InVirtualTimeResultsAppearWithTheRetraceAndNeverEarlier) {
    startClock(ClockMode::Virtual, 50);
    Workshop shop;
    shop.worker.start(Workshop::makeOne, &shop);
    for (int frame = 1; frame <= 200; ++frame) {
        shop.order(3);
        // Ordered but not yet visible: in frame 2 the count is 3 before the retrace and 6 after
        // it.
        ASSERT_EQ(shop.count(), 3 * (frame - 1));
        waitForRetrace();
        ASSERT_EQ(shop.count(), 3 * frame);
    }
}

TEST(Worker, InRealTimeAWorkerRunsBesideTheMainThread) {
    startClock(ClockMode::Real, 50);
    Workshop shop;
    shop.worker.start(Workshop::makeOne, &shop);
    shop.order(1000);
    while (shop.count() < 1000) OSYieldThread();
    shop.worker.stop();
    EXPECT_EQ(shop.made, 1000);
}

TEST(Worker, ALockWaitsForASlowWorkerAndAStoppedWorkerFinishesItsPass) {
    startClock(ClockMode::Virtual, 50);
    Workshop shop;
    shop.slowUntil = 5;
    expectAt(5);
    shop.worker.start(Workshop::makeOne, &shop);
    shop.order(1);
    waitForRetrace();
    EXPECT_EQ(shop.count(), 1) << "taking the lock lets time pass until the worker gives it back";
    EXPECT_GE(retraceCount(), 5u);

    shop.slowUntil = 20;
    expectAt(20);
    shop.order(1);
    waitForRetrace();
    // Stopping waits for the pass that has begun, which is why the second item is there.
    shop.worker.stop();
    EXPECT_EQ(shop.made, 2);
}

TEST(Worker, ThatWaitsDoesNotDelayTheProgramsEnd) {
    // Runs in a child process. The shop is static, so std::exit destroys it while its worker has
    // nothing to do.
    EXPECT_EXIT(
        {
            static Workshop shop;
            startClock(ClockMode::Real, 50);
            shop.worker.start(Workshop::makeOne, &shop);
            waitForRetrace();
            std::exit(3);
        },
        testing::ExitedWithCode(3), "");
}

TEST(Lock, CanBeTakenAgainByItsHolder) {
    startClock(ClockMode::Virtual, 50);
    Workshop shop;
    shop.worker.start(Workshop::makeOne, &shop);
    OSLockMutex(&shop.lock);
    shop.order(1); // locks the same lock again, and unlocks it
    waitForRetrace();
    // The unlock in order() only undoes its own lock, so the worker is still shut out.
    EXPECT_EQ(shop.made, 0) << "still held";
    OSUnlockMutex(&shop.lock);
    waitForRetrace();
    EXPECT_EQ(shop.count(), 1);
}

TEST(Completions, RunOnTheMainThreadOneStepAtATime) {
    startClock(ClockMode::Virtual, 50);
    std::string steps;
    postCompletion([&] {
        steps += "mounted ";
        postCompletion([&] { steps += "read "; });
    });
    EXPECT_EQ(steps, "");
    // Runs what was posted before; the step posted meanwhile waits for the next turn.
    frameEnded();
    EXPECT_EQ(steps, "mounted ");
    waitForRetrace();
    EXPECT_EQ(steps, "mounted read ");
}

} // namespace
