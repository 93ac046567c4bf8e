#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <future>
#include <thread>
#include <vector>

// Threads that work beside the frames. Jobs begin in the order in which they came, so a single thread also
// ends them in that order. What has not begun when the workers go is left undone.
//
//   auto picture = workers.Promise([bytes] { return Texture::DecodePng(*bytes); });
//   picture.get();   // some frames later
//
// A job touches no scene and no resource shelf, and writes no log.
class Workers {
public:
    explicit Workers(unsigned count);

    void Add(std::function<void()> job);
    void Wait();  // until all jobs are done

    // Whoever needs the result before a worker has begun does the work himself, and need not queue for it.
    template <class Job>
    auto Promise(Job job) {
        auto result = std::async(std::launch::deferred, std::move(job)).share();
        Add([result] { result.wait(); });
        return result;
    }

private:
    void Work(std::stop_token stop);

    std::mutex mutex;
    std::condition_variable_any added, finished;
    std::deque<std::function<void()>> jobs;
    int unfinished = 0;
    std::vector<std::jthread> threads;
};
