/*
 * Runs coroutines across frames. `Start` runs one to its first wait, the `await_transform`
 * overloads note in its `RunningRoutine` what it waits for and from which frame, and `ResumeAll`
 * continues those that are due, once in the routines phase and once at the end of the frame.
 * Ending takes two steps: the routine leaves its host at once, but its locals are freed only when
 * its coroutine isn't executing. Ended entries stay in the list until a pass is over, so indexes
 * and references hold while callbacks start and stop routines.
 */
#include "engine/time/routine.h"

#include <algorithm>

#include "engine/time/loop.h"

namespace rail::engine {

struct RunningRoutine {
    enum class Wait : std::uint8_t { None, Frame, EndOfFrame, Time, Awaitable, Routine };

    RoutineHandle handle;
    RoutineHost* host;  // null once ended
    Routine outermost;
    Routine::Handle innermost;  // the coroutine to resume
    Wait wait = Wait::None;
    bool isResuming = false;
    bool isAwaited = false;      // by another routine
    std::int64_t fromFrame = 0;  // the earliest frame in which it can resume
    double time = 0;
    Awaitable* awaitable = nullptr;
    RoutineHandle other = {};

    bool HasEnded() const { return host == nullptr; }
    void Leave() {
        --host->_routineCount;
        host = nullptr;
    }
    // Empties `outermost` before the coroutine is destroyed, so a local's destructor that gets
    // back here finds nothing to destroy twice. Nested coroutines go too, since each is owned by
    // an awaiter inside its caller's frame.
    void FreeLocals() { const Routine freed = std::exchange(outermost, Routine({})); }

    std::suspend_always WaitFor(Wait kind) {
        wait = kind;
        fromFrame = Clock::Get().FrameCount() + 1;
        return {};
    }

    bool IsWaitOver() const {
        switch (wait) {
            case Wait::Time: return Clock::Get().Time() >= time;
            case Wait::Awaitable: return awaitable->IsOver();
            case Wait::Routine: return false;  // resumed when the other routine ends
            default: return true;
        }
    }

