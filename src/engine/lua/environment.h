#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <string_view>
#include <vector>

#include "engine/lua/value.h"

namespace rail::engine {

// The Lua interpreter, with the registered classes exposed (see binder.h).
//
// Every operation takes the environment's lock, so worker threads can export records while the main thread runs
// scripts. Hold `Lock()` around a batch of small operations. Lua errors, including syntax errors, are thrown as
// `ScriptException` ("UIBag/UIBagView.lua:12: ...") with the Lua stack trace.
//
// Scripts are sandboxed: no `io`, only the time functions of `os`, only tracebacks from `debug`, and no precompiled
// chunks. They reach files, settings and processes through C++ classes, which validate the requests.
class LuaEnvironment {
public:
    LuaEnvironment();
    ~LuaEnvironment() { Dispose(); }

    // Returns the source of the module named in `require`, or null. Loaders are tried in the order they were added.
    using Loader = std::function<String(std::string_view name)>;
    // Called if the source doesn't compile. If it returns true, the loader is asked again.
    using BrokenHandler = std::function<bool(std::string_view name)>;
    void AddLoader(Loader loader, BrokenHandler onBroken = {});

    // Runs a chunk and returns its results. If `globals` is given, it is the chunk's global table.
    std::vector<Value> DoString(std::string_view text, std::string_view chunkName = "chunk",
                                const LuaTable* globals = nullptr);
    // Returns the module's value. The module runs only once, until `Forget` is called.
    Value Require(std::string_view module);
    void Forget(std::string_view module);

    Shared<LuaTable> Global() const;
    // The counts preallocate space.
    Shared<LuaTable> NewTable(int itemCount = 0, int memberCount = 0) const;

    void Tick();  // every fixed step: frees references released by other threads
    void FullGc();
    std::string StackTrace() const;  // the current Lua call stack

    [[nodiscard]] std::unique_lock<std::recursive_mutex> Lock() const;

    // Closes the interpreter. Tables and functions that C++ still holds throw when used. If a script triggers this, it
    // runs to completion first.
    void Dispose();

private:
    std::shared_ptr<LuaState> _state;
};

}  // namespace rail::engine
