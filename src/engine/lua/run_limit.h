#pragma once

#include <chrono>
#include <ctime>

struct lua_State;

namespace rail::engine {

class LuaState;

// Raises an error in a script that computes for seconds without returning to the game, such as an endless loop. It is
// raised again after each `pcall` that catches it, until the script returns.
//
// A timer of processor time signals the thread that created the environment. The signal sets Lua's count hook, so that
// calls cost nothing extra, and the next instruction of a script counts the tick. An operation of the game that a
// script calls therefore counts as one tick at most, however long it takes and whatever scripts it runs itself.
class LuaRunLimit {
public:
    static inline std::chrono::milliseconds longestRun{5000};  // applies to environments created later

    explicit LuaRunLimit(LuaState& state);
    ~LuaRunLimit();
    LuaRunLimit(const LuaRunLimit&) = delete;

    static void CountNext(lua_State* lua);  // counts a tick at its next instruction
    // Call when `next` goes on after `ended`, whose last tick wasn't counted yet.
    static void GoOn(lua_State* ended, lua_State* next);

private:
    timer_t _timer{};
    bool _hasTimer;
};

}  // namespace rail::engine
