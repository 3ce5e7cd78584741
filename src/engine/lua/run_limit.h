#pragma once

#include <chrono>
#include <ctime>

struct lua_State;

namespace rail::engine {

class LuaState;

// Raises an error in a script that runs for seconds without returning to the game, such as an endless loop. It is
// raised again after each `pcall` that catches it, until the script returns.
//
// A timer signals the thread that created the environment after each fifth of the limit, measured in processor time.
// Lua's count hook is set only once the limit is reached, so calls cost nothing extra. Worker threads don't run
// scripts, so their short uses of Lua needn't be measured.
class LuaRunLimit {
public:
    static inline std::chrono::milliseconds longestRun{5000};  // applies to environments created later

    explicit LuaRunLimit(LuaState& state);
    ~LuaRunLimit();
    LuaRunLimit(const LuaRunLimit&) = delete;

    // Call when `lua` resumes after another coroutine, which the limit's error may have ended.
    static void GoOnIn(lua_State* lua);

private:
    timer_t _timer{};
    bool _hasTimer;
};

}  // namespace rail::engine
