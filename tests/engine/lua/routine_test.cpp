/*
 * Checks that C++ can run Lua functions as scheduled routines and can step a Lua coroutine by
 * hand. The first two tests start scripts on a Host component, advance time with app frames and
 * read the progress from globals that the scripts set. The last one needs no app: it calls Resume
 * itself and looks at the results and exceptions.
 */
#include "engine/lua/routine.h"

#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "base/registry/class_registry.h"
#include "engine/lua/environment.h"
#include "engine/scene/game_object.h"
#include "engine/testing/headless_app.h"
#include "engine/time/time_classes.h"

namespace rail::engine {
namespace {

class Host : public Behaviour {};

// Scripts can hold it as an Object, and a routine waits on it through IsOver. isDone stays false
// here, so it is the object's destruction that ends the wait.
class Load final : public Object, public Awaitable {
public:
    bool IsOver() override { return isDone; }
    bool isDone = false;
};

TEST(LuaRoutine, WaitsForWhatTheScriptYields) {
    HeadlessApp app;
    Host& host = GameObject::Create("host").AddComponent<Host>();
    LuaEnvironment lua;
    auto load = std::make_unique<Load>();
    lua.Global()->Set("load", load.get());
    lua.DoString(R"(
        function run()
            step = 'frame'  coroutine.yield()
            step = 'time'   coroutine.yield(0.1)
            step = 'load'   coroutine.yield(load)
            step = 'inner'  coroutine.yield(coroutine.create(function() coroutine.yield() end))
            step = 'answer' coroutine.yield(function() return isOpen end)
            step = 'done'
        end
    )");
    // At 0.06 per frame, the wait of 0.1 outlasts one further frame and ends in the next, at 0.12,
    // so "time" is seen twice.
    const auto frame = [&] {
        app.Frame(0.06);
        return lua.Global()->Get<String>("step");
    };
    const auto routine =
        RoutineScheduler::Get().Start(host, Convert<Routine>::Unbox(Value(lua.Global()->GetFunction("run"))));
    EXPECT_EQ(lua.Global()->Get<String>("step"), "frame") << "runs to its first wait at once";
    EXPECT_EQ(frame(), "time");
    EXPECT_EQ(frame(), "time");
    EXPECT_EQ(frame(), "load");
    EXPECT_EQ(frame(), "load");
    // Lua got only the raw pointer, so the object goes away while the script's global still names
    // it.
    load.reset();
    EXPECT_EQ(frame(), "inner") << "what has ended keeps nobody waiting";
    EXPECT_EQ(frame(), "answer");
    EXPECT_EQ(frame(), "answer");
    lua.Global()->Set("isOpen", true);
    EXPECT_EQ(frame(), "done");
    EXPECT_FALSE(RoutineScheduler::Get().IsRunning(routine));
}

TEST(LuaRoutine, SeveralCanWaitForOneThatRuns) {
    ClassRegistry::Get().Include(DescribeTime);
    HeadlessApp app;
    Host& host = GameObject::Create("host").AddComponent<Host>();
    LuaEnvironment lua;
    const std::function<RoutineHandle(Routine)> start = [&](Routine routine) {
        return RoutineScheduler::Get().Start(host, std::move(routine));
    };
    lua.Global()->Set("start", Convert<std::function<RoutineHandle(Routine)>>::Box(start));
    // The coroutine work needs six resumes: one at its start and one in each of five frames. The
    // second start(work) must not add another resume per frame, or work would end in frame two and
    // ends would not be empty after four. The last routine also waits for things that are already
    // over, which must not block it.
    lua.DoString(R"(
        ends = ''
        local function log(name) ends = ends .. name .. ' ' end
        local work = coroutine.create(function() for i = 1, 5 do coroutine.yield() end log('work') end)
        local handle = start(work)
        start(function() coroutine.yield(work) log('coroutine') end)
        start(function() coroutine.yield(handle) log('handle') end)
        start(work)
        start(function() coroutine.yield(work) coroutine.yield(handle) coroutine.yield(work) log('both') end)
    )");
    app.Frames(4);
    EXPECT_EQ(lua.Global()->Get<String>("ends"), "");
    app.Frames(4);
    EXPECT_EQ(lua.Global()->Get<String>("ends"), "work coroutine handle both ");
}

TEST(LuaCoroutine, DistinguishesCompletionFromFailure) {
    LuaEnvironment lua;
    lua.DoString("function run(x)\n  local y = coroutine.yield(x + 1)\n  error('bad ' .. y)\nend", "test");
    const Shared<LuaCoroutine> coroutine = LuaCoroutine::Create(*lua.Global()->GetFunction("run"));
    EXPECT_EQ(coroutine->Resume(std::vector<Value>{4}), Value(std::int64_t{5}));
    EXPECT_FALSE(coroutine->IsOver());
    try {
        coroutine->Resume(std::vector<Value>{"luck"});
        FAIL();
    } catch (const ScriptException& error) {
        EXPECT_EQ(error.Message(), "test:3: bad luck");
        EXPECT_NE(error.Trace().find("test:3: in function 'run'"), std::string::npos) << error.Trace();
    }
    EXPECT_TRUE(coroutine->IsOver());
    // Resuming a finished coroutine is the caller's mistake, not the script's, hence the different
    // exception type.
    EXPECT_THROW(coroutine->Resume(), InvalidOperationException);
}

}  // namespace
}  // namespace rail::engine
