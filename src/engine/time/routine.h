#pragma once

#include <coroutine>
#include <cstdint>
#include <exception>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "engine/time/routine_host.h"
#include "engine/time/service.h"

namespace rail::engine {

// Something a routine can wait for: a predicate, a request, a load. It is polled once per frame, starting with the
// next, in the order the routines started.
class Awaitable {
public:
    virtual bool IsOver() = 0;

protected:
    ~Awaitable() = default;
};

struct NextFrame {};
struct EndOfFrame {};  // resumes after the cameras have rendered
struct Seconds {       // in scaled time
    float count;
};
class Until final : public Awaitable {
public:
    explicit Until(std::function<bool()> isTrue) : _isTrue(std::move(isTrue)) {}
    bool IsOver() override { return _isTrue(); }

private:
    std::function<bool()> _isTrue;
};

// Identifies a routine. It stays safe to use after the routine ends.
struct RoutineHandle {
    std::uint64_t id = 0;  // 0 if never started
    explicit operator bool() const { return id != 0; }
    friend bool operator==(RoutineHandle, RoutineHandle) = default;
};

// A coroutine that runs across frames:
//
//     Routine OpenDoors(Train& train) {
//         co_await NextFrame();
//         co_await Until([&] { return train.HasStopped(); });
//         co_await request;               // an `Awaitable`, which must outlive the wait
//         co_await CloseDoors(train);     // a nested routine: starts at once, exceptions propagate
//         co_await handle;                // an independently running routine
//     }
//
// Its locals are destroyed when it ends or is stopped. Reference parameters must outlive it, so take a `Ref` to
// anything that might not.
class [[nodiscard]] Routine {
public:
    struct promise_type;
    using Handle = std::coroutine_handle<promise_type>;

    explicit Routine(Handle coroutine) : _coroutine(coroutine) {}
    Routine(Routine&& other) noexcept : _coroutine(std::exchange(other._coroutine, {})) {}
    Routine& operator=(Routine&& other) noexcept {
        std::swap(_coroutine, other._coroutine);
        return *this;
    }
    ~Routine() {
        if (_coroutine) _coroutine.destroy();
    }

private:
    friend class RoutineScheduler;

    Handle _coroutine;
};

struct RunningRoutine;

struct Routine::promise_type {
    class Inner;

    Routine get_return_object() { return Routine(Handle::from_promise(*this)); }
    std::suspend_always initial_suspend() const noexcept { return {}; }
    std::suspend_always final_suspend() const noexcept { return {}; }
    void return_void() const {}
    void unhandled_exception() { error = std::current_exception(); }

    std::suspend_always await_transform(NextFrame);
    std::suspend_always await_transform(EndOfFrame);
    std::suspend_always await_transform(Seconds time);
    std::suspend_always await_transform(RoutineHandle other);
    std::suspend_always await_transform(Awaitable& lent);
    std::suspend_always await_transform(Awaitable&& lent) { return await_transform(lent); }
    Inner await_transform(Routine inner);

    RunningRoutine* running = nullptr;
    Handle caller;  // resumed when this one finishes
    std::exception_ptr error;
};

class Routine::promise_type::Inner {
public:
    Inner(Routine routine, promise_type& caller) : _routine(std::move(routine)), _caller(caller) {}
    bool await_ready() const { return false; }
    void await_suspend(Handle) const;
    void await_resume() const;

private:
    Routine _routine;
    promise_type& _caller;
};

class RoutineScheduler : public Service<RoutineScheduler> {
public:
    RoutineScheduler();
    ~RoutineScheduler();

    // Runs the routine up to its first suspension. Returns an empty handle if the host can't run routines.
    RoutineHandle Start(RoutineHost& host, Routine routine);
    void Stop(RoutineHandle routine);  // routines awaiting it are stopped too
    void StopAll(const RoutineHost& host);
    bool IsRunning(RoutineHandle routine) const { return Find(routine) != nullptr; }

private:
    RunningRoutine* Find(RoutineHandle routine) const;
    void ResumeAll(bool isEndOfFrame);
    void Resume(RunningRoutine& routine);
    void Finish(RunningRoutine& routine);
    void Stop(RunningRoutine& routine);
    template <class Act>
    void EachWaiting(const RunningRoutine& awaited, const Act& act);

    // In start order; finished ones are removed after the next pass.
    std::vector<std::unique_ptr<RunningRoutine>> _running;
    std::uint64_t _lastId = 0;
    bool _isEndOfFrame = false;

    friend struct Routine::promise_type;
};

}  // namespace rail::engine
