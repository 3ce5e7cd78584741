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

// Anything that a routine can wait for: a predicate, a request, a load. Asked once a frame, from
// the next one on, in the order the routines started.
class Awaitable {
public:
    virtual bool IsOver() = 0;

protected:
    ~Awaitable() = default;
};

struct NextFrame {};
struct EndOfFrame {};  // resumes after the cameras have drawn
struct Seconds {       // of scaled time
    float count;
};
class Until final : public Awaitable {
public:
    explicit Until(std::function<bool()> isTrue) : _isTrue(std::move(isTrue)) {}
    bool IsOver() override { return _isTrue(); }

private:
    std::function<bool()> _isTrue;
};

// Names a running routine; reads as not running once it has ended.
struct RoutineHandle {
    std::uint64_t id = 0;  // 0: it never started
    explicit operator bool() const { return id != 0; }
    friend bool operator==(RoutineHandle, RoutineHandle) = default;
};

// A function that goes on over several frames:
//
//     Routine OpenDoors(Train& train) {
//         co_await NextFrame();
//         co_await Until([&] { return train.HasStopped(); });
//         co_await request;               // an `Awaitable`, lent for the wait
//         co_await CloseDoors(train);     // another routine: starts at once, its errors come out here
//         co_await handle;                // one that runs by itself
//     }
//
// Its locals live in it and go when it ends, also when it is stopped early. Parameters are kept
// by value or must outlive it: take a `Ref`, not a reference, of what may end before.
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

// What the compiler asks of a coroutine.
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
    Handle caller;  // goes on when this one is done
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

    // Runs it up to its first wait before returning. A host that can't run it gives no handle.
    RoutineHandle Start(RoutineHost& host, Routine routine);
    void Stop(RoutineHandle routine);  // those that wait for it end too, without being resumed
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

    std::vector<std::unique_ptr<RunningRoutine>> _running;  // by start; ended ones go after the next pass
    std::uint64_t _lastId = 0;
    bool _isEndOfFrame = false;

    friend struct Routine::promise_type;
};

}  // namespace rail::engine
