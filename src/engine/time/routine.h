#pragma once

#include <coroutine>
#include <cstdint>
#include <exception>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "base/object/ref.h"
#include "engine/time/service.h"

namespace rail::engine {

// Anything that a routine can wait for: a predicate, a request, a load, another routine. Asked once
// a frame, in the order the routines started.
class Awaitable {
public:
    virtual bool IsOver() = 0;

protected:
    ~Awaitable() = default;
};

// A function that goes on over several frames:
//
//     Routine OpenDoors(Train& train) {
//         co_await NextFrame();
//         co_await Until([&] { return train.HasStopped(); });
//         co_await request;               // an `Awaitable`, lent for the wait
//         co_await CloseDoors(train);     // another routine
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
    friend struct promise_type;

    Handle _coroutine;
};

struct NextFrame {};
struct EndOfFrame {};  // resumes after the cameras have drawn
struct Seconds {       // of scaled time
    double count;
};
struct Until {
    std::function<bool()> isTrue;
};

// Which objects can run routines: the scene's behaviours, the game's managers. Routines end with
// their host, or when it can't run them any more.
class RoutineHost : public Object {
public:
    virtual bool CanRunRoutines() const { return !HasEnded(); }
};

// Names a running routine; reads as not running once it has ended.
struct RoutineHandle {
    std::uint64_t id = 0;  // 0: it never started
    explicit operator bool() const { return id != 0; }
    friend bool operator==(RoutineHandle, RoutineHandle) = default;
};

class RoutineScheduler : public Service<RoutineScheduler> {
public:
    RoutineScheduler();
    ~RoutineScheduler();

    // Runs it up to its first wait before returning. A host that can't run it gives no handle.
    RoutineHandle Start(RoutineHost& host, Routine routine);
    void Stop(RoutineHandle routine);       // those that wait for it end too, without being resumed
    void StopAll(const RoutineHost& host);
    bool IsRunning(RoutineHandle routine) const;

private:
    struct Running;

    void ResumeAll(bool atEndOfFrame);

    std::vector<std::unique_ptr<Running>> _running;  // by start
    std::uint64_t _lastId = 0;
};

}  // namespace rail::engine
