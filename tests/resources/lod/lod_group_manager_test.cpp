/*
 * Places houses in front of a camera, lets frames pass and checks the detail level that the
 * manager assigns to them. Groups enter and leave the manager as their objects are created,
 * switched on or off and destroyed. A selection runs at intervals, and its results go back to the
 * groups, which show the level or have it loaded. A change may therefore take until after Wait to
 * be visible.
 */
#include "resources/lod/lod_group_manager.h"

#include <gtest/gtest.h>

#include "core/bus/cbus.h"
#include "engine/lua/environment.h"
#include "engine/render/camera.h"
#include "engine/render/mesh_renderer.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/testing/headless_app.h"
#include "resources/lod/lod_group.h"
#include "resources/lod/vjm_loader_group.h"

namespace rail::LODGroupIJob {
namespace {

using engine::GameObject;

class LODGroupManagerTest : public testing::Test {
protected:
    LODGroupManagerTest() {
        GameObject& rig = GameObject::Create("FreeCamera", GameObject::Create("BigMap").GetTransform());
        GameObject& object = GameObject::Create("Main_Camera", rig.GetTransform());
        camera = object.AddComponent<engine::Camera>();
        camera->fieldOfView = 90;  // a house of 10 m covers 5 / distance of the screen's height
        LODGroupManager::Instance().StartCull();
    }
    ~LODGroupManagerTest() override { CBus::Instance().Destroy(); }

    LODGroup& House(float z) {
        GameObject& object = GameObject::Create("House");
        object.GetTransform().SetPosition({0, 0, z});
        auto& loader = object.AddComponent<VJMLoaderGroup>();
        loader.bounds = {{}, 10};
        // At distance z a house covers 5 / z: 0.625 at 8 gives level 0, 0.1 at 50 gives level 1,
        // and 0.025 at 200 is below 0.05, so it gets -1.
        loader.data = {{.screenRelativeTransitionHeight = 0.5f}, {.screenRelativeTransitionHeight = 0.05f}};
        loader.Execute(false);
        return *loader.lodGroup;
    }
    // Long enough for the next selection to fall due and its result to be delivered.
    void Wait() { app.Frames(2, 0.1); }

    engine::HeadlessApp app;
    Ref<engine::Camera> camera;
};

TEST_F(LODGroupManagerTest, GroupsFollowTheMainCamera) {
    const LODGroup& near = House(8);
    const LODGroup& far = House(50);
    const LODGroup& out = House(200);
    Wait();
    EXPECT_EQ(near.m_CurrentLOD, 0);
    EXPECT_EQ(far.m_CurrentLOD, 1);
    EXPECT_EQ(out.m_CurrentLOD, -1);

    GameObject::Create("Mirror").AddComponent<engine::Camera>().GetTransform().SetPosition({0, 0, 195});
    Wait();
    EXPECT_EQ(out.m_CurrentLOD, -1) << "another camera sees it";

    // Now out is 5 away and near 187, where 5 / 187 = 0.027 is too small.
    camera->GetTransform().SetPosition({0, 0, 195});
    Wait();
    EXPECT_EQ(near.m_CurrentLOD, -1);
    EXPECT_EQ(out.m_CurrentLOD, 0);
}

TEST_F(LODGroupManagerTest, AddedGroupsAreHandledWhileTheCameraIsStill) {
    const LODGroup& first = House(8);
    app.Frame();
    EXPECT_EQ(first.m_CurrentLOD, 0);

    LODGroup& second = House(50);  // right after a selection
    app.Frame();
    EXPECT_EQ(second.m_CurrentLOD, -1) << "the next choice isn't due yet";
    Wait();
    EXPECT_EQ(second.m_CurrentLOD, 1);

    // Another group joins while this one is switched off, so it can't count on its former place in
    // the manager. Its new position must be read on its return: 5 / 7 = 0.71.
    second.Owner().SetActive(false);
    const LODGroup& third = House(9);
    second.GetTransform().SetPosition({0, 0, 7});
    second.Owner().SetActive(true);
    Wait();
    EXPECT_EQ(second.m_CurrentLOD, 0) << "it has another place now";

    // With one group gone, results must still reach the right ones. At 107 and 109 units both
    // houses cover less than 0.05.
    GameObject::DestroyImmediate(&first.Owner());
    camera->GetTransform().SetPosition({0, 0, -100});
    Wait();
    EXPECT_EQ(second.m_CurrentLOD, -1);
    EXPECT_EQ(third.m_CurrentLOD, -1);
}

// A synchronous load may destroy and create other groups.
TEST_F(LODGroupManagerTest, GroupsMayBeAddedAndRemovedDuringNotification) {
    LODGroup& first = House(8);
    const Ref<LODGroup> second = House(9);
    const LODGroup* third = nullptr;
    // Runs while the manager hands out results: one group of the same selection disappears and a
    // new one comes in, which has to wait for the next selection.
    first.GetComponent<VJMLoaderGroup>()->callback = [&] {
        GameObject::DestroyImmediate(&second->Owner());
        third = &House(10);
    };
    app.Frame();
    EXPECT_FALSE(second);
    EXPECT_EQ(third->m_CurrentLOD, -1);
    Wait();
    EXPECT_EQ(third->m_CurrentLOD, 0);
}

TEST_F(LODGroupManagerTest, LevelsCanBePartOfTheScene) {
    GameObject& house = GameObject::Create("House");
    // Switched off during the setup, so the group starts with its bounds and levels in place.
    house.SetActive(false);
    house.GetTransform().SetPosition({0, 0, 50});
    auto& group = house.AddComponent<LODGroup>();
    const Ref<engine::Renderer> fine =
        GameObject::Create("Fine", house.GetTransform()).AddComponent<engine::MeshRenderer>();
    const Ref<engine::Renderer> coarse =
        GameObject::Create("Coarse", house.GetTransform()).AddComponent<engine::MeshRenderer>();
    group.m_Bounds.size = 10;
    group.m_LODs = {{.screenRelativeTransitionHeight = 0.5f, .m_Renderers = {fine}},
                    {.screenRelativeTransitionHeight = 0.05f, .m_Renderers = {coarse}}};
    house.SetActive(true);
    EXPECT_FALSE(fine->IsEnabled() || coarse->IsEnabled());
    Wait();
    EXPECT_TRUE(!fine->IsEnabled() && coarse->IsEnabled());
    camera->GetTransform().SetPosition({0, 0, 45});
    Wait();
    EXPECT_TRUE(fine->IsEnabled() && !coarse->IsEnabled());

    engine::LuaEnvironment scripts;
    scripts.Global()->Set("group", Value(&group));
    // Lua counts from 1, so this is the finest level. It now asks for 2 screen heights while the
    // house covers 1, which leaves the coarse one.
    scripts.DoString(R"(
        local levels = group.m_LODs
        levels[1].screenRelativeTransitionHeight = 2
        group.m_LODs = levels
        group:SetLODs({})  -- changes nothing)");
    Wait();
    EXPECT_TRUE(!fine->IsEnabled() && coarse->IsEnabled()) << "the still camera sees the change too";
}

}  // namespace
}  // namespace rail::LODGroupIJob
