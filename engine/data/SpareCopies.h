#pragma once

#include <condition_variable>
#include <map>
#include <mutex>
#include <string>
#include <string_view>

#include "engine/data/BackgroundThread.h"

// A second copy of what was saved, for when its file is damaged. Written when nothing else was saved for a
// moment, by a thread of its own: each waits until the disk has it, and a save must not wait along.
class SpareCopies {
public:
    static SpareCopies& Get();

    static std::string Of(std::string_view name);
    static bool Is(std::string_view name);

    void Add(const std::string& name, std::string_view content);
    bool IsWaiting(const std::string& name);
    void Cancel(const std::string& name);  // of a file that goes, or of all in a folder
    void Finish();

private:
    SpareCopies();
    void Work(std::stop_token stop);
    void WriteOne(std::unique_lock<std::mutex>& lock);

    std::mutex mutex;
    std::condition_variable_any changed;
    std::map<std::string, std::string> waiting;  // by the name of the copy; of each file only the latest
    std::string beingWritten;
    BackgroundThread thread{[this](std::stop_token stop) { Work(stop); }};
};
