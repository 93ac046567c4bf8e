/*
 * Queues changes to files and brings them to the disk as one step that succeeds or is undone as a
 * whole. Changes gather in one map, move to a second one while they are written without the lock,
 * and return to the first when the disk refuses. A nonempty second map means that someone is
 * writing, and others wait until it is empty. Writing puts new contents beside the files first,
 * then swaps them in under the protection of an undo file.
 */
#include "engine/data/Unsaved.h"

#include <algorithm>
#include <cerrno>
#include <set>
#include <utility>

#include "engine/data/SpareCopies.h"

Unsaved& Unsaved::Get() {
    SpareCopies::Get();  // lives longer: what is saved last has a spare copy, too
    static Unsaved unsaved;
    return unsaved;
}

void Unsaved::AddLocked(const std::string& name, FileChange change) {
    auto& latest = waiting[name];
    // The unreadable file still lies there until a change gets through, so a newer change must not
    // lose the order to set it aside.
    change.keepsUnread |= latest.keepsUnread;
    latest = std::move(change);
}

void Unsaved::Add(const std::string& name, FileChange change) {
    std::lock_guard lock(mutex);
    AddLocked(name, std::move(change));
    if (together) return;
    thread.Start();
    changed.notify_all();
}

void Unsaved::BeginTogether() {
    std::lock_guard lock(mutex);
    together++;
}

void Unsaved::EndTogether() {
    std::lock_guard lock(mutex);
    together--;
    if (together || waiting.empty()) return;
    thread.Start();
    changed.notify_all();
}

bool Unsaved::IsTogether() {
    std::lock_guard lock(mutex);
    return together > 0;
}

void Unsaved::Work(std::stop_token stop) {
    // After a refusal the thread rests, even when more is added, until TryAgain allows one more
    // attempt. A save on a caller's thread does not wait for that.
    auto isReady = [this] {
        return !together && !waiting.empty() && underWay.empty() && (!refusal || triesAgain);
    };
    std::unique_lock lock(mutex);
    while (changed.wait(lock, stop, isReady)) SaveLocked(lock);
}

int Unsaved::WriteLocked(std::unique_lock<std::mutex>& lock, FileChanges changes) {
    // Stays filled for the caller to clear, so that Find still sees these contents during the
    // write.
    underWay = std::move(changes);
    lock.unlock();
    int problem = Change(underWay);  // nobody else changes it now
    lock.lock();
    if (problem) isFull = problem == ENOSPC || problem == EDQUOT;
    if (!problem)
        for (auto& [name, change] : underWay)
            if (change.hasSpare) SpareCopies::Get().Add(name, *change.content);
    return problem;
}

bool Unsaved::SaveLocked(std::unique_lock<std::mutex>& lock) {
    // Reset before the write, so that a TryAgain that comes during it still counts.
    triesAgain = false;
    refusal = WriteLocked(lock, std::exchange(waiting, {}));
    if (refusal) {
        // The refused changes go back first and the later ones are laid over them. If A and B were
        // refused and B was saved again meanwhile, A and the new B wait.
        auto later = std::exchange(waiting, std::exchange(underWay, {}));
        for (auto& [name, change] : later) AddLocked(name, std::move(change));
    }
    underWay.clear();
    changed.notify_all();
    return !refusal;
}

bool Unsaved::Write(const std::string& name, FileChange change) {
    if (IsTogether()) {
        Add(name, std::move(change));
        return true;
    }
    // Earlier changes get their attempt first. If the disk refuses them, this one is still tried,
    // unless its own name is among them.
    Finish();
    std::unique_lock lock(mutex);
    changed.wait(lock, [this] { return underWay.empty(); });
    int problem = refusal;
    if (!waiting.contains(name)) {  // else an older state of it waits, and has to come first
        problem = WriteLocked(lock, {{name, std::move(change)}});
        underWay.clear();
        changed.notify_all();
    }
    // Set last, since the calls before may have changed errno.
    errno = problem;
    return !problem;
}

bool Unsaved::Finish() {
    std::unique_lock lock(mutex);
    if (together) return true;
    changed.wait(lock, [this] { return underWay.empty(); });
    // The caller's thread does the writing itself, even after an earlier refusal.
    return waiting.empty() || SaveLocked(lock);
}

int Unsaved::Refusal() {
    std::lock_guard lock(mutex);
    return refusal;
}

bool Unsaved::IsDiskFull() {
    std::lock_guard lock(mutex);
    return isFull;
}

