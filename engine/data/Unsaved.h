#pragma once

#include <condition_variable>
#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "engine/data/BackgroundThread.h"
#include "engine/data/Disk.h"
#include "engine/data/UndoFile.h"

// What a file is to hold.
struct FileChange {
    std::optional<std::string> content;  // none: the file goes
    Disk::Flush flush = Disk::Flush::Later;
    bool hasSpare = false;     // a spare copy follows
    bool keepsUnread = false;  // what lies there could not be read: it is set aside, not replaced
};
using FileChanges = std::map<std::string, FileChange>;  // by whole name

// Everything that was saved and is not on the disk yet. Who reads a file asks here first.
//
// A thread writes it at once. What is saved meanwhile waits, and becomes one change, of which the disk takes
// all or nothing. What the disk refuses stays here, and whatever is saved later joins it, until all of it is
// on the disk: no stage is passed without its pencil, and nobody pays for what is not kept.
class Unsaved {
public:
    static Unsaved& Get();

    void Add(const std::string& name, FileChange change);
    // Now or not at all. As a part of what is saved together it is always accepted, and comes with the rest.
    bool Write(const std::string& name, FileChange change);

    // What is added between the two counts as one change. They may be nested.
    void BeginTogether();
    void EndTogether();
    bool IsTogether();

    bool Finish();      // waits for the disk; false when it refuses. Not within what is saved together
    int Refusal();      // why the disk has refused what waits here, as errno has it; or 0
    bool IsDiskFull();  // that is why it has refused something last, and not, say, a folder that is locked
    void TryAgain();    // without waiting
    void Forget();      // as if the program was killed

    std::optional<FileChange> Find(const std::string& name);
    std::map<std::string, bool> FindIn(const std::string& folder);  // the whole names; whether the file stays
    void Drop(const std::string& name);                             // of a file that goes, or of a folder

    bool UndoUnfinished(const UndoFile& left);  // what a killed program was about to change

private:
    Unsaved() = default;
    void Work(std::stop_token stop);
    void AddLocked(const std::string& name, FileChange change);
    int WriteLocked(std::unique_lock<std::mutex>& lock, FileChanges changes);
    bool SaveLocked(std::unique_lock<std::mutex>& lock);
    int Change(const FileChanges& changes);
    bool ChangeAll(const FileChanges& changes);

    std::mutex mutex;
    std::condition_variable_any changed;
    FileChanges waiting, underWay;
    int together = 0;  // how deep it is nested
    int refusal = 0;
    bool isFull = false;
    bool triesAgain = false;
    UndoFile undo;  // of whoever writes; not empty: one that could not be finished
    BackgroundThread thread{[this](std::stop_token stop) { Work(stop); }};
};
