/*
 * Checks that routines are stopped by the owner they were registered for, and that a disabled host
 * starts none. Each routine counts its rounds, one at registration and one per frame, so the
 * counters tell which routines are still alive. The host component runs the routines, while the
 * owners are plain objects.
 */
#include "core/routines/coroutine_manager.h"

#include <gtest/gtest.h>

#include "core/bus/cbus.h"
#include "engine/scene/behaviour.h"
#include "engine/scene/game_object.h"
#include "engine/testing/headless_app.h"

namespace rail {
namespace {

class Conductor : public engine::Behaviour {};

class CoroutineManagerTest : public testing::Test {
protected:
    // This body runs before the members are destroyed, so the bus goes while the app still exists.
    ~CoroutineManagerTest() override { CBus::Instance().Destroy(); }
    engine::Routine Count(int& rounds) {
        while (true) {
            ++rounds;
            co_await engine::NextFrame();
        }
    }

    engine::HeadlessApp app;
    Conductor& host = engine::GameObject::Create("host").AddComponent<Conductor>();
    std::unique_ptr<CoroutineManager> routines = Make<CoroutineManager>(host);
    Object ana, ben;
};

TEST_F(CoroutineManagerTest, AnOwnerStopsOneOfItsRoutinesOrAll) {
    int first = 0, second = 0, other = 0;
    const engine::RoutineHandle one = routines->Reg(ana, Count(first));
    routines->Reg(ana, Count(second));
    const engine::RoutineHandle bens = routines->Reg(ben, Count(other));
    EXPECT_EQ(first, 1) << "it runs at once up to its first wait";
    routines->Stop(ana, one);
    // Ben's routine does not belong to Ana, so this stops nothing: `other` goes on from 1 to 3
    // over the next two frames.
    routines->Stop(ana, bens);
    app.Frames(1);
    EXPECT_EQ(first, 1);
    EXPECT_EQ(second, 2);
    routines->UnReg(ana);
    // A second call for an owner without routines does no harm.
    routines->UnReg(ana);
    app.Frames(1);
    EXPECT_EQ(second, 2);
    EXPECT_EQ(other, 3);
    routines->Destroy();
    app.Frames(1);
    EXPECT_EQ(other, 3);
}

TEST_F(CoroutineManagerTest, ADisabledHostStartsNothing) {
    int rounds = 0;
    host.SetEnabled(false);
    EXPECT_FALSE(routines->Reg(ana, Count(rounds)));
    routines->StartCoroutine(Count(rounds));
    EXPECT_EQ(rounds, 0);
}

}  // namespace
}  // namespace rail
