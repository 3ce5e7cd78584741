#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <string_view>
#include <vector>

#include "engine/lua/value.h"

namespace rail::engine {

// The interpreter of the game's scripts, with the program's classes in reach (see binder.h).
//
// Every operation takes the environment's lock, so worker threads may export records while the main
// thread runs scripts; hold `Lock()` around many small ones. What scripts raise, syntax errors too,
// leaves as `ScriptException`: "UIBag/UIBagView.lua:12: ..." with all callers in its trace.
//
// Scripts have Lua's own functions except those that reach outside: no `io`, no `os` but for time
// and dates, no `debug` but for traces, no compiled chunks. Files, settings and processes are the
// program's business, and its classes check what scripts ask of them.
class LuaEnvironment {
public:
    LuaEnvironment();
    ~LuaEnvironment() { Dispose(); }

    // Answers a module's text by the name that scripts give to `require`, or none. Loaders are asked
    // in the order they were added.
    using Loader = std::function<String(std::string_view name)>;
    void AddLoader(Loader loader);

    // The results of the chunk. With a table given, its globals are that table's entries.
    std::vector<Value> DoString(std::string_view text, std::string_view chunkName = "chunk",
                                const LuaTable* globals = nullptr);
    // What the module answers; it runs only the first time, or after it was forgotten.
    Value Require(std::string_view module);
    void Forget(std::string_view module);

    Shared<LuaTable> Global() const;
    // Room for so many entries at once makes filling it faster.
    Shared<LuaTable> NewTable(int itemCount = 0, int memberCount = 0) const;

    void Tick();  // once a fixed step: frees what other threads let go
    void FullGc();
    std::string StackTrace() const;  // of the scripts that are running

    [[nodiscard]] std::unique_lock<std::recursive_mutex> Lock() const;

    // Lets go of what the scripts kept; tables and functions that the program still holds throw when
    // they are used. A script may cause it: then it goes on to its end first.
    void Dispose();

private:
    std::shared_ptr<LuaState> _state;
};

}  // namespace rail::engine
