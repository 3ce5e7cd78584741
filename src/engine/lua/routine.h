#pragma once

#include "engine/lua/value.h"
#include "engine/time/routine.h"

namespace rail::engine {

// A script's coroutine runs like any other routine. What it yields says what it waits for:
//
//     coroutine.yield()                                   -- the next frame
//     coroutine.yield(0.5)                                -- seconds of scaled time
//     coroutine.yield(request)                            -- a request, a load, a tween
//     coroutine.yield(function() return door.isOpen end)  -- until it answers true
//     coroutine.yield(coroutine.create(other))            -- another one, to its end
Routine RunCoroutine(Shared<LuaCoroutine> coroutine);

}  // namespace rail::engine

namespace rail {

// Members that take a routine take a script's function or coroutine too.
template <>
struct Convert<engine::Routine> {
    static constexpr ValueKind kind = ValueKind::Callable;
    static Value Box(const engine::Routine& routine);  // throws: a routine belongs to its scheduler
    static engine::Routine Unbox(const Value& value);
    static Fit Matches(const Value& value);
};

}  // namespace rail
