#pragma once

#include <chrono>
#include <ctime>

struct lua_State;

namespace rail::engine {

class LuaState;

// Raises an error in a script that runs for seconds without returning to the game, such as an endless loop. It is
// raised again after each `pcall` that catches it, until the script returns.
//
// A timer signals the thread that created the environment, once for each fifth of the limit that it spends computing.
// Lua's count hook is only set when the limit is reached, so that calls cost nothing more. Worker threads don't run
// scripts; their visits are too short to count.
class LuaRunLimit {
public:
    static inline std::chrono::milliseconds longestRun{5000};  // applies to environments created later

    explicit LuaRunLimit(LuaState& state);
    ~LuaRunLimit();
    LuaRunLimit(const LuaRunLimit&) = delete;

    // Call when `lua` goes on after another coroutine, which the error may have ended.
    static void GoOnIn(lua_State* lua);

private:
    timer_t _timer{};
    bool _hasTimer;
};

}  // namespace rail::engine
