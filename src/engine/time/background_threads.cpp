/*
 * Runs long-lived work on named threads and ends it cooperatively. `Start` keeps each thread's
 * shared state next to its handle, and the work calls `Sleep`, which `End` interrupts. A thread
 * clears its alive flag as its last act, so a later `Start` can join it without a long wait.
 */
#include "engine/time/background_threads.h"

#include <pthread.h>
#include <sys/resource.h>

#include <utility>

#include "engine/time/callback.h"

namespace rail::engine {

namespace {

// Unprivileged users can only lower a priority, so the higher levels may have no effect.
constexpr int niceness[] = {15, 5, 0, -5, -15};

// Runs on the new thread, since both system calls are aimed at the calling thread.
void Prepare(const std::string& name, ThreadPriority priority) {
    // Linux rejects names of more than 15 characters, so longer ones are cut.
    constexpr std::size_t longestName = 15;
    ::pthread_setname_np(::pthread_self(), name.substr(0, longestName).c_str());
    if (priority != ThreadPriority::Normal)
        ::setpriority(PRIO_PROCESS, 0, niceness[static_cast<std::size_t>(priority)]);
}

}  // namespace

void BackgroundThread::End() {
    {
        const std::lock_guard guard(_lock);
        _isEnding = true;
    }
    _wake.notify_all();
}

bool BackgroundThread::Sleep(std::chrono::milliseconds time) {
    std::unique_lock guard(_lock);
    // The flag is tested before waiting, so after `End` this returns false at once. It returns
    // true when the full time has passed.
    return !_wake.wait_for(guard, time, [this] { return _isEnding; });
}

BackgroundThreads::~BackgroundThreads() {
    std::unique_lock guard(_lock);
    while (!_running.empty()) {  // a thread may start others before it ends
        // Repeated in each round, to reach threads that were added while the lock was released.
        for (const Running& running : _running) running.thread->End();
        Running last = std::move(_running.back());
        _running.pop_back();
        // Joining with the lock held would deadlock with a thread that is calling `Start`.
        guard.unlock();
        last.handle.join();
        guard.lock();
    }
}

std::shared_ptr<BackgroundThread> BackgroundThreads::Start(std::string name, ThreadPriority priority, Work work) {
    const std::lock_guard guard(_lock);
    std::erase_if(_running, [](Running& running) {
        if (running.thread->IsAlive()) return false;
        running.handle.join();
        return true;
    });
    auto thread = std::make_shared<BackgroundThread>(++_lastId, std::move(name));
    std::thread handle([thread, priority, work = std::move(work)]() mutable {
        Prepare(thread->name, priority);
        Callback::Run([&] { work(*thread); });
        // Comes before the flag is cleared, so the thread counts as alive until the captures are
        // gone.
        Callback::Run([&] { work = nullptr; });  // destroys its captures
        thread->_isAlive = false;
    });
    _running.push_back({.thread = thread, .handle = std::move(handle)});
    return thread;
}

}  // namespace rail::engine
