/*
 * Checks when coroutines started on a host run, what they can wait for and how they end. Start
 * runs a routine up to its first wait; later frames resume it until it finishes, fails, is stopped
 * or loses its host. Routines append to a shared story, and the Frame helper runs one frame and
 * takes what has gathered since the last look, including what Start itself has written. Local adds
 * a line when a routine's variables are destroyed.
 */
#include "engine/time/routine.h"

#include <gtest/gtest.h>

#include <stdexcept>

#include "engine/scene/game_object.h"
#include "engine/testing/headless_app.h"
#include "engine/time/loop.h"

namespace rail::engine {
namespace {

using Story = std::vector<std::string>;

// Records when a routine's locals are destroyed.
struct Local {
    Story& story;
    const char* name;
    ~Local() { story.push_back(std::string(name) + " freed"); }
};

class Host : public Behaviour {};

class Routines : public testing::Test {
protected:
    // Writes name0, name1 and so on, one a frame, then "done" in the frame after the last. The
    // name is taken by value because the coroutine outlives the call, and a reference to a
    // temporary would dangle after the first wait.
    Routine Wait(std::string name, int frames) {
        for (int i = 0; i < frames; ++i) {
            story.push_back(name + std::to_string(i));
            co_await NextFrame();
        }
        story.push_back(name + " done");
    }
    Story Frame(double seconds = 1.0 / 60) {
        app.Frame(seconds);
        return std::exchange(story, {});
    }

