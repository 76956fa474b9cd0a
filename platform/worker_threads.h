/// The worker threads, the locks that they share with the main thread, and the way in which their results reach it.
///
/// With the virtual clock, a worker runs only while the main thread waits: for a retrace, for a lock that the worker
/// holds, or for the worker's end. So the results of a worker appear in the same frame in every run.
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
    /// Tells the thread that there may be new work. Waiting for a retrace wakes all workers, too.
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

    // What the thread waits for. Protected by the scheduler's lock.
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

/// Offers the processor to other threads. While something is expected at a later retrace, such as the end of a slow
/// read, it also lets time pass. So a loop that polls for it neither keeps the processor busy nor stops virtual time.
void OSYieldThread();

/// Wakes the workers. With the virtual clock, it returns only when none of them can go on.
void letWorkersRun();

/// Queues a function that the main thread will run, for example with a result. Any thread may call it.
void postCompletion(std::function<void()> completion);
/// Runs the functions that are queued now. What they queue themselves waits for the next call. Every retrace wait and
/// every frame end calls this; a loop that waits for a completion must call it in each round.
void runCompletions();
