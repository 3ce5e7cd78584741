/*
 * Spreads loops and single tasks over threads that start on first need. `ParallelFor` queues a
 * job, from which its caller and the workers claim ranges through an atomic counter. Each then
 * adds its number of items under the lock, and the caller returns once the sum matches the total.
 * `Run` queues a task that a worker takes when no loop is queued.
 */
#include "engine/time/jobs.h"

#include <algorithm>
#include <atomic>
#include <exception>

#include "engine/time/callback.h"

namespace rail::engine {

struct Jobs::Job {
    Job(const Piece& givenWork, std::size_t givenCount, std::size_t givenBatch)
        : work(givenWork), count(givenCount), batch(givenBatch) {}

    // Processes ranges until none are left. Returns the number of items processed.
    std::size_t ProcessRanges(std::exception_ptr& failure) {
        std::size_t items = 0;
        for (;;) {
            // With 10 items and a batch of 4, the claims start at 0, 4 and 8 and cover 4, 4 and 2
            // items. The next claim gets 12 and ends the loop.
            const std::size_t first = next.fetch_add(batch);
            if (first >= count) return items;
            const std::size_t end = std::min(first + batch, count);
            items += end - first;
            try {
                // After a failure this thread still claims and counts ranges but skips their work,
                // because the caller waits until all items are counted.
                if (failure == nullptr) work(first, end);
            } catch (...) {
                failure = std::current_exception();
            }
        }
    }

    // Refers to the caller's function, which lives while `ParallelFor` waits. A worker that comes
    // later finds no range left and doesn't touch it.
    const Piece& work;
    const std::size_t count;
    const std::size_t batch;
    std::atomic<std::size_t> next = 0;
    std::size_t done = 0;  // the members from here on are guarded by the lock
    std::exception_ptr error;
    std::condition_variable isDone;
};

Jobs::~Jobs() {
    {
        const std::lock_guard guard(_lock);
        _isEnding = true;
    }
    _wake.notify_all();
    for (std::thread& thread : _threads) thread.join();
}

void Jobs::ParallelFor(std::size_t count, std::size_t batch, const Piece& work) {
    // A batch of 0 would never advance the counter.
    batch = std::max<std::size_t>(batch, 1);
    if (count <= batch) {
        if (count > 0) work(0, count);
        return;
    }
    // Shared, because a worker may still hold the job after the caller has returned.
    const auto job = std::make_shared<Job>(work, count, batch);
    {
        const std::lock_guard guard(_lock);
        if (_threads.empty()) StartThreads();
        _jobs.push_back(job);
    }
    _wake.notify_all();

    std::exception_ptr failure;
    const std::size_t items = job->ProcessRanges(failure);  // the calling thread helps instead of waiting
    std::unique_lock guard(_lock);
    // No range is left to claim, though workers may still be busy with their last ones. Whoever
    // finishes first removes the job; for the others this does nothing.
    std::erase(_jobs, job);
    job->done += items;
    job->isDone.wait(guard, [&] { return job->done == count; });
    // A failure that a worker has already reported takes precedence.
    if (job->error == nullptr) job->error = failure;
    if (job->error != nullptr) std::rethrow_exception(job->error);
}

void Jobs::Run(std::function<void()> work) {
    {
        const std::lock_guard guard(_lock);
        if (_threads.empty()) StartThreads();
        _single.push_back(std::move(work));
    }
    _wake.notify_one();
}

void Jobs::StartThreads() {
    // The core count may be reported as 0, so at least one worker starts. With 8 cores there are
    // 7, as the caller of a loop works too.
    const unsigned cores = std::max(std::thread::hardware_concurrency(), 2u);
    for (unsigned i = 1; i < cores; ++i) _threads.emplace_back([this] { Work(); });
}

void Jobs::Work() {
    std::unique_lock guard(_lock);
    for (;;) {
        _wake.wait(guard, [&] { return _isEnding || !_jobs.empty() || !_single.empty(); });
        // Queued work is still finished on shutdown.
        if (_isEnding && _jobs.empty() && _single.empty()) return;
        if (_jobs.empty()) {  // parallel loops go first: their callers are blocked
            const std::function<void()> work = std::move(_single.front());
            _single.pop_front();
            guard.unlock();
            // Logs an exception, which would otherwise end the process.
            Callback::Run(work);
            guard.lock();
            continue;
        }
        // The job stays in the queue while it has ranges left, so that other workers can join in.
        const std::shared_ptr<Job> job = _jobs.front();
        guard.unlock();
        std::exception_ptr failure;
        const std::size_t items = job->ProcessRanges(failure);
        guard.lock();
        std::erase(_jobs, job);
        job->done += items;
        if (job->error == nullptr) job->error = failure;
        if (job->done == job->count) job->isDone.notify_all();
    }
}

}  // namespace rail::engine
