/*
 * Drives single frames with chosen lengths and checks what runs in them: fixed steps, updates,
 * quitting, work posted by other threads, log lines and parallel jobs. Callbacks join a phase of
 * the loop and record what they see, and nothing is expected of them until a frame runs. Worker
 * threads are joined before the results are read, so only the main thread touches the records by
 * then.
 */
#include "engine/time/loop.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <thread>

#include "engine/log/log.h"
#include "engine/testing/headless_app.h"
#include "engine/time/jobs.h"
#include "engine/time/main_queue.h"

namespace rail::engine {
namespace {

// One frame of the given real length, with the number of fixed steps and the delta time that it
// should produce.
struct FrameCase {
    const char* name;
    double seconds;
    float timeScale;
    int steps;
    float deltaTime;
};

TEST(Loop, AFrameRunsTheFixedStepsThatAreDue) {
    // Steps are 1/60 of game time, so 0.05 seconds hold 3 of them and, at double speed, 6. The 9
    // seconds of the hitch are cut to 1/3, which makes 20 steps.
    constexpr FrameCase cases[] = {
        {.name = "in pace", .seconds = 1.0 / 60, .timeScale = 1, .steps = 1, .deltaTime = 1.0f / 60},
        {.name = "slow", .seconds = 0.05, .timeScale = 1, .steps = 3, .deltaTime = 0.05f},
        {.name = "fast", .seconds = 0.01, .timeScale = 1, .steps = 0, .deltaTime = 0.01f},
        {.name = "a hitch counts a third of a second",
         .seconds = 9,
         .timeScale = 1,
         .steps = 20,
         .deltaTime = 1.0f / 3},
        {.name = "standing still", .seconds = 0.05, .timeScale = 0, .steps = 0, .deltaTime = 0},
        {.name = "double speed", .seconds = 0.05, .timeScale = 2, .steps = 6, .deltaTime = 0.1f},
    };
    for (const FrameCase& c : cases) {
        SCOPED_TRACE(c.name);
        // The callbacks below capture locals of this round, so each case has an app of its own.
        HeadlessApp app;
        Clock& clock = Clock::Get();
        clock.timeScale = c.timeScale;
        int steps = 0;
        // Starts at a value no case expects, so that an update that never ran is not taken for the
        // 0 of standing still.
        float deltaTime = -1;
        const double start = clock.RealtimeSinceStartup();
        Loop::Get().Join(Phase::FixedUpdate, [&] {
            ++steps;
            // The time scale changes how many steps run, not their length, and within a step Time
            // follows the fixed clock.
            EXPECT_EQ(clock.DeltaTime(), 1.0f / 60);
            EXPECT_EQ(clock.Time(), clock.FixedTime());
        });
        Loop::Get().Join(Phase::Update, [&] { deltaTime = clock.DeltaTime(); });
        app.Frame(c.seconds);
        EXPECT_EQ(steps, c.steps);
        EXPECT_EQ(deltaTime, c.deltaTime);
        EXPECT_GE(clock.RealtimeSinceStartup() - start, c.seconds) << "neither scale nor limit touch real time";
    }
}

TEST(Loop, QuitEndsAfterTheFrame) {
    HeadlessApp app;
    int frames = 0, ends = 0;
    Loop::Get().Join(Phase::Update, [&] {
        ++frames;
        Loop::Get().Quit();
    });
    Loop::Get().Join(Phase::Quit, [&] { ++ends; });
    Loop::Get().Run();
    // After Run has returned, a further frame must neither update nor quit a second time.
    app.Frame();
    EXPECT_EQ(frames, 1);
    EXPECT_EQ(ends, 1);
}

TEST(MainQueue, RunsWorkOfOtherThreadsInTheNextFrame) {
    HeadlessApp app;
    std::vector<int> done;
    std::thread([&] {
        MainQueue::Get().Post([&] {
            done.push_back(MainQueue::IsMainThread() ? 1 : -1);
            // Posted while the queue is being worked off, so it waits for the next frame;
            // otherwise work that posts itself again could hold a frame for ever.
            MainQueue::Get().Post([&] { done.push_back(3); });
            // Ends this piece of work alone: the one behind it still adds its 2 in the same frame.
            throw std::runtime_error("only this one ends");
        });
        MainQueue::Get().Post([&] { done.push_back(2); });
    }).join();
    EXPECT_EQ(done, std::vector<int>{});
    app.Frame();
    EXPECT_EQ(done, (std::vector<int>{1, 2}));
    app.Frame();
    EXPECT_EQ(done, (std::vector<int>{1, 2, 3}));
}

TEST(Loop, DeliversLogMessagesFromOtherThreads) {
    HeadlessApp app;
    std::string said;
    const LogSubscription heard = Log::Subscribe([&](const LogLine& line) { said += line.text; });
    std::thread([] { Log::Info("from a worker"); }).join();
    // The line is held back although the worker has finished, since subscribers hear it during a
    // frame of the main thread.
    EXPECT_EQ(said, "");
    app.Frame();
    EXPECT_EQ(said, "from a worker");
}

TEST(Jobs, RunsEachRangeOnceAndRethrowsTheFirstException) {
    HeadlessApp app;
    // Atomic because ranges may run on several threads at once; an index handed out twice would
    // show as a count above 50.
    std::vector<std::atomic<int>> touched(1000);
    for (int round = 0; round < 50; ++round) {
        // A range size of 7 does not divide 1000 (142 times 7 is 994), so the shorter rest at the
        // end is covered too. The counts are read straight afterwards, so the call has to wait for
        // its ranges.
        Jobs::Get().ParallelFor(touched.size(), 7, [&](std::size_t first, std::size_t end) {
            for (std::size_t i = first; i < end; ++i) ++touched[i];
        });
    }
    for (const auto& count : touched) ASSERT_EQ(count, 50);
    EXPECT_THROW(Jobs::Get().ParallelFor(100, 1, [](std::size_t, std::size_t) { throw std::runtime_error("broken"); }),
                 std::runtime_error);
}

}  // namespace
}  // namespace rail::engine
