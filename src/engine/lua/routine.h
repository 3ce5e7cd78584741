#pragma once

#include "engine/lua/value.h"
#include "engine/time/routine.h"

namespace rail::engine {

// Runs a Lua coroutine as an engine routine. The yielded value says what to wait for:
//
//     coroutine.yield()                                   -- the next frame
//     coroutine.yield(0.5)                                -- seconds of scaled time
//     coroutine.yield(request)                            -- a request, load or tween
//     coroutine.yield(function() return door.isOpen end)  -- until it returns true
//     coroutine.yield(coroutine.create(other))            -- until the other coroutine ends
Routine RunCoroutine(Shared<LuaCoroutine> coroutine);

}  // namespace rail::engine

namespace rail {

// A Lua function or coroutine converts to a `Routine` parameter.
template <>
struct Convert<engine::Routine> {
    static constexpr ValueKind kind = ValueKind::Callable;
    static Value Box(const engine::Routine& routine);  // throws: a routine belongs to its scheduler
    static engine::Routine Unbox(const Value& value);
    static Fit Matches(const Value& value);
};

}  // namespace rail
