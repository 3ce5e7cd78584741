#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>

#include "base/object/object.h"
#include "base/text/string.h"
#include "engine/time/background_threads.h"
#include "framework/threading/stopwatch.h"

namespace rail {

// A worker on a thread of its own. Each cycle asks `PrevExecute` whether to sleep, else lets `CurExecute` work
// and asks `NextExecute` whether to go on. Between cycles it sleeps, so it never spins.
//
// Any thread may control it. An operation that has begun is always finished:
//
//     Pause, Resume   sleeps from the next cycle on, until resumed
//     Stop, Cancel    ends the run at its next check, by `Abort` and `OnFinished`
//     Abort           counts as ended at once; a worker that sleeps leaves without `OnFinished`
//
// While it runs, its thread is one of its owners, so it must be held by a `Shared`.
class Threader : public Object {
public:
    using ThreadPrevOperation = std::function<bool()>;
    using ThreadCurOperation = std::function<bool()>;
    using ThreadNextOperation = std::function<bool(bool iSucceed)>;
    using ThreadPriority = engine::ThreadPriority;

    void Execute();  // nothing while a run is in progress
    virtual void Pause() { _paused = true; }
    virtual void Resume() { _paused = false; }
    virtual void Cancel() { _canceled = true; }
    virtual void Stop();
    virtual void Abort();
    virtual void Dispose();

    virtual String GetThreaderName() const;  // its class's name, unless overridden
    String ThreadName() const;               // null without a thread
    std::int64_t ThreadId() const;           // -1 without a thread
    bool Valid() const { return ThreadId() != -1; }
    bool Activated() const;
    // How long the current or last cycle took, in milliseconds; 0 while it only sleeps.
    std::int64_t CostTime() const { return _costTime; }

    bool Initialized() const { return _initialized; }
    bool Executing() const { return _executing; }
    bool Sleeping() const { return _sleeping; }
    bool Paused() const { return _paused; }
    bool Canceled() const { return _canceled; }        // until disposed
    bool Interrupted() const { return _interrupted; }  // stopped from outside, until it is executed again
    bool Stopped() const { return _stopped; }          // since its first run, unless a subclass clears it
    bool Succeeded() const { return _succeeded; }      // in its last cycle

protected:
    Threader() = default;

    // What is missing becomes the object's own `CurExecute`, `PrevExecute` or `NextExecute`.
    void InitOperations(ThreadCurOperation iCurrent, ThreadPrevOperation iPrev, ThreadNextOperation iNext);
    virtual bool Init(ThreadCurOperation iCurrent = {}, ThreadPrevOperation iPrev = {}, ThreadNextOperation iNext = {});

    virtual bool PrevExecute() { return !_initialized || _paused; }  // true: sleep
    virtual bool CurExecute() = 0;                                   // whether it succeeded
    virtual bool NextExecute(bool iSucceed);                         // true: go on
    virtual void OnFinished() {}                                     // the last step of a run

    ThreadPriority _priority = ThreadPriority::Normal;
    std::chrono::milliseconds _sleepInterrupt{500};  // the length of each sleep
    std::atomic<bool> _initialized = false;
    std::atomic<bool> _executing = false;
    std::atomic<bool> _paused = false;
    std::atomic<bool> _canceled = false;
    std::atomic<bool> _interrupted = false;
    std::atomic<bool> _stopped = false;
    std::atomic<bool> _succeeded = false;

private:
    using Thread = std::shared_ptr<engine::BackgroundThread>;

    void Run(engine::BackgroundThread& thread);
    bool RunCycles(engine::BackgroundThread& thread);
    void StopWatch();
    Thread Executor() const;

    ThreadPrevOperation _prevOperation;
    ThreadCurOperation _curOperation;
    ThreadNextOperation _nextOperation;
    Stopwatch _timeWatch;
    std::atomic<std::int64_t> _costTime = 0;
    std::atomic<bool> _sleeping = true;  // so that a worker without operations only sleeps
    mutable std::mutex _executorLock;
    Thread _executor;  // of the current or last run
};

}  // namespace rail
