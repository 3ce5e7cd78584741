/*
 * Checks that a script which runs longer than a set limit is ended with an error it cannot
 * swallow, while short runs and time spent in C++ do not count against it. The fixture lowers the
 * global limit to 50 ms for each test and puts the old value back afterwards. Three tests pass
 * scripts to ErrorOf and compare the error text; the others resume a coroutine or call a function
 * directly.
 */
#include "engine/lua/run_limit.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <ctime>

#include "base/error/exception.h"
#include "engine/lua/environment.h"

namespace rail::engine {
namespace {

class LuaRunLimitTest : public testing::Test {
protected:
    ~LuaRunLimitTest() override { LuaRunLimit::longestRun = _usual; }

    // Only script errors become text; another exception leaves the function and fails the test.
    std::string ErrorOf(std::string_view script) {
        try {
            lua.DoString(script, "test");
        } catch (const ScriptException& error) {
            return error.Message();
        }
        return "no error";
    }

private:
    // Declared before lua, so the limit is already lowered when the environment is created.
    const std::chrono::milliseconds _usual = std::exchange(LuaRunLimit::longestRun, std::chrono::milliseconds(50));

protected:
    LuaEnvironment lua;
};

// Each loop allocates, since the thread sanitizer only delivers signals at such calls.
TEST_F(LuaRunLimitTest, EndsEndlessLoopsWhateverCatchesTheError) {
    lua.DoString("function spin() while true do local t = {} end end", "spin");
    // Several scripts catch the error and carry on: "repeat until pcall(spin)" gets false each
    // time and would repeat forever, so the error has to come back after being caught. Others
    // reach spin through coroutines, a metamethod, a sort comparison or the reader of load.
    constexpr const char* scripts[] = {
        "spin()",
        "while true do pcall(spin) end",
        "pcall(function() while true do pcall(pcall, spin) end end) spin()",
        "repeat until pcall(spin)",
        "xpcall(spin, print) while true do xpcall(spin, print) end",
        "coroutine.wrap(spin)()",
        "while true do coroutine.resume(coroutine.create(spin)) end",
        "while true do pcall(coroutine.wrap(function() pcall(coroutine.wrap(spin)) spin() end)) end",
        "setmetatable({}, {__index = spin}).field = nil local _ = setmetatable({}, {__index = spin}).field",
        "table.sort({1, 2, 3}, spin)",
        "load(spin)",
    };
    for (const char* script : scripts) {
        EXPECT_THAT(ErrorOf(script), testing::HasSubstr("spin:1: the script runs for too long")) << script;
        // All scripts share one environment, so an ended run must leave it usable and the next run
        // must get its full time.
        EXPECT_EQ(ErrorOf("for i = 1, 1000 do local t = {} end"), "no error") << "after " << script;
    }
}

TEST_F(LuaRunLimitTest, EndsRoutinesToo) {
    lua.DoString("function run() coroutine.yield() while true do local t = {} end end");
    const Shared<LuaCoroutine> routine = LuaCoroutine::Create(*lua.Global()->GetFunction("run"));
    // Stops at the yield; the endless loop begins with the second Resume.
    routine->Resume();
    EXPECT_THROW(routine->Resume(), ScriptException);
    EXPECT_TRUE(routine->IsOver());
}

TEST_F(LuaRunLimitTest, DoesNotAddUpShortRunsOrWaiting) {
    lua.DoString("function work() for i = 1, 1000 do local t = {} end end");
    const Shared<LuaFunction> work = lua.Global()->GetFunction("work");
    // Half a second of processor time is ten times the limit, but spread over many short calls. An
    // exception from Call would fail the test.
    for (const std::clock_t end = std::clock() + CLOCKS_PER_SEC / 2; std::clock() < end;) work->Call({});
}

TEST_F(LuaRunLimitTest, CountsOnlyTheScriptsOwnTime) {
    const auto spend = [](int milliseconds) {
        for (const std::clock_t end = std::clock() + milliseconds * (CLOCKS_PER_SEC / 1000); std::clock() < end;) {
        }
    };
    lua.DoString("function step() for i = 1, 1000 do local t = {} end end");
    const Shared<LuaFunction> step = lua.Global()->GetFunction("step");
    const std::function<void()> pack = [&] { spend(200); };
    // 40 times 5 ms makes 200 ms of C++ time, as in pack and four times the limit, but here short
    // script calls interrupt it, so the count has to stop and go on at each change.
    const std::function<void()> packWithSteps = [&] {
        for (int i = 0; i < 40; ++i) {
            spend(5);
            step->Call({});
        }
    };
    lua.Global()->Set("pack", Convert<std::function<void()>>::Box(pack));
    lua.Global()->Set("packWithSteps", Convert<std::function<void()>>::Box(packWithSteps));
    EXPECT_EQ(ErrorOf("pack() packWithSteps() step()"), "no error");
    EXPECT_THAT(ErrorOf("while true do packWithSteps() end"), testing::HasSubstr("runs for too long"));
}

TEST_F(LuaRunLimitTest, CoroutinesStillWorkAsInPlainLua) {
    // next(1) yields 1 + 1 = 2, next(3) returns 1 + 3 = 4, and the third call finds the coroutine
    // dead. A table raised as an error has to arrive unchanged, with its code 7.
    EXPECT_EQ(ErrorOf(R"(
        local next = coroutine.wrap(function(a) local b = coroutine.yield(a + 1) return a + b end)
        assert(next(1) == 2 and next(3) == 4)
        local ok, reason = pcall(next)
        assert(not ok and reason:find("cannot resume dead coroutine"), reason)
        assert(not coroutine.isyieldable() and select(2, coroutine.running()))
        local co = coroutine.create(function() assert(coroutine.isyieldable()) error({code = 7}) end)
        ok, reason = coroutine.resume(co)
        assert(not ok and reason.code == 7 and coroutine.status(co) == "dead" and not coroutine.close(co))
        assert(not pcall(coroutine.resume, 5) and not pcall(coroutine.wrap, 5)))"),
              "no error");
}

}  // namespace
}  // namespace rail::engine
