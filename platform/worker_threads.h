/// Threads beside the main one, the locks they share with it, and the way results come back to it.
///
/// With the virtual clock a worker runs only while the main thread waits: for a retrace, for a lock that the worker
/// holds, or for its end. What a worker does is therefore seen on the same frame in every run.
#pragma once

#include "NumberTypes.h"
#include <atomic>
#include <functional>
#include <thread>

/// A thread that does its owner's work in passes and sleeps while there is none.
class WorkerThread {
public:
    /// Does one piece of work; false when there was nothing to do.
    using Pass = bool (*)(void* owner);

    ~WorkerThread() { stop(); }

    void start(Pass pass, void* owner);
    /// Tells that there may be new work. Each retrace wait says so as well.
    void wake();
    /// Lets the pass in progress end, then joins the thread. The caller must hold no lock that the pass takes.
    void stop();

private:
    friend struct Scheduler;
    enum class Waiting : u8 { ForNothing, ForWork, ForTime, ForLock, Finished };

    void run();

    Pass pass = nullptr;
    void* owner = nullptr;
    std::thread thread;
    std::atomic<bool> stopping = false;

    // What it waits for, under the scheduler's lock.
    Waiting waiting = Waiting::ForWork;
    bool hasNews = false;
    u32 waitingSince = 0;
    const struct OSMutex* wanted = nullptr;
};

/// A lock that its holder may take again.
struct OSMutex {
    std::thread::id holder;
    u32 depth = 0;
};

void OSInitMutex(OSMutex* mutex);
void OSLockMutex(OSMutex* mutex);
void OSUnlockMutex(OSMutex* mutex);

/// Lets others run. While something is expected that only time can bring, such as the end of a slow read, it takes
/// until the next retrace: a loop that polls neither spins nor stops virtual time.
void OSYieldThread();

/// Wakes the workers; with the virtual clock also returns only when none of them can go on.
void letWorkersRun();

/// Files a result for the main thread. Any thread may call it.
void postCompletion(std::function<void()> completion);
/// Hands over the results that are there now; what they post in turn waits for the next time. Every retrace wait and
/// every frame end does this; loops that wait for a completion call it in each turn.
void runCompletions();
