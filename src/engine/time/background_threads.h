#pragma once

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "engine/time/service.h"

namespace rail::engine {

enum class ThreadPriority : std::uint8_t { Lowest, BelowNormal, Normal, AboveNormal, Highest };

// A long-running worker thread with cooperative shutdown. After a stop request it exits at its next `Sleep`, or
// immediately if it is sleeping.
class BackgroundThread {
public:
    BackgroundThread(std::int64_t givenId, std::string givenName) : id(givenId), name(std::move(givenName)) {}

    bool IsAlive() const { return _isAlive; }
    void End();
    bool Sleep(std::chrono::milliseconds time);  // call on the thread itself; false means exit

    const std::int64_t id;
    const std::string name;

private:
    friend class BackgroundThreads;

    std::atomic<bool> _isAlive = true;
    std::mutex _lock;
    std::condition_variable _wake;
    bool _isEnding = false;
};

// On shutdown the engine stops all these threads and joins them.
class BackgroundThreads : public Service<BackgroundThreads> {
public:
    ~BackgroundThreads();

    using Work = std::function<void(BackgroundThread& self)>;
    std::shared_ptr<BackgroundThread> Start(std::string name, ThreadPriority priority, Work work);

private:
    struct Running {
        std::shared_ptr<BackgroundThread> thread;
        std::thread handle;
    };

    std::mutex _lock;
    std::vector<Running> _running;  // finished threads are removed when the next one starts
    std::int64_t _lastId = 0;
};

}  // namespace rail::engine
