#pragma once

#include <atomic>
#include <condition_variable>
#include <deque>
#include <map>
#include <mutex>
#include <string>
#include <string_view>
#include <thread>

// Writes beside the frames: saves in the order in which they came, and spare copies when there is nothing
// else to do. Who cannot wait for its turn does the work himself.
class BackgroundWriter {
public:
    using Contents = std::map<std::string, std::string>;  // by whole name

    static BackgroundWriter& Get();
    BackgroundWriter();
    ~BackgroundWriter() { EndThread(); }

    static std::string SpareOf(std::string_view name);
    static bool IsSpare(std::string_view name);

    void AddSave(Contents files);  // the disk takes all of them or none
    void AddSpareOf(const std::string& name, std::string_view content);
    void FinishSaves();
    void FinishSpares();
    bool OwesSpare(const std::string& name);  // one is still to come for this file, or in this folder

    std::atomic<int> refusal = 0;  // of the disk, as errno has it

private:
    void WakeThread();
    void EndThread();
    void Work(std::stop_token stop);
    // Both are false when none is left, also none that another thread has begun.
    bool WriteSave();
    bool WriteSpare();
    void SaveTogether(const Contents& files);

    std::mutex mutex;            // of what waits
    std::mutex saving, sparing;  // whoever writes one holds it
    std::deque<Contents> saves;
    Contents spares;  // of each file only the latest
    std::string beingSpared;
    std::condition_variable_any added;
    std::jthread thread;
};
