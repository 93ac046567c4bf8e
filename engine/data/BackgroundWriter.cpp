/*
 * Writes saved files and their spare copies on a thread of its own. Saves wait in a queue and keep
 * their order; each file that got in place then queues its spare, which is written once no save
 * has come for a while. The mutex guards the queues and is released during disk work, while the
 * locks for saving and sparing, taken before it, let one writer of each kind run at a time.
 */
#include "engine/data/BackgroundWriter.h"

#include <pthread.h>

#include <algorithm>
#include <cerrno>
#include <chrono>

#include "engine/data/Disk.h"
#include "engine/data/UndoFile.h"

static constexpr std::string_view SPARE = ".spare";

std::string BackgroundWriter::SpareOf(std::string_view name) { return std::string(name).append(SPARE); }
bool BackgroundWriter::IsSpare(std::string_view name) { return name.ends_with(SPARE); }

BackgroundWriter& BackgroundWriter::Get() {
    static BackgroundWriter writer;
    return writer;
}

BackgroundWriter::BackgroundWriter() {
    pthread_atfork([] { Get().EndThread(); }, nullptr, nullptr);  // a child would not have it
}

void BackgroundWriter::AddSave(Contents files) {
    std::lock_guard lock(mutex);
    saves.push_back(std::move(files));
    WakeThread();
}

void BackgroundWriter::AddSpareOf(const std::string& name, std::string_view content) {
    std::lock_guard lock(mutex);
    // A newer content replaces one still waiting under the same name, so only the latest is
    // written.
    spares[SpareOf(name)] = content;
    WakeThread();
}

void BackgroundWriter::FinishSaves() {
    // Writes on the calling thread. Since WriteSave first takes the lock for saving, this also
    // waits for a save the thread has already taken from the queue.
    while (WriteSave()) {
    }
}

void BackgroundWriter::FinishSpares() {
    while (WriteSpare()) {
    }
}

bool BackgroundWriter::OwesSpare(const std::string& name) {
    auto belongs = [&](const std::string& spare) {
        return spare == SpareOf(name) || Disk::IsInside(spare, name);
    };
    std::lock_guard lock(mutex);
    // The spare being written has left the map but is not finished, so it is asked about
    // separately.
    return belongs(beingSpared) || std::ranges::any_of(spares, [&](auto& one) { return belongs(one.first); });
}

void BackgroundWriter::WakeThread() {
    // Callers hold the mutex, so two of them cannot both start a thread.
    if (!thread.joinable()) thread = std::jthread([this](std::stop_token stop) { Work(stop); });
    added.notify_one();
}

void BackgroundWriter::EndThread() {
    if (!thread.joinable()) return;
    // Must be called without the mutex, which the thread needs to finish its work.
    thread.request_stop();
    thread.join();
}

void BackgroundWriter::Work(std::stop_token stop) {
    constexpr auto QUIET = std::chrono::milliseconds(250);
    auto hasSaves = [this] { return !saves.empty(); };
    std::unique_lock lock(mutex);
    // After a stop request this returns at once, and stays true while anything is queued, so both
    // queues are emptied before the thread ends.
    while (added.wait(lock, stop, [this] { return !saves.empty() || !spares.empty(); })) {
        // The frame's other saves go first: they would have to wait for the disk along with a spare.
        bool isQuiet = !added.wait_for(lock, stop, QUIET, hasSaves);
        lock.unlock();
        if (isQuiet)
            WriteSpare();
        else
            WriteSave();
        lock.lock();
    }
}

bool BackgroundWriter::WriteSave() {
    std::lock_guard inOrder(saving);
    std::unique_lock lock(mutex);
    if (saves.empty()) return false;
    Contents files = std::move(saves.front());
    saves.pop_front();
    // SaveTogether takes the mutex again through AddSpareOf, so it has to be free by now.
    lock.unlock();
    SaveTogether(files);
    return true;
}

bool BackgroundWriter::WriteSpare() {
    std::lock_guard inOrder(sparing);
    std::unique_lock lock(mutex);
    if (spares.empty()) return false;
    auto spare = spares.extract(spares.begin());
    beingSpared = spare.key();
    lock.unlock();
    // After a failure the spare before stays.
    if (Disk::Write(spare.key(), spare.mapped(), Disk::Flush::Now))
        Disk::KeepNames(Disk::FolderOf(spare.key()));
    lock.lock();
    beingSpared.clear();
    return true;
}

// What the disk refuses, it refuses before any of them has changed.
void BackgroundWriter::SaveTogether(const Contents& files) {
    for (auto& [name, content] : files) {
        Disk::MakeFolderOf(name);
        if (Disk::WriteBeside(name, content, Disk::Flush::Later)) continue;
        // Falls back to a general error so that a refusal is never recorded as 0.
        refusal = errno ? errno : EIO;
        for (auto& file : files) Disk::DropBeside(file.first);
        return;
    }
    UndoFile undo;
    // A single file changes in one step and needs no undo.
    if (files.size() > 1)
        for (auto& file : files) undo.Note(file.first);
    // Has to be on the disk before the first file is put in place, and is removed only after the
    // last.
    if (!undo.IsEmpty()) undo.Write();
    for (auto& [name, content] : files) {
        if (Disk::PutInPlace(name))
            AddSpareOf(name, content);
        else
            refusal = errno;
    }
    if (!undo.IsEmpty()) UndoFile::Remove();
}
