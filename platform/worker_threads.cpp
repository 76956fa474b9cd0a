#include "worker_threads.h"
#include "clock.h"

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <cstdio>
#include <cstdlib>
#include <deque>
#include <mutex>
#include <vector>

/// Knows what every worker waits for. One lock and one condition variable are enough for all threads, because there are
/// so few.
struct Scheduler {
    using Guard = std::unique_lock<std::mutex>;
    using Waiting = WorkerThread::Waiting;

    std::mutex lock;
    std::condition_variable changed;
    std::vector<WorkerThread*> workers;
    bool mainThreadWaits = false; ///< with the virtual clock, workers run only while this is true

    static bool canGoOn(const WorkerThread& worker) {
        switch (worker.waiting) {
        case Waiting::ForNothing: return true;
        case Waiting::ForWork: return worker.hasNews || worker.stopping;
        case Waiting::ForTime: return worker.waitingSince != retraceCount();
        case Waiting::ForLock: return worker.wanted->depth == 0;
        case Waiting::Finished: return false;
        }
        return false;
    }

    /// Makes the calling worker wait until it can go on.
    void wait(WorkerThread& worker, Waiting reason, Guard& guard) {
        worker.waiting = reason;
        changed.notify_all();
        changed.wait(guard, [&] { return (mainThreadWaits || !isClockVirtual()) && canGoOn(worker); });
        worker.waiting = Waiting::ForNothing;
    }

    void waitForLock(WorkerThread& worker, const OSMutex& mutex, Guard& guard) {
        worker.wanted = &mutex;
        wait(worker, Waiting::ForLock, guard);
    }

    void waitForTime(WorkerThread& worker, Guard& guard) {
        worker.waitingSince = retraceCount();
        wait(worker, Waiting::ForTime, guard);
    }

    void letWorkersRun() {
        Guard guard(lock);
        for (WorkerThread* worker : workers) worker->hasNews = true;
        mainThreadWaits = true;
        changed.notify_all();
        if (isClockVirtual())
            changed.wait(guard, [&] { return std::ranges::none_of(workers, [](auto* w) { return canGoOn(*w); }); });
        mainThreadWaits = false;
    }
};

namespace {

Scheduler& scheduler() {
    static Scheduler scheduler;
    return scheduler;
}

/// Ends the program at once, without destructors, because workers may still be running. exit() calls this function,
/// even when a library ends the program: Xlib does so when the display is gone.
void endAtOnce(int exitCode, void*) {
    std::fflush(nullptr);
    std::_Exit(exitCode);
}

/// Null on the main thread.
thread_local WorkerThread* thisWorker = nullptr;

} // namespace

void WorkerThread::start(Pass newPass, void* newOwner) {
    stop();
    pass = newPass;
    owner = newOwner;
    stopping = false;
    waiting = Waiting::ForWork;
    hasNews = true;
    {
        Scheduler::Guard guard(scheduler().lock);
        scheduler().workers.push_back(this);
    }
    // exit() runs registered functions in reverse order. So this one runs before the destructors of everything that
    // already exists.
    [[maybe_unused]] static const int registered = on_exit(endAtOnce, nullptr);
    thread = std::thread([this] { run(); });
}

void WorkerThread::run() {
    thisWorker = this;
    Scheduler::Guard guard(scheduler().lock);
    while (true) {
        scheduler().wait(*this, Waiting::ForWork, guard);
        if (stopping) break;
        hasNews = false;
        guard.unlock();
        while (!stopping && pass(owner)) {
        }
        guard.lock();
    }
    waiting = Waiting::Finished;
    scheduler().changed.notify_all();
}

void WorkerThread::wake() {
    Scheduler::Guard guard(scheduler().lock);
    hasNews = true;
    scheduler().changed.notify_all();
}

void WorkerThread::stop() {
    if (!thread.joinable()) return;
    stopping = true;
    letWorkersRun();
    auto finished = [&] {
        Scheduler::Guard guard(scheduler().lock);
        return waiting == Waiting::Finished;
    };
    // The thread may be in the middle of its work, and wait there until virtual time has moved on.
    while (isClockVirtual() && !finished()) skipRetrace();
    thread.join();

    Scheduler::Guard guard(scheduler().lock);
    std::erase(scheduler().workers, this);
}

void OSInitMutex(OSMutex* mutex) { *mutex = {}; }

void OSLockMutex(OSMutex* mutex) {
    Scheduler::Guard guard(scheduler().lock);
    const auto self = std::this_thread::get_id();
    while (mutex->depth != 0 && mutex->holder != self) {
        if (thisWorker) {
            scheduler().waitForLock(*thisWorker, *mutex, guard);
        } else if (isClockVirtual()) {
            // Let time pass: the worker that holds the lock may be waiting for that.
            guard.unlock();
            skipRetrace();
            guard.lock();
        } else {
            scheduler().changed.wait(guard, [&] { return mutex->depth == 0; });
        }
    }
    mutex->holder = self;
    ++mutex->depth;
}

void OSUnlockMutex(OSMutex* mutex) {
    Scheduler::Guard guard(scheduler().lock);
    if (--mutex->depth == 0) scheduler().changed.notify_all();
}

void OSYieldThread() {
    if (!isSomethingExpected()) {
        std::this_thread::yield();
    } else if (!thisWorker) {
        waitForRetrace();
    } else if (isClockVirtual()) {
        Scheduler::Guard guard(scheduler().lock);
        scheduler().waitForTime(*thisWorker, guard);
    } else {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
}

void letWorkersRun() { scheduler().letWorkersRun(); }

namespace {

struct CompletionQueue {
    std::mutex lock;
    std::deque<std::function<void()>> waiting;
};

CompletionQueue& completions() {
    static CompletionQueue queue;
    return queue;
}

} // namespace

void postCompletion(std::function<void()> completion) {
    std::lock_guard guard(completions().lock);
    completions().waiting.push_back(std::move(completion));
}

void runCompletions() {
    CompletionQueue& queue = completions();
    std::unique_lock guard(queue.lock);
    // A completion may itself wait for another one and call this function again. So the queue can be empty before
    // `left` is 0.
    for (size_t left = queue.waiting.size(); left > 0 && !queue.waiting.empty(); --left) {
        const auto completion = std::move(queue.waiting.front());
        queue.waiting.pop_front();
        guard.unlock();
        completion();
        guard.lock();
    }
}
