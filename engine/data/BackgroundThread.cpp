/*
 * Keeps a list of all its living objects so that one fork handler can stop and join their threads
 * beforehand.
 */
#include "engine/data/BackgroundThread.h"

#include <pthread.h>

#include <ranges>
#include <vector>

static std::vector<BackgroundThread*>& BackgroundThreads() {
    // Never destroyed, so objects that go at the very end of the program can still take themselves
    // off the list.
    static auto& threads = *new std::vector<BackgroundThread*>;
    return threads;
}

BackgroundThread::BackgroundThread(Work work) : work(std::move(work)) {
    auto endAll = [] {  // the latest first: it may still give work to those before
        for (auto* thread : BackgroundThreads() | std::views::reverse) thread->End();
    };
    // Being static, this registers the handler once, however many objects are made.
    static const int HANDLED = pthread_atfork(endAll, nullptr, nullptr);
    (void)HANDLED;
    BackgroundThreads().push_back(this);
}

BackgroundThread::~BackgroundThread() {
    std::erase(BackgroundThreads(), this);
    End();
}

void BackgroundThread::Start() {
    // A joined thread is no longer joinable, so this also begins anew after End.
    if (!thread.joinable()) thread = std::jthread(work);
}

void BackgroundThread::End() {
    if (!thread.joinable()) return;
    thread.request_stop();
    thread.join();
}
