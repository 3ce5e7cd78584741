#pragma once

#include <functional>
#include <mutex>
#include <vector>

#include "engine/time/service.h"

namespace rail::engine {

// Work posted to the main thread. It runs once per frame, in order; work posted meanwhile runs in the next frame.
class MainQueue : public Service<MainQueue> {
public:
    MainQueue();
    ~MainQueue();

    void Post(std::function<void()> work);  // thread-safe
    // Runs the queued work now. For callers that block the main thread while waiting for it.
    void Pump();
    static bool IsMainThread();

private:
    std::mutex _lock;
    std::vector<std::function<void()>> _waiting;
};

}  // namespace rail::engine
