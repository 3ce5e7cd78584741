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
};

// What an environment shares with the tables and functions that left it, since these may outlive
// it. For the sources of this folder only.
class LuaState : public std::enable_shared_from_this<LuaState> {
public:
    static LuaState& Of(lua_State* lua);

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
    std::shared_ptr<LuaState> _closed;  // goes last
    std::unique_lock<std::recursive_mutex> _guard;
    LuaState& _state;
    lua_State* _lua;
    int _top;
};

}  // namespace rail::engine
