/*
 * Exercises the Lua environment as a whole: running chunks, reporting errors with place and trace,
 * limiting what scripts can reach, ending cleanly and sharing tables with worker threads. Most
 * tests make their own environment, so globals don't carry over. Failing scripts mostly go through
 * FailureOf, which hands back the exception for its message and trace to be examined.
 */
#include "engine/lua/environment.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <thread>

#include "base/error/exception.h"
#include "engine/log/log.h"
#include "engine/lua/call.h"

namespace rail::engine {
namespace {

using testing::HasSubstr;

class Watched final : public Object {};

// If the script succeeds, the test is marked as failed, but an empty exception is still returned
// so that the caller can go on to its other cases.
ScriptException FailureOf(LuaEnvironment& lua, std::string_view script, std::string_view chunkName = "test") {
    try {
        lua.DoString(script, chunkName);
    } catch (const ScriptException& error) {
        return error;
    }
    ADD_FAILURE() << "no error from " << script;
    return ScriptException("");
}

TEST(LuaEnvironment, RunsChunksAndReturnsTheirResults) {
    LuaEnvironment lua;
    EXPECT_EQ(lua.DoString("return 1, 'two', 2.5, nil, true"),
              (std::vector<Value>{std::int64_t{1}, "two", 2.5, nullptr, true}));
    EXPECT_TRUE(lua.DoString("x = 1").empty());

    const Shared<LuaTable> globals = lua.NewTable();
    // The table takes the place of the globals for this chunk, so x = 2 lands there and the real
    // global keeps its 1.
    lua.DoString("x = 2", "chunk", globals.Get());
    EXPECT_EQ(globals->Get<int>("x"), 2);
    EXPECT_EQ(lua.Global()->Get<int>("x"), 1);
}

TEST(LuaEnvironment, ErrorsNameFileAndLine) {
    LuaEnvironment lua;
    // A null answer means that this loader doesn't know the name, which is how 'UI/Missing' ends
    // in an error.
    lua.AddLoader([](std::string_view name) -> String {
        if (name == "UI/Broken") return "\xEF\xBB\xBFlocal x =\nend";
        if (name == "UI/Failing") return "\nlocal unset\nreturn unset.field";
        return nullptr;
    });
    struct Case {
        const char* script;
        const char* message;
    };
    // Messages are matched in part, since a table's address changes from run to run. Level 0 makes
    // Lua's error() leave out the location. The addition in f keeps its call from being a tail
    // call, so the stack really grows, while the recursion through __index exhausts the C stack
    // instead.
    constexpr Case cases[] = {
        {"x = = 1", "test:1: unexpected symbol near '='"},
        {"error('own text')", "test:1: own text"},
        {"error('own text', 0)", "own text"},
        {"\nerror({code = 5})", "test:2: table: 0x"},
        {"error(setmetatable({}, {__tostring = function() return 'told' end}))", "test:1: told"},
        {"error()", "test:1: nil"},
        {"local function f() return 1 + f() end f()", "test:1: stack overflow"},
        {"local t = setmetatable({}, {}) getmetatable(t).__index = function(_, k) return t[k] end return t.x",
         "C stack overflow"},
        {"string.rep()", "test:1: bad argument #1 to 'rep'"},
        {"require 'UI/Broken'", "UI/Broken.lua:2: unexpected symbol near 'end'"},
        {"require 'UI/Failing'", "UI/Failing.lua:3: attempt to index a nil value (local 'unset')"},
        {"require 'UI/Missing'", "no loader knows 'UI/Missing'"},
    };
    for (const Case& c : cases) EXPECT_THAT(FailureOf(lua, c.script).Message(), HasSubstr(c.message)) << c.script;
    EXPECT_THAT(
        FailureOf(lua, "\nlocal function inner() error('x') end\nlocal function outer() inner() end\nouter()").Trace(),
        testing::AllOf(HasSubstr("test:2: in"), HasSubstr("test:3: in"), HasSubstr("test:4: in")));
}

TEST(LuaEnvironment, AnErrorKeepsItsOriginalTraceThroughNativeFrames) {
    LuaEnvironment lua;
    // Puts a C++ function between two chunks. The error crosses it as an exception, and must keep
    // the inner message unchanged while the trace names both chunks.
    const std::function<void()> deep = [&] { lua.DoString("error('broken')", "inner"); };
    lua.Global()->Set("deep", Convert<std::function<void()>>::Box(deep));
    const ScriptException error = FailureOf(lua, "\ndeep()", "outer");
    EXPECT_EQ(error.Message(), "inner:1: broken");
    EXPECT_THAT(error.Trace(), testing::AllOf(HasSubstr("inner:1: in"), HasSubstr("outer:2: in")));
}

TEST(LuaEnvironment, ErrorInAFinaliserIsLogged) {
    std::vector<std::string> lines;
    const LogSubscription subscription = Log::Subscribe([&](const LogLine& line) { lines.push_back(line.text); });
    LuaEnvironment lua;
    // The table is garbage as soon as it's made, so the full collection runs its finaliser. No
    // script is waiting there to receive the error, so it goes to the log, exactly once.
    lua.DoString("setmetatable({}, {__gc = function() error('late') end})", "test");
    lua.FullGc();
    EXPECT_THAT(lines, testing::ElementsAre(HasSubstr("test:1: late")));
}

TEST(LuaEnvironment, ScriptsAreSandboxed) {
    LuaEnvironment lua;
    const auto answer = [&](std::string_view script) { return lua.DoString(script).at(0); };
    // The chain yields the first entry that exists, so nil proves that every one of them is
    // absent.
    EXPECT_EQ(
        answer("return io or os.execute or os.exit or os.remove or os.getenv or dofile or loadfile or "
               "package.loadlib or package.searchers or package.cpath or debug.getregistry or debug.setmetatable"),
        Value());
    // On failure load returns nil and a message, and the helper looks at the first result only.
    // Asking for binary mode outright must not help either.
    EXPECT_EQ(answer("return load(string.dump(function() end))"), Value()) << "compiled chunks";
    EXPECT_EQ(answer("return load(string.dump(function() end), 'x', 'b')"), Value());
    // The table of loaded modules is another way to the same libraries, so it has to be limited as
    // well.
    EXPECT_EQ(answer("return package.loaded.io or package.loaded.os.execute"), Value());
    EXPECT_EQ(answer("return load('return x', 'x', 't', {x = 3})()"), Value(std::int64_t{3}));
}

TEST(LuaEnvironment, DisposingReleasesEverything) {
    // These handles outlive the environment on purpose, to show what becomes of them after it
    // ends.
    Ref<Watched> watched;
    Shared<LuaFunction> function;
    Shared<LuaTable> table;
    {
        LuaEnvironment lua;
        // Declared after the environment, so this owner goes first when the block ends. From then
        // on the script's global alone keeps the object.
        const Shared<Watched> made = MakeShared<Watched>();
        watched = made.Get();
        lua.Global()->Set("kept", made);
        lua.DoString("function get() return kept end");
        function = lua.Global()->GetFunction("get");
        table = lua.NewTable();
    }
    EXPECT_FALSE(watched);
    // A leftover handle must raise an error instead of touching the closed Lua state.
    EXPECT_THROW(function->Call({}), InvalidOperationException);
    EXPECT_THROW(table->Get("x"), InvalidOperationException);
}

TEST(LuaEnvironment, AScriptThatDisposesOfItRunsToCompletion) {
    auto lua = std::make_unique<LuaEnvironment>();
    // Deletes the environment while its own DoString is still on the call stack, so the Lua state
    // has to last until that call returns.
    const std::function<void()> dispose = [&] { lua.reset(); };
    lua->Global()->Set("dispose", Convert<std::function<void()>>::Box(dispose));
    // The pointer is null once the script has run, so the call goes through a reference taken
    // beforehand.
    LuaEnvironment& running = *lua;
    EXPECT_EQ(running.DoString("dispose() return 'done'").at(0), Value("done"));
    EXPECT_EQ(lua, nullptr);
}

TEST(LuaEnvironment, WorkersFillTablesWhileScriptsRun) {
    LuaEnvironment lua;
    const Shared<LuaTable> data = lua.NewTable();
    const auto exportRecords = [&](int factory) {
        const Shared<LuaTable> records = lua.NewTable();
        for (int id = 1; id <= 200; ++id) {
            // Makes creating, filling and storing one record a single unit for other threads. The
            // lock is released after each record, so scripts and other workers get their turns.
            const auto whole = lua.Lock();
            const Shared<LuaTable> record = lua.NewTable();
            record->Set("id", factory * 1000 + id);
            records->Set(id, record);
        }
        data->Set(factory, records);
    };
    {
        // Leaving the block joins the threads, so the checks below start only when all the records
        // are in.
        std::vector<std::jthread> workers;
        for (int factory = 1; factory <= 4; ++factory) workers.emplace_back(exportRecords, factory);
        // Gives the main thread allocations of its own, 100 small tables per chunk, while the
        // workers fill theirs.
        for (int i = 0; i < 200; ++i) lua.DoString("local t = {} for i = 1, 100 do t[i] = {i} end");
    }
    lua.Tick();
    for (int factory = 1; factory <= 4; ++factory) {
        // Checks the last record of each worker; for factory 4 its id is 4200.
        EXPECT_EQ(data->GetTable(factory)->GetTable(200)->Get<int>("id"), factory * 1000 + 200);
    }
}

}  // namespace
}  // namespace rail::engine
