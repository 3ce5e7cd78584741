#include "framework/threading/task.h"

#include <chrono>

#include "engine/time/jobs.h"
#include "engine/time/main_queue.h"

namespace rail {

using engine::MainQueue;

bool TaskState::IsOver() const {
    const std::lock_guard guard(_lock);
    return _isOver;
}

void TaskState::Wait() {
    std::unique_lock guard(_lock);
    if (!MainQueue::IsMainThread()) return _isFinished.wait(guard, [this] { return _isOver; });
    while (!_isOver) {
        guard.unlock();
        MainQueue::Get().Pump();
        guard.lock();
        // Poll, since the work may post to the main queue without waking this thread.
        _isFinished.wait_for(guard, std::chrono::milliseconds(1), [this] { return _isOver; });
    }
}

void TaskState::Finish(std::exception_ptr error) {
    const std::lock_guard guard(_lock);
    _error = std::move(error);
    _isOver = true;
    _isFinished.notify_all();
}

void task::RunThenReturn(std::function<void()> work, std::function<void()> complete) {
    const bool isFromMain = MainQueue::IsMainThread();
    engine::Jobs::Get().Run([=] {
        work();
        if (isFromMain) {
            MainQueue::Get().Post(complete);
        } else {
            complete();
        }
    });
}

}  // namespace rail