    // Stands before app so that it is destroyed after it: routines that are dropped with the app
    // may still write here.
    Story story;
    HeadlessApp app;
    Host& host = GameObject::Create("host").AddComponent<Host>();
    RoutineScheduler& routines = RoutineScheduler::Get();
};

TEST_F(Routines, RunToTheFirstWaitAtOnceThenOnceAFrameInStartOrder) {
    const RoutineHandle first = routines.Start(host, Wait("a", 2));
    routines.Start(host, Wait("b", 1));
    // Both first lines are there before any frame has run.
    EXPECT_EQ(std::exchange(story, {}), (Story{"a0", "b0"}));
    EXPECT_EQ(Frame(), (Story{"a1", "b done"}));
    EXPECT_TRUE(routines.IsRunning(first));
    EXPECT_EQ(Frame(), (Story{"a done"}));
    EXPECT_FALSE(routines.IsRunning(first));
}

TEST_F(Routines, ContinueWhileTheGameIsPaused) {
    Clock::Get().timeScale = 0;
    // The captures live in the lambda object and not in the coroutine, so the lambda is kept in a
    // variable that lasts as long as the routine runs.
    const auto visit = [&]() -> Routine {
        co_await NextFrame();
        story.emplace_back("next frame");
        co_await Seconds{0.1f};
        story.emplace_back("time has passed");
    };
    routines.Start(host, visit());
    EXPECT_EQ(Frame(), (Story{"next frame"}));
    // NextFrame counts frames, but Seconds counts game time, which stands still at a scale of 0.
    EXPECT_EQ(Frame(0.3), Story{});
    Clock::Get().timeScale = 1;
    EXPECT_EQ(Frame(0.3), (Story{"time has passed"}));
}

TEST_F(Routines, WaitForWhatTheyAwait) {
    bool isOpen = false;
    const auto tell = [&](const char* text) { story.emplace_back(text); };
    const auto visit = [&]() -> Routine {
        co_await Until([&] { return isOpen; });
        tell("open");
        co_await Seconds{0.5f};
        tell("half a second later");
        co_await EndOfFrame();
        tell("end of frame");
        co_await Wait("inner", 1);
        tell("after the inner one");
    };
    const auto wait = [&](RoutineHandle other) -> Routine {
        co_await other;
        tell("the other one has ended");
    };
    Loop::Get().Join(Phase::Cameras, [&] { tell("cameras"); });
    // The inner Start runs first and its handle is what the second routine waits for.
    routines.Start(host, wait(routines.Start(host, visit())));
    EXPECT_EQ(Frame(), (Story{"cameras"}));
    isOpen = true;
    EXPECT_EQ(Frame(), (Story{"open", "cameras"}));
    EXPECT_EQ(Frame(0.3), (Story{"cameras"}));
    // 0.3 and 0.2 make up the half second. EndOfFrame resumes after the cameras of the same frame,
    // and the awaited Wait begins at once, hence "inner0" without another frame.
    EXPECT_EQ(Frame(0.2), (Story{"half a second later", "cameras", "end of frame", "inner0"}));
    // The end of the inner routine passes on through both waiting ones within a single frame.
    EXPECT_EQ(Frame(), (Story{"inner done", "after the inner one", "the other one has ended", "cameras"}));
}

TEST_F(Routines, StopWhenTheirHostIsDestroyedButNotWhenDisabled) {
    routines.Start(host, Wait("a", 9));
    host.SetEnabled(false);
    // A disabled host refuses new routines with an empty handle, and not even their first line
    // runs; the one already running goes on.
    EXPECT_FALSE(routines.Start(host, Wait("too late", 1)));
    EXPECT_EQ(Frame(), (Story{"a0", "a1"}));
    host.SetEnabled(true);
    host.Owner().SetActive(false);
    EXPECT_FALSE(routines.Start(host, Wait("asleep", 1)));
    host.Owner().SetActive(true);
    // Deactivating the object has ended the routine for good, so it does not resume with the
    // object active again.
    EXPECT_EQ(Frame(), Story{});
    Callback::Run([&] {
        GameObject::DestroyImmediate(&host.Owner());
        // Start still gets the host just destroyed in this callback and has to refuse it.
        EXPECT_FALSE(routines.Start(host, Wait("gone", 1)));
    });
    EXPECT_EQ(Frame(), Story{});
}

TEST_F(Routines, StoppingDestroysLocalsAndStopsAwaitingRoutines) {
    const auto hold = [&](const char* name, RoutineHandle other) -> Routine {
        const Local local{.story = story, .name = name};
        // An empty handle has nothing to wait for and resumes in the next frame, which is why "a0"
        // comes from the frame and not from Start.
        co_await other;
        for (;;) co_await Wait(name, 1);
    };
    const RoutineHandle first = routines.Start(host, hold("a", {}));
    routines.Start(host, hold("b", first));
    EXPECT_EQ(Frame(), (Story{"a0"}));
    routines.Stop(first);
    // Stop destroys the locals before it returns, first those of the routine and then those of the
    // one waiting for it.
    EXPECT_EQ(std::exchange(story, {}), (Story{"a freed", "b freed"}));
    EXPECT_EQ(Frame(), Story{});
}

TEST_F(Routines, AnErrorEndsTheRoutineAndThoseThatWaitForIt) {
    const auto fail = [&]() -> Routine {
        co_await NextFrame();
        throw std::runtime_error("broken down");
    };
    const auto call = [&]() -> Routine {
        const Local local{.story = story, .name = "caller"};
        // The exception passes from the inner routine to its caller and ends that one at this
        // line.
        co_await fail();
        story.emplace_back("never comes here");
    };
    const auto wait = [&](RoutineHandle other) -> Routine {
        const Local local{.story = story, .name = "waiting"};
        co_await other;
        story.emplace_back("nor here");
    };
    routines.Start(host, wait(routines.Start(host, call())));
    routines.Start(host, Wait("bystander", 1));
    // Drops "bystander0", which Start has already written.
    std::exchange(story, {});
    EXPECT_EQ(Frame(), (Story{"caller freed", "waiting freed", "bystander done"}));
}

TEST_F(Routines, MayStopThemselvesAndTheirHost) {
    const auto leave = [&](bool destroy) -> Routine {
        const Local local{.story = story, .name = "leaving"};
        co_await NextFrame();
        if (destroy) {
            GameObject::DestroyImmediate(&host.Owner());
        } else {
            routines.StopAll(host);
        }
        // A running coroutine cannot be destroyed under its own feet, so it goes on to the next
        // wait and its locals are freed there.
        story.emplace_back("runs to the next wait");
        co_await NextFrame();
        story.emplace_back("but no further");
    };
    // Destroying comes last because the host is needed for both rounds.
    for (const bool destroy : {false, true}) {
        routines.Start(host, leave(destroy));
        EXPECT_EQ(Frame(), (Story{"runs to the next wait", "leaving freed"}));
    }
}

}  // namespace
}  // namespace rail::engine
