#pragma once

#include <functional>
#include <thread>

// Works beside the frames. It ends before the program forks, since a child would not have it, and begins
// anew with the next Start.
class BackgroundThread {
public:
    using Work = std::function<void(std::stop_token)>;

    explicit BackgroundThread(Work work);
    ~BackgroundThread();

    void Start();  // whoever holds the lock of the work; nothing when it runs already
    void End();    // waits for it

private:
    Work work;
    std::jthread thread;
};
