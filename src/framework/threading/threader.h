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

// A worker with its own thread. In each cycle `PrevExecute` decides whether to sleep; if not, `CurExecute` does the
// work and `NextExecute` decides whether to continue. It sleeps between cycles, so it never spins.
//
// Any thread may control it. A running operation is never interrupted:
//
//     Pause, Resume   sleeps from the next cycle until resumed
//     Stop, Cancel    ends the run at the next check, through `Abort` and `OnFinished`
//     Abort           marks it ended immediately; a sleeping worker exits without `OnFinished`
//
// It must be owned by a `Shared`, because its thread holds a reference while it runs.
class Threader : public Object {
public:
    using ThreadPrevOperation = std::function<bool()>;
    using ThreadCurOperation = std::function<bool()>;
    using ThreadNextOperation = std::function<bool(bool iSucceed)>;
    using ThreadPriority = engine::ThreadPriority;

    void Execute();  // does nothing if already running
    virtual void Pause() { _paused = true; }
    virtual void Resume() { _paused = false; }
    virtual void Cancel() { _canceled = true; }
    virtual void Stop();
    virtual void Abort();
    virtual void Dispose();

    virtual String GetThreaderName() const;  // defaults to the class name
    String ThreadName() const;               // null without a thread
    std::int64_t ThreadId() const;           // -1 without a thread
    bool Valid() const { return ThreadId() != -1; }
    bool Activated() const;
    // The duration of the current or last cycle in milliseconds; 0 while idle.
    std::int64_t CostTime() const { return _costTime; }

    bool Initialized() const { return _initialized; }
    bool Executing() const { return _executing; }
    bool Sleeping() const { return _sleeping; }
    bool Paused() const { return _paused; }
    bool Canceled() const { return _canceled; }        // stays set until disposed
    bool Interrupted() const { return _interrupted; }  // stopped externally; reset by `Execute`
    bool Stopped() const { return _stopped; }          // stays set after a run, unless a subclass clears it
    bool Succeeded() const { return _succeeded; }      // in its last cycle

protected:
    Threader() = default;

    // Null operations default to this object's `CurExecute`, `PrevExecute` and `NextExecute`.
    void InitOperations(ThreadCurOperation iCurrent, ThreadPrevOperation iPrev, ThreadNextOperation iNext);
    virtual bool Init(ThreadCurOperation iCurrent = {}, ThreadPrevOperation iPrev = {}, ThreadNextOperation iNext = {});

    virtual bool PrevExecute() { return !_initialized || _paused; }  // true means sleep
    virtual bool CurExecute() = 0;                                   // returns success
    virtual bool NextExecute(bool iSucceed);                         // true means continue
    virtual void OnFinished() {}                                     // called at the end of a run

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
