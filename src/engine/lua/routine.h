#pragma once

#include <optional>

#include "engine/lua/value.h"
#include "engine/time/routine.h"

namespace rail::engine {

// Runs a Lua coroutine as an engine routine. The yielded value says what to wait for:
//
//     coroutine.yield()                                   -- the next frame
//     coroutine.yield(0.5)                                -- seconds of scaled time
//     coroutine.yield(request)                            -- a request, load or tween
//     coroutine.yield(function() return door.isOpen end)  -- until it returns true
//     coroutine.yield(coroutine.create(other))            -- until the other coroutine ends, which runs meanwhile
//     coroutine.yield(manager:Reg(owner, other))          -- until the started routine ends or is stopped
//
// A coroutine that runs as a routine already isn't resumed by a second one, which only waits for its end.
Routine RunCoroutine(Shared<LuaCoroutine> coroutine);

// A C++ routine that a script holds but hasn't started. The script yields it, or passes it as a `Routine` parameter.
class PendingRoutine final : public Object {
public:
    explicit PendingRoutine(Routine routine) : _routine(std::move(routine)) {}
    Routine Take();  // throws the second time

private:
    std::optional<Routine> _routine;
};

}  // namespace rail::engine

namespace rail {

// A Lua function or coroutine converts to a `Routine` parameter.
template <>
struct Convert<engine::Routine> {
    static constexpr ValueKind kind = ValueKind::Callable;
    static Value Box(const engine::Routine& routine);  // throws: return a `PendingRoutine` instead
    static engine::Routine Unbox(const Value& value);
    static Fit Matches(const Value& value);
};

}  // namespace rail
