#pragma once

#include <functional>
#include <mutex>
#include <vector>

#include "engine/time/service.h"

namespace rail::engine {

// Work that other threads hand to the main thread. It runs once a frame, in the order it came;
// what it posts itself runs in the next frame.
class MainQueue : public Service<MainQueue> {
public:
    MainQueue();
    ~MainQueue();

    void Post(std::function<void()> work);  // from any thread
    // Runs what is there now. For a caller that blocks the main thread while it waits for such work.
    void Pump();
    static bool IsMainThread();

private:
    std::mutex _lock;
    std::vector<std::function<void()>> _waiting;
};

}  // namespace rail::engine
