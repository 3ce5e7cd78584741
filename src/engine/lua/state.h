#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "base/text/string.h"

struct lua_State;

namespace rail {
class Class;
class Method;
class Object;
}  // namespace rail

namespace rail::engine {

// The overloads of one name, as scripts call them.
struct LuaMethod {
    const Class* owner;
    std::string_view name;
    std::vector<const Method*> overloads;
    const Method* direct = nullptr;  // the only overload, if its arguments can skip the general path; see binder.cpp
};

// What an environment shares with the tables and functions that left it, since these may outlive
// it. For the sources of this folder only.
class LuaState : public std::enable_shared_from_this<LuaState> {
public:
    // Each lua_State has a pointer to this in its extra space, which lies right before it.
    static LuaState& Of(lua_State* lua) { return *reinterpret_cast<LuaState**>(lua)[-1]; }

    std::recursive_mutex lock;
    lua_State* main = nullptr;     // null once it is closed
    lua_State* running = nullptr;  // the coroutine that called the program last, else `main`

    // Scripts may dispose of the environment that runs them: it closes when the last visit ends.
    void Dispose();
    bool isDisposed = false;
    int visits = 0;
    std::shared_ptr<LuaState> untilClosed;

    int objects = 0;  // the place of the table that knows what scripts hold of an object
    std::deque<LuaMethod> methods;

    std::vector<std::function<String(std::string_view name)>> loaders;  // of modules, by the order they are asked in
    std::string warning;                                                // comes in pieces

    // An error on its way through scripts and program, so that its first trace isn't lost.
    struct {
        const void* text = nullptr;  // the very text in Lua
        std::string message, trace;
    } passing;

    // Tables and functions that the program keeps, by their identity in Lua: one that comes twice is one object.
    std::mutex keptLock;
    std::unordered_map<const void*, Object*> kept;
    std::vector<int> dropped;  // places in Lua that other threads let go while a script ran
};

// Holds the state's lock and keeps the state from closing. Throws once the environment is disposed of.
class LuaLock {
public:
    explicit LuaLock(LuaState& state) : _state(state) {
        state.lock.lock();
        if (state.isDisposed) [[unlikely]]
            UnlockAndThrow();
        ++state.visits;
    }
    ~LuaLock() {
        if (--_state.visits == 0 && _state.isDisposed) [[unlikely]] {
            CloseAndUnlock();
        } else {
            _state.lock.unlock();
        }
    }
    LuaLock(const LuaLock&) = delete;

private:
    [[noreturn]] void UnlockAndThrow();
    void CloseAndUnlock();

    LuaState& _state;
};

class LuaReference;

// One visit of the program to Lua: holds the lock, and leaves the stack as it was.
class LuaVisit {
public:
    explicit LuaVisit(LuaState& state, int slots = 16);  // throws once the environment is disposed of
    explicit LuaVisit(const LuaReference& reference);    // leaves the value on the stack
    ~LuaVisit();
    LuaVisit(const LuaVisit&) = delete;
    operator lua_State*() const { return _lua; }

private:
    LuaLock _lock;
    lua_State* _lua;
    int _top;
};

[[noreturn]] void ThrowStackFull();

}  // namespace rail::engine
