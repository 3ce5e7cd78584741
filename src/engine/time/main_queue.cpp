/*
 * Collects work under a lock and runs it in batches, normally in the main queue phase of each
 * frame. Each pump, and the destructor, also releases the deferred values.
 */
#include "engine/time/main_queue.h"

#include <utility>

#include "base/object/main_thread.h"
#include "base/value/value.h"
#include "engine/time/loop.h"

namespace rail::engine {

MainQueue::MainQueue() {
    Loop::Get().Join(Phase::MainQueue, [this] { Pump(); });
}

MainQueue::~MainQueue() { Value::ReleaseDeferred(); }

bool MainQueue::IsMainThread() { return rail::IsMainThread(); }

void MainQueue::Post(std::function<void()> work) {
    const std::lock_guard guard(_lock);
    _waiting.push_back(std::move(work));
}

void MainQueue::Pump() {
    std::vector<std::function<void()>> ready;
    {
        const std::lock_guard guard(_lock);
        // The work runs from a local list with the lock released, so it can call `Post` without a
        // deadlock.
        ready.swap(_waiting);
    }
    for (const auto& work : ready) Callback::Run(work);
    Value::ReleaseDeferred();
}

}  // namespace rail::engine
