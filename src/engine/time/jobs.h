#pragma once

#include <condition_variable>
#include <cstddef>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

#include "engine/time/service.h"

namespace rail::engine {

// A thread pool. The threads start with the first job.
class Jobs : public Service<Jobs> {
public:
    ~Jobs();

    // Splits [0, count) into ranges of at most `batch`, calls `work(first, end)` for them in parallel and waits for
    // all. Rethrows the first exception.
    using Piece = std::function<void(std::size_t first, std::size_t end)>;
    void ParallelFor(std::size_t count, std::size_t batch, const Piece& work);

    // Runs `work` on the next free thread. Engine shutdown waits for it, since it may be writing a file.
    void Run(std::function<void()> work);

private:
    struct Job;

    void StartThreads();
    void Work();

    std::mutex _lock;
    std::condition_variable _wake;
    std::vector<std::shared_ptr<Job>> _jobs;  // jobs with unclaimed ranges
    std::deque<std::function<void()>> _single;
    std::vector<std::thread> _threads;
    bool _isEnding = false;
};

}  // namespace rail::engine
