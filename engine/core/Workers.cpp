/*
 * Runs queued jobs on a fixed set of threads, which take them from the front under one mutex and
 * run them with it released. The count of unfinished jobs falls only after a job has run, so Wait
 * also covers those already taken.
 */
#include "engine/core/Workers.h"

#include <utility>

Workers::Workers(unsigned count) {
    while (threads.size() < count) threads.emplace_back([this](std::stop_token stop) { Work(stop); });
}

// Waking a thread takes a while, so the caller wakes only the first, and each wakes the next.
void Workers::Add(std::function<void()> job) {
    std::unique_lock lock(mutex);
    bool isFirst = jobs.empty();
    jobs.push_back(std::move(job));
    unfinished++;
    lock.unlock();
    if (isFirst) added.notify_one();
}

void Workers::Wait() {
    std::unique_lock lock(mutex);
    finished.wait(lock, [this] { return unfinished == 0; });
}

void Workers::Work(std::stop_token stop) {
    std::unique_lock lock(mutex);
    // On a stop the wait still returns true while jobs are queued; the second test leaves them
    // undone.
    while (added.wait(lock, stop, [this] { return !jobs.empty(); }) && !stop.stop_requested()) {
        auto job = std::move(jobs.front());
        jobs.pop_front();
        bool moreWait = !jobs.empty();
        lock.unlock();
        if (moreWait) added.notify_one();
        job();
        lock.lock();
        if (--unfinished == 0) finished.notify_all();
    }
}
