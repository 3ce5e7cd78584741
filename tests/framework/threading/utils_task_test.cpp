#include "framework/threading/utils_task.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "base/error/exception.h"
#include "engine/log/log.h"
#include "engine/testing/headless_app.h"
#include "engine/time/main_queue.h"

namespace rail {
namespace {

using engine::MainQueue;
using testing::ElementsAre;

class UtilsTaskTest : public testing::Test {
protected:
    UtilsTaskTest() {
        engine::Log::Pump();  // drains messages from earlier tests
        _lines.clear();
    }

    engine::HeadlessApp _app;
    std::vector<std::string> _lines;
    engine::LogSubscription _log =
        engine::Log::Subscribe([this](const engine::LogLine& line) { _lines.push_back(line.text); });
};

TEST_F(UtilsTaskTest, CompletesOnTheMainThreadIfStartedThere) {
    std::thread::id worker, completion;
    const auto act = [&] {
        worker = std::this_thread::get_id();
        return false;
    };
    const auto complete = [&](bool) { completion = std::this_thread::get_id(); };
    EXPECT_FALSE(UtilsTask::RunTaskAsync(act, complete, "import").Get());
    EXPECT_EQ(completion, std::this_thread::get_id());
    EXPECT_NE(worker, completion);

    // Waiting on another thread doesn't need the main thread.
    std::thread([&] { UtilsTask::RunTaskAsync(act, complete, "").Get(); }).join();
    EXPECT_NE(completion, std::this_thread::get_id());
    engine::Log::Pump();
    EXPECT_THAT(_lines, ElementsAre("UtilsTask::RunTaskAsync():Completed!(Tag:import - False)",
                                    "UtilsTask::RunTaskAsync():Completed!(Result:False)"));
}

TEST_F(UtilsTaskTest, AWaitingMainThreadStillPumpsItsQueue) {
    std::atomic<bool> isServed = false;
    const auto act = [&] {
        MainQueue::Get().Post([&] { isServed = true; });
        while (!isServed) std::this_thread::yield();
        return true;
    };
    EXPECT_TRUE(UtilsTask::RunTaskAsync(act, "").Get());
}

TEST_F(UtilsTaskTest, RetriesUpToTheLimit) {
    struct Case {
        std::int32_t retry, succeedsAt, calls;
        const char* line;
    };
    constexpr Case cases[] = {
        {3, 1, 1, "UtilsTask::RunTaskAsync():Completed! Succeeded:True Retry:3/3"},
        {3, 2, 2, "UtilsTask::RunTaskAsync():Completed! Succeeded:True Retry:2/3"},
        {3, 9, 3, "UtilsTask::RunTaskAsync():Completed! Succeeded:False Retry:0/3"},
        {0, 1, 0, "UtilsTask::RunTaskAsync():Completed! Succeeded:False Retry:0/0"},
    };
    for (const Case& c : cases) {
        int calls = 0;
        std::vector<bool> told;
        const auto act = [&] { return ++calls == c.succeedsAt; };
        const auto complete = [&](bool succeeded) { told.push_back(succeeded); };
        const auto waits = [] { return false; };
        const bool succeeded = UtilsTask::RunTaskAsync(act, waits, complete, c.retry, "").Get();
        EXPECT_EQ(calls, c.calls);
        EXPECT_THAT(told, ElementsAre(succeeded));
        EXPECT_EQ(_lines.back(), c.line);
    }
}

TEST_F(UtilsTaskTest, WaitsBeforeOrAfterTheAction) {
    std::vector<std::string> events;
    const auto act = [&] {
        events.emplace_back("act");
        return true;
    };
    const auto waits = [&] {
        events.emplace_back("wait");
        return events.size() < 2;
    };
    UtilsTask::RunTaskAsync(act, waits, "").Get();
    EXPECT_THAT(events, ElementsAre("act", "wait"));
    events.clear();
    UtilsTask::RunTaskAsync(
        act, waits, [](bool) {}, "")
        .Get();
    EXPECT_THAT(events, ElementsAre("wait", "wait", "act"));
    UtilsTask::RunTaskUntilAsync(waits, "file").Get();
    EXPECT_EQ(_lines.back(), "UtilsTask::RunTaskUntilAsync():Completed!(Tag:file)");
}

TEST_F(UtilsTaskTest, GetRethrowsTheException) {
    bool isCalled = false;
    const auto act = []() -> bool { throw FormatException("bad file"); };
    auto task = UtilsTask::RunTaskAsync(
        act, [&](bool) { isCalled = true; }, "");
    EXPECT_THROW(task.Get(), FormatException);
    EXPECT_TRUE(task.IsOver());
    EXPECT_FALSE(isCalled);
    EXPECT_TRUE(_lines.empty());
}

TEST_F(UtilsTaskTest, ReturnsStringsAndNumbers) {
    std::string given;
    const auto take = [&](const std::string& text) { given = text; };
    EXPECT_EQ(UtilsTask::RunTaskAsync<std::string>([] { return "abc"; }, "", take).Get(), "abc");
    EXPECT_EQ(given, "abc");
    EXPECT_EQ(UtilsTask::RunTaskAsync<float>([] { return 1.5f; }, "speed").Get(), 1.5f);
    EXPECT_THAT(_lines, ElementsAre("UtilsTask::RunTaskAsync():Completed!(Result:abc)",
                                    "UtilsTask::RunTaskAsync():Completed!(Tag:speed - 1.5)"));
}

}  // namespace
}  // namespace rail
