/*
 * Drives a Lua coroutine from an engine routine: each round resumes the script, picks a wait that
 * fits the yielded value and awaits it before the next round. The helpers at the top phrase waits
 * as polled conditions. The conversions at the end turn what a script passes for a `Routine`
 * parameter into such a run. The flag `isRoutine`, held by RoutineMark, keeps two routines from
 * resuming the same coroutine.
 */
#include "engine/lua/routine.h"

#include "base/error/exception.h"
#include "base/value/conversion.h"

namespace rail::engine {

namespace {

// Looks the object up on every poll, because it may expire during the wait.
Until UntilDoneOrExpired(Value awaited) {
    return Until([awaited = std::move(awaited)] {
        Object* object = awaited.GetObject();
        return object == nullptr || object->HasEnded() || dynamic_cast<Awaitable&>(*object).IsOver();
    });
}

Until UntilReturnsTrue(Shared<Callable> question) {
    return Until([question = std::move(question)] { return convert::IsYes(question->Call({})); });
}

Until UntilRoutineEnds(RoutineHandle routine) {
    return Until([routine] { return !RoutineScheduler::Get().IsRunning(routine); });
}

// Watches the flag and not IsOver, because a routine that is destroyed early clears the flag while
// its Lua coroutine may still be suspended.
Until UntilRoutineEnds(Shared<LuaCoroutine> coroutine) {
    return Until([coroutine = std::move(coroutine)] { return !coroutine->isRoutine; });
}

// The destructor also runs when the routine throws or its frame is destroyed during a wait, so the
// flag can't stay set.
struct RoutineMark {
    explicit RoutineMark(LuaCoroutine& marked) : coroutine(marked) { coroutine.isRoutine = true; }
    ~RoutineMark() { coroutine.isRoutine = false; }
    RoutineMark(const RoutineMark&) = delete;

    LuaCoroutine& coroutine;
};

}  // namespace

Routine PendingRoutine::Take() {
    if (!_routine) throw InvalidOperationException("a routine can be started only once");
    Routine taken = std::move(*_routine);
    // A moved-from optional still holds a value, so without the reset a second call would pass the
    // check above.
    _routine.reset();
    return taken;
}

Routine RunCoroutine(Shared<LuaCoroutine> coroutine) {
    if (coroutine->isRoutine) {
        co_await UntilRoutineEnds(std::move(coroutine));
        co_return;
    }
    const RoutineMark mark(*coroutine);
    while (!coroutine->IsOver()) {
        const Value wait = coroutine->Resume();
        // What the last resume gives is a return value and not a wish to wait: `return 0.5` ends
        // the routine without a delay of half a second.
        if (coroutine->IsOver()) co_return;
        Object* object = wait.GetObject();
        if (wait.IsNull()) {
            co_await NextFrame();
        } else if (wait.IsNumber()) {
            co_await Seconds{ToNumber<float>(wait)};
        } else if (Callable* question = wait.GetCallable()) {
            co_await UntilReturnsTrue(Shared<Callable>(question));
        } else if (auto* other = dynamic_cast<LuaCoroutine*>(object)) {
            co_await RunCoroutine(Shared<LuaCoroutine>(other));
        } else if (auto* pending = dynamic_cast<PendingRoutine*>(object)) {
            co_await pending->Take();
        } else if (auto* handle = dynamic_cast<Boxed<RoutineHandle>*>(object)) {
            co_await UntilRoutineEnds(handle->value);
        } else if (dynamic_cast<Awaitable*>(object) != nullptr) {
            co_await UntilDoneOrExpired(wait);
        } else {
            throw ArgumentException("a script's routine can't wait for " + Describe(wait));
        }
    }
}

}  // namespace rail::engine

namespace rail {

Value Convert<engine::Routine>::Box(const engine::Routine&) {
    throw NotSupportedException("a routine can't be given to scripts");
}

engine::Routine Convert<engine::Routine>::Unbox(const Value& value) {
    if (auto* pending = dynamic_cast<engine::PendingRoutine*>(value.GetObject())) return pending->Take();
    if (const auto* function = dynamic_cast<const engine::LuaFunction*>(value.GetObject())) {
        // Each conversion of a function makes a fresh coroutine, so a function can be passed
        // repeatedly, while a pending routine is used up.
        return RunCoroutine(engine::LuaCoroutine::Create(*function));
    }
    auto* coroutine = dynamic_cast<engine::LuaCoroutine*>(value.GetObject());
    if (coroutine == nullptr) engine::ThrowNotFromScripts(value);
    return RunCoroutine(Shared<engine::LuaCoroutine>(coroutine));
}

// Looks only at types, so testing a pending routine doesn't take it. One that was taken already
// matches too, and then Unbox throws.
Fit Convert<engine::Routine>::Matches(const Value& value) {
    const Object* object = value.GetObject();
    const bool isScripts = dynamic_cast<const engine::LuaFunction*>(object) != nullptr ||
                           dynamic_cast<const engine::PendingRoutine*>(object) != nullptr ||
                           dynamic_cast<const engine::LuaCoroutine*>(object) != nullptr;
    return isScripts ? Fit::Exact : Fit::None;
}

}  // namespace rail