void Unsaved::TryAgain() {
    std::lock_guard lock(mutex);
    triesAgain = true;
    thread.Start();
    changed.notify_all();
}

void Unsaved::Forget() {
    std::unique_lock lock(mutex);
    // The writer uses the undo list without the lock, so it has to be done before that list is
    // emptied.
    changed.wait(lock, [this] { return underWay.empty(); });
    waiting.clear();
    refusal = 0;
    undo = {};
}

std::optional<FileChange> Unsaved::Find(const std::string& name) {
    std::lock_guard lock(mutex);
    // What waits is newer than what is under way, so it is asked first. FindIn goes the other way
    // round, because there the later entry overwrites the earlier one.
    for (auto* changes : {&waiting, &underWay})
        if (auto found = changes->find(name); found != changes->end()) return found->second;
    return {};
}

std::map<std::string, bool> Unsaved::FindIn(const std::string& folder) {
    std::map<std::string, bool> names;
    std::lock_guard lock(mutex);
    for (auto* changes : {&underWay, &waiting})
        for (auto& [name, change] : *changes)
            if (Disk::IsInside(name, folder)) names[name] = change.content.has_value();
    return names;
}

void Unsaved::Drop(const std::string& name) {
    std::lock_guard lock(mutex);
    std::erase_if(waiting, [&](auto& one) { return Disk::IsInside(one.first, name); });
    // Without this an old refusal would keep the thread from writing what is added next.
    if (waiting.empty()) refusal = 0;
}

bool Unsaved::UndoUnfinished(const UndoFile& left) {
    Finish();
    undo = left;
    // If this fails, the list stays in undo, and Change tries again before it writes anything new.
    return undo.Undo();
}

static bool WriteBeside(const std::string& name, const FileChange& change) {
    return Disk::MakeFolderOf(name) && Disk::WriteBeside(name, *change.content, change.flush);
}

static bool PutInPlace(const std::string& name, const FileChange& change) {
    return change.content ? Disk::PutInPlace(name) : Disk::Delete(name);
}

// False when the disk refuses one of them.
bool Unsaved::ChangeAll(const FileChanges& changes) {
    // All new contents are written before any file is touched, so a full disk shows while there is
    // nothing to put back.
    for (auto& [name, change] : changes)
        if (change.content && !WriteBeside(name, change)) return false;

    std::vector<std::string> names;
    bool canBeCutOff = false;
    for (auto& [name, change] : changes) {
        // The map is sorted, so "a" comes before "a.spare". If both go in one change, the copy is
        // finished before the next line looks for it.
        if (!change.content) SpareCopies::Get().Cancel(name);  // one that is being written lies there then
        if (!change.content && !Disk::IsTaken(name)) continue;
        // One plain file is swapped in a single step and needs no undo file. With a second name,
        // or one whose old file is set aside, a stop halfway could leave a mixture.
        canBeCutOff |= !names.empty() || change.keepsUnread;
        names.push_back(name);
    }
    if (canBeCutOff && !undo.Open(names)) return false;
    for (auto& name : names)
        if ((canBeCutOff && !undo.KeepFormer(name)) || !PutInPlace(name, changes.at(name))) return false;
    if (!canBeCutOff) return true;
    // This is the point of no return: before it a failure puts the former files back, after it the
    // new ones stay. A former file that cannot be removed below is therefore no failure.
    if (!undo.Close()) return false;
    for (auto& name : names) {
        std::string former = UndoFile::FormerOf(name);
        if (changes.at(name).keepsUnread)
            Disk::SetAside(former, name);
        else
            Disk::Delete(former);
    }
    return true;
}

// 0, or why the disk refuses them. Then all files are as they were.
int Unsaved::Change(const FileChanges& changes) {
    bool isReady = undo.IsEmpty() || undo.Undo();  // of those before
    if (isReady && ChangeAll(changes)) {
        std::set<std::string> folders;
        for (auto& [name, change] : changes)
            if (change.flush == Disk::Flush::Now) folders.insert(Disk::FolderOf(name));
        for (auto& folder : folders) Disk::KeepNames(folder);
        return 0;
    }
    // Taken before the undoing, which may change errno. EIO stands in when no reason was left,
    // because 0 would mean success.
    int problem = errno ? errno : EIO;
    // If this fails too, the list is kept for the next call.
    if (!undo.IsEmpty()) undo.Undo();
    for (auto& [name, change] : changes)
        if (change.content) Disk::DropBeside(name);
    return problem;
}
