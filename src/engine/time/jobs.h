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

// Work that is spread over the machine's cores. The threads start with the first job.
class Jobs : public Service<Jobs> {
public:
    ~Jobs();

    // Calls `work(first, end)` for consecutive pieces of [0, count), each at most `batch` long, on
    // several threads, and returns when all is done. The first exception is thrown on here.
    using Piece = std::function<void(std::size_t first, std::size_t end)>;
    void ParallelFor(std::size_t count, std::size_t batch, const Piece& work);

    // Does it on one of the threads as soon as one is free. The engine doesn't end before all of it is done:
    // it may be a file that is being written.
    void Run(std::function<void()> work);

private:
    struct Job;

    void StartThreads();
    void Work();

    std::mutex _lock;
    std::condition_variable _wake;
    std::vector<std::shared_ptr<Job>> _jobs;  // that still have pieces to give out
    std::deque<std::function<void()>> _single;
    std::vector<std::thread> _threads;
    bool _isEnding = false;
};

}  // namespace rail::engine
