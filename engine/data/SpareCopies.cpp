/*
 * Writes spare copies on a thread of its own, from a map that holds only the latest content for
 * each copy. One name marks the copy that is being written while the lock is released, so that
 * other calls can wait for it. Whoever writes, the thread or a caller of Finish, first makes sure
 * that this name is empty.
 */
#include "engine/data/SpareCopies.h"

#include <chrono>
#include <utility>

#include "engine/data/Disk.h"

static constexpr std::string_view SPARE = ".spare";

std::string SpareCopies::Of(std::string_view name) { return std::string(name).append(SPARE); }
bool SpareCopies::Is(std::string_view name) { return name.ends_with(SPARE); }

SpareCopies::SpareCopies() = default;

SpareCopies& SpareCopies::Get() {
    static SpareCopies copies;
    return copies;
}

void SpareCopies::Add(const std::string& name, std::string_view content) {
    std::lock_guard lock(mutex);
    waiting[Of(name)] = content;
    thread.Start();
    changed.notify_all();
}

bool SpareCopies::IsWaiting(const std::string& name) {
    std::lock_guard lock(mutex);
    return waiting.contains(Of(name)) || beingWritten == Of(name);
}

// What waits is dropped, but a copy already being written is waited for, so afterwards no write
// for this name is still running.
void SpareCopies::Cancel(const std::string& name) {
    auto belongs = [&](const std::string& copy) { return copy == Of(name) || Disk::IsInside(copy, name); };
    std::unique_lock lock(mutex);
    std::erase_if(waiting, [&](auto& one) { return belongs(one.first); });
    changed.wait(lock, [&] { return !belongs(beingWritten); });
}

void SpareCopies::Finish() {
    std::unique_lock lock(mutex);
    while (!waiting.empty() || !beingWritten.empty()) {
        changed.wait(lock, [this] { return beingWritten.empty(); });
        if (!waiting.empty()) WriteOne(lock);
    }
}

void SpareCopies::Work(std::stop_token stop) {
    constexpr auto QUIET = std::chrono::milliseconds(250);
    std::unique_lock lock(mutex);
    // After a stop request this wait still returns true while something can be written, so the
    // rest is written before the thread ends.
    while (changed.wait(lock, stop, [this] { return !waiting.empty() && beingWritten.empty(); })) {
        // The condition is never true, so new saves do not cut this short; only 250 ms or a stop
        // request do. Finish or Cancel may empty the map meanwhile, hence the second look.
        changed.wait_for(lock, stop, QUIET, [] { return false; });
        if (!waiting.empty() && beingWritten.empty()) WriteOne(lock);
    }
}

// Needs the lock held, something waiting and no copy being written. It returns with the lock held
// again.
void SpareCopies::WriteOne(std::unique_lock<std::mutex>& lock) {
    auto copy = waiting.extract(waiting.begin());
    beingWritten = copy.key();
    lock.unlock();
    // After a failure the one before stays.
    if (Disk::Write(copy.key(), copy.mapped(), Disk::Flush::Now)) Disk::KeepNames(Disk::FolderOf(copy.key()));
    lock.lock();
    beingWritten.clear();
    changed.notify_all();
}
