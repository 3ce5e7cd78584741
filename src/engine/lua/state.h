#pragma once

#include <atomic>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <thread>
#include <unordered_map>
#include <utility>
#include <vector>

#include "base/error/exception.h"
#include "base/text/string.h"
#include "engine/lua/run_limit.h"

struct lua_State;

namespace rail {
class Class;
class Method;
class Object;
}  // namespace rail

namespace rail::engine {

// An overload set, as exposed to scripts.
struct LuaMethod {
    const Class* owner;
    std::string_view name;
    std::vector<const Method*> overloads;
    const Method* direct = nullptr;  // the only overload, if its arguments can skip the general path; see binder.cpp
};

// State shared between an environment and its table and function handles, which may outlive it. Internal to this
// folder.
class LuaState : public std::enable_shared_from_this<LuaState> {
public:
    // Each lua_State has a pointer to this in its extra space, which lies right before it.
    static LuaState& Of(lua_State* lua) { return *reinterpret_cast<LuaState**>(lua)[-1]; }

    std::recursive_mutex lock;
    lua_State* main = nullptr;  // null after closing

    // A script may dispose of its own environment, so closing is deferred until the last `LuaScope` ends.
    void Dispose();
    bool isDisposed = false;
    std::shared_ptr<LuaState> untilClosed;

    int visits = 0;  // nested uses from C++
    // Atomic because a signal handler reads them, see run_limit.h. Only the thread that holds the lock writes them.
    std::atomic<std::thread::id> visitor;
    std::atomic<lua_State*> running = nullptr;  // the current coroutine, else `main`

    std::optional<LuaRunLimit> runLimit;
    int mostTicks = 0;
    int ticks = 0;                           // that scripts used in the current visit
    std::optional<ScriptException> overrun;  // raised in the current run, which exceeds the limit

    int objects = 0;  // the location of the table that maps objects to their userdata
    std::deque<LuaMethod> methods;

    struct ModuleLoader {
        std::function<String(std::string_view name)> read;
        std::function<bool(std::string_view name)> onBroken;  // may be null
    };
    std::vector<ModuleLoader> loaders;  // in search order
    std::string warning;                // Lua delivers warnings in pieces

    // The error currently propagating between Lua and C++, kept to preserve its original trace.
    struct {
        const void* text = nullptr;  // the identity of its Lua string
        std::string message, trace;
    } passing;

    // The wrappers of Lua tables and functions, keyed by Lua identity, so each has only one.
    std::mutex keptLock;
    std::unordered_map<const void*, Object*> kept;
    std::vector<int> dropped;  // references that other threads released while a script ran
};

// Holds the state's lock and keeps the state from closing. Throws once the environment is disposed of.
class LuaLock {
public:
    explicit LuaLock(LuaState& state) : _state(state) {
        state.lock.lock();
        if (state.isDisposed) [[unlikely]]
            UnlockAndThrow();
        if (state.visits++ == 0) state.visitor.store(std::this_thread::get_id(), std::memory_order_relaxed);
        if (state.ticks > 0) [[unlikely]]
            _ticksBefore = std::exchange(state.ticks, 0);
    }
    ~LuaLock() {
        if (--_state.visits == 0) _state.visitor.store({}, std::memory_order_relaxed);
        if (_state.isDisposed || _state.ticks + _ticksBefore > 0) [[unlikely]] {
            EndVisit();
        } else {
            _state.lock.unlock();
        }
    }
    LuaLock(const LuaLock&) = delete;

private:
    [[noreturn]] void UnlockAndThrow();
    void EndVisit();

    LuaState& _state;
    int _ticksBefore = 0;  // of the script that called the operation which uses Lua again
};

// The scope in which one coroutine runs, resumed by another.
class LuaSwitch {
public:
    explicit LuaSwitch(lua_State* coroutine)
        : _running(LuaState::Of(coroutine).running),
          _before(_running.load(std::memory_order_relaxed)),
          _coroutine(coroutine) {
        _running.store(coroutine, std::memory_order_relaxed);
    }
    ~LuaSwitch() {
        _running.store(_before, std::memory_order_relaxed);
        LuaRunLimit::GoOn(_coroutine, _before);
    }
    LuaSwitch(const LuaSwitch&) = delete;

private:
    std::atomic<lua_State*>& _running;
    lua_State* const _before;
    lua_State* const _coroutine;
};

class LuaReference;

// A scope for using Lua from C++: holds the lock and restores the stack on exit.
class LuaScope {
public:
    explicit LuaScope(LuaState& state, int slots = 16);  // throws if the environment is disposed
    explicit LuaScope(const LuaReference& reference);    // pushes the referenced value
    ~LuaScope();
    LuaScope(const LuaScope&) = delete;
    operator lua_State*() const { return _lua; }

private:
    LuaLock _lock;
    lua_State* _lua;
    int _top;
};

[[noreturn]] void ThrowStackFull();

}  // namespace rail::engine