    // Runs to the next suspension. Returns true when finished.
    bool Advance() {
        if (!IsWaitOver()) return false;
        wait = Wait::None;
        // Entering a nested routine or returning from one sets no wait, so the loop carries on
        // within the same frame. If a nested routine ends without waiting, `innermost` goes from
        // the caller to it and back, and the caller continues at once.
        while (wait == Wait::None && !HasEnded()) {
            innermost.resume();
            if (!innermost.done()) continue;
            const Routine::promise_type& done = innermost.promise();
            // Only the outermost coroutine's exception leaves from here. A nested one keeps its
            // own until `Inner::await_resume` throws it in the caller, which can catch it.
            if (!done.caller && done.error != nullptr) std::rethrow_exception(done.error);
            if (!done.caller) return true;
            innermost = done.caller;
        }
        return false;
    }
};

using Wait = RunningRoutine::Wait;

std::suspend_always Routine::promise_type::await_transform(NextFrame) { return running->WaitFor(Wait::Frame); }

std::suspend_always Routine::promise_type::await_transform(EndOfFrame) {
    running->WaitFor(Wait::EndOfFrame);
    // Awaited during the update of frame 10, `WaitFor` sets frame 11 and this makes it 10. Awaited
    // within the end-of-frame pass, it stays 11.
    if (!RoutineScheduler::Get()._isEndOfFrame) --running->fromFrame;  // this frame's end is still to come
    return {};
}

std::suspend_always Routine::promise_type::await_transform(Seconds time) {
    constexpr double rounding = 1e-6;
    // Due a microsecond early, so that rounding doesn't cost an extra frame: half a second awaited
    // at 2.0 is over from 2.499999.
    running->time = Clock::Get().Time() + time.count - rounding;
    return running->WaitFor(Wait::Time);
}

std::suspend_always Routine::promise_type::await_transform(RoutineHandle other) {
    RunningRoutine* awaited = RoutineScheduler::Get().Find(other);
    // A routine that has ended or never started isn't found, and waiting for it takes just one
    // frame.
    if (awaited == nullptr) return running->WaitFor(Wait::Frame);
    awaited->isAwaited = true;
    running->other = other;
    return running->WaitFor(Wait::Routine);
}

std::suspend_always Routine::promise_type::await_transform(Awaitable& lent) {
    running->awaitable = &lent;
    return running->WaitFor(Wait::Awaitable);
}

Routine::promise_type::Inner Routine::promise_type::await_transform(Routine inner) { return {std::move(inner), *this}; }

void Routine::promise_type::Inner::await_suspend(Handle waiting) const {
    promise_type& inner = _routine._coroutine.promise();
    // Both coroutines share one entry, so a wait in the nested one suspends the whole chain. It
    // isn't resumed here; the loop in `Advance` does that through `innermost`.
    inner.running = _caller.running;
    inner.caller = waiting;
    _caller.running->innermost = _routine._coroutine;
}

void Routine::promise_type::Inner::await_resume() const {
    const std::exception_ptr& failure = _routine._coroutine.promise().error;
    if (failure != nullptr) std::rethrow_exception(failure);
}

RoutineHost::~RoutineHost() {
    // `Get` throws when no engine runs, so a host without routines must not ask for the scheduler.
    if (_routineCount > 0) RoutineScheduler::Get().StopAll(*this);
}

RoutineScheduler::RoutineScheduler() {
    Loop& loop = Loop::Get();
    loop.Join(Phase::Routines, [this] { ResumeAll(false); });
    loop.Join(Phase::EndOfFrame, [this] { ResumeAll(true); });
}

RoutineScheduler::~RoutineScheduler() {
    for (std::size_t i = 0; i < _running.size(); ++i) Stop(*_running[i]);
}

RoutineHandle RoutineScheduler::Start(RoutineHost& host, Routine routine) {
    if (!host.CanRunRoutines()) return {};
    // Ids only grow and entries are appended, which keeps the list sorted for the binary search in
    // `Find`.
    const RoutineHandle handle{++_lastId};
    const Routine::Handle coroutine = routine._coroutine;
    RunningRoutine& started = *_running.emplace_back(std::make_unique<RunningRoutine>(
        RunningRoutine{.handle = handle, .host = &host, .outermost = std::move(routine), .innermost = coroutine}));
    // Must be set before the first resume, since the awaits write to it. The entry has its own
    // allocation, so the pointer survives growth of the list.
    coroutine.promise().running = &started;
    ++host._routineCount;
    Resume(started);
    return handle;
}

void RoutineScheduler::Stop(RoutineHandle routine) {
    if (RunningRoutine* running = Find(routine)) Stop(*running);
}

void RoutineScheduler::StopAll(const RoutineHost& host) {
    for (std::size_t i = 0; host._routineCount > 0 && i < _running.size(); ++i) {
        if (_running[i]->host == &host) Stop(*_running[i]);
    }
}

RunningRoutine* RoutineScheduler::Find(RoutineHandle routine) const {
    const auto found =
        std::ranges::lower_bound(_running, routine.id, {}, [](const auto& running) { return running->handle.id; });
    const bool isThere = found != _running.end() && (*found)->handle == routine && !(*found)->HasEnded();
    return isThere ? found->get() : nullptr;
}

void RoutineScheduler::ResumeAll(bool isEndOfFrame) {
    _isEndOfFrame = isEndOfFrame;
    const std::int64_t frame = Clock::Get().FrameCount();
    const std::size_t count = _running.size();  // routines started during the pass have already run
    for (std::size_t i = 0; i < count; ++i) {
        RunningRoutine& routine = *_running[i];
        if (routine.HasEnded() || (routine.wait == Wait::EndOfFrame) != isEndOfFrame || routine.fromFrame > frame)
            continue;
        if (routine.host->HasEnded()) {
            Stop(routine);
        } else {
            Resume(routine);
        }
    }
    _isEndOfFrame = false;
    // An entry that is still resuming is kept, because a `Resume` further up the stack goes on
    // using it.
    std::erase_if(_running, [](const auto& routine) { return routine->HasEnded() && !routine->isResuming; });
}

void RoutineScheduler::Resume(RunningRoutine& routine) {
    Callback::Run([&] {
        bool isDone = false;
        std::exception_ptr error;
        routine.isResuming = true;
        try {
            isDone = routine.Advance();
        } catch (...) {
            error = std::current_exception();
        }
        // Cleared before the cleanup, as `Stop` leaves the locals alone while it is set. The
        // exception is held back until the cleanup is done and then goes to `Callback::Run`.
        routine.isResuming = false;

        if (isDone) Finish(routine);
        if (error != nullptr) Stop(routine);
        if (routine.HasEnded()) routine.FreeLocals();  // it may have stopped itself
        if (error != nullptr) std::rethrow_exception(error);
    });
}

void RoutineScheduler::Finish(RunningRoutine& routine) {
    if (routine.HasEnded()) return;
    routine.Leave();
    routine.FreeLocals();
    EachWaiting(routine, [this](RunningRoutine& waiting) {
        // `Wait::Routine` never counts as over, so it is replaced before resuming. The waiting
        // routine then continues immediately, not in the next pass.
        waiting.wait = Wait::Frame;
        Resume(waiting);
    });
}

void RoutineScheduler::Stop(RunningRoutine& routine) {
    if (routine.HasEnded()) return;
    // Leaving first ends the recursion when two routines await each other: the second one finds
    // the first already ended.
    routine.Leave();
    if (!routine.isResuming) routine.FreeLocals();
    EachWaiting(routine, [this](RunningRoutine& waiting) { Stop(waiting); });
}

template <class Act>
void RoutineScheduler::EachWaiting(const RunningRoutine& awaited, const Act& act) {
    // Routines that nobody awaited skip the search. The size is read again each time, since `act`
    // may run code that starts routines.
    for (std::size_t i = 0; awaited.isAwaited && i < _running.size(); ++i) {
        RunningRoutine& waiting = *_running[i];
        if (waiting.wait == Wait::Routine && waiting.other == awaited.handle && !waiting.HasEnded()) act(waiting);
    }
}

}  // namespace rail::engine
