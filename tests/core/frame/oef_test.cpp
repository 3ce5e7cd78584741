/*
 * Drives the OEF frame driver by hand and checks which callbacks run, how often and in what order.
 * Most callbacks append to one string, which Step clears before FixedUpdate and returns after it,
 * so "sdc" is the order of three runs. The driver and GameSetting are shared instances, so the
 * fixture starts with a new driver and a speed of 1.
 */
#include "core/frame/oef.h"

#include <gtest/gtest.h>

#include <regex>
#include <string>

#include "base/error/exception.h"
#include "core/settings/game_setting.h"
#include "engine/log/log.h"
#include "engine/scene/game_object.h"
#include "engine/skeleton/skeleton_player.h"
#include "engine/testing/headless_app.h"

namespace rail {
namespace {

class Target : public Object {};

class OEFTest : public testing::Test {
protected:
    OEFTest() { GameSetting::Instance().processSpeed = 1; }
    static OEF& FreshDriver() {
        OEF::Instance().Destory();
        return OEF::Instance();
    }
    StepMethod Write(const char* text) {
        return {"Write", [this, text] { written += text; }};
    }
    std::string Step() {
        written.clear();
        OEF::Instance().FixedUpdate();
        return written;
    }

    engine::HeadlessApp app;
    OEF& oef = FreshDriver();
    Target a, b;
    std::string written;
};

TEST_F(OEFTest, RunsItsListsInOrderAndByTheirRules) {
    oef.AddCantPauseLink(a, Write("c"));
    oef.AddUnscalable(a, Write("d"));
    oef.Add(a, Write("s"));
    // A second callback for a target already in the same list is ignored.
    oef.Add(a, Write("second registration"));
    EXPECT_EQ(Step(), "sdc");

    GameSetting::Instance().processSpeed = 3;
    // Though added as c, d, s, the lists run scaled, unscaled, unpausable. Speed 3 repeats the
    // scaled one alone, and the frame count goes from 1 to 4.
    EXPECT_EQ(Step(), "sssdc");
    EXPECT_EQ(oef.synFrame, 4);
    GameSetting::Instance().processSpeed = 0;
    EXPECT_EQ(Step(), "dc");

    oef.isEffectPause = true;
    EXPECT_EQ(Step(), "c");
    EXPECT_EQ(oef.currentFrame, 4);
}

TEST_F(OEFTest, TargetsMayBeAddedAndRemovedDuringAStep) {
    oef.Add(a, {"Replace", [this] {
                    written += "a";
                    // The closure removes its own registration and goes on using its captures, so
                    // the driver has to keep it alive until it returns.
                    oef.Remove(a);
                    oef.Remove(b);
                    oef.Add(a, Write("A"));
                }});
    oef.Add(b, Write("b"));
    EXPECT_EQ(Step(), "aA") << "what is added behind still runs in the same step";
    EXPECT_EQ(Step(), "A");
}

TEST_F(OEFTest, ADestroyedTargetIsNotCalled) {
    auto gone = std::make_unique<Target>();
    oef.Add(*gone, Write("gone"));
    gone.reset();
    EXPECT_EQ(Step(), "");
}

TEST_F(OEFTest, DelayedCallsCountRunsOfTheirList) {
    // A delay of n fires on run n + 1 of its own list. The pause keeps the scaled list from
    // running in the second step, so its third run comes in the fourth.
    oef.DelayCall(2, [this] { written += "scaled"; });
    oef.DelayCanPauseCall(1, [this] { written += "unpaused"; });
    const auto cancelled = oef.DelayCall(0, [this] { written += "cancelled"; });
    oef.Remove(*cancelled);
    EXPECT_EQ(Step(), "");
    oef.SetSysPause(true);
    EXPECT_EQ(Step(), "unpaused");
    oef.SetSysPause(false);
    EXPECT_EQ(Step(), "");
    EXPECT_EQ(Step(), "scaled");
    EXPECT_EQ(Step(), "");
}

TEST_F(OEFTest, AProfiledStepNamesItsCallbacksAndDefersSkeletons) {
    std::string log;
    const engine::LogSubscription reader =
        engine::Log::Subscribe([&](const engine::LogLine& line) { log = line.text; });
    oef.AddUnscalable(engine::GameObject::Create("engine"), {"Whistle", [] {}});
    oef.Add(a, {"Move", [this] { written += engine::SkeletonPlayer::deferUpdates ? "deferred " : "moved "; }});
    GameSetting::Instance().processSpeed = 3;
    oef.debug_efficient_oneoff = 1;
    // The first two passes of the profiled step defer skeleton updates and the last one doesn't.
    // The next step isn't profiled and defers none.
    EXPECT_EQ(Step(), "deferred deferred moved ");
    EXPECT_TRUE(std::regex_search(log, std::regex("^====OEF::#=1 [0-9.]+ms\n.*/Move\n"))) << log;
    EXPECT_TRUE(std::regex_search(log, std::regex("--ts2=[0-9.]+\n.*GameObject/Whistle\n--def="))) << log;
    EXPECT_EQ(Step(), "moved moved moved ");
}

TEST_F(OEFTest, AnErrorEndsTheStepAndNamesItsTarget) {
    oef.Add(a, {"Fail", [] { throw Exception("broken"); }});
    oef.Add(b, Write("b"));
    EXPECT_THROW(Step(), Exception);
    EXPECT_EQ(written, "");
    EXPECT_EQ(oef.currentFrame, 0);
    // The current target stays set after the throw, so whoever catches the error can name it.
    EXPECT_EQ(oef.GetCurrentTarget(), &a);
}

TEST_F(OEFTest, ClearAbortsTheRestOfTheStep) {
    oef.Add(a, {"Clear", [this] {
                    oef.Clear();
                    // The unpausable list comes last in a step and would still have its turn, but
                    // Clear ends the step, so b waits for the next one.
                    oef.AddCantPauseLink(b, Write("b"));
                }});
    EXPECT_EQ(Step(), "");
    EXPECT_EQ(Step(), "b");
}

TEST(FrameDriver, ObjectsAtTheAddressesOfDestroyedOnesRun) {
    OEF driver;
    std::array<std::optional<Object>, 50> objects;
    int runs = 0;
    for (int round = 0; round < 2; ++round) {
        // emplace reuses the same storage, so round two registers new objects at the old
        // addresses. Taking them for the dead ones would leave runs at 50 instead of 100.
        for (auto& object : objects) driver.AddUpdateLink(object.emplace(), {.run = [&] { ++runs; }});
        driver.Update();
        for (auto& object : objects) object.reset();
        driver.Update();
    }
    EXPECT_EQ(runs, 100);
}

}  // namespace
}  // namespace rail
