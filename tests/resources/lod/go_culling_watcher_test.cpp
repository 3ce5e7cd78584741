/*
 * Moves objects and the camera about and checks which objects a culling watcher switches off. The
 * limit is the view distance from the settings plus an offset of the object. A pass over the
 * objects is spread over several fixed updates, so a test must run enough of them before it looks.
 * The watcher brings back what it hid itself and leaves alone what somebody else hid.
 */
#include "resources/lod/go_culling_watcher.h"

#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "core/settings/game_setting.h"
#include "engine/render/camera.h"
#include "engine/render/mesh_renderer.h"
#include "engine/scene/transform.h"
#include "engine/testing/headless_app.h"
#include "resources/lod/display_manager.h"

namespace rail {
namespace {

using engine::GameObject;

class GOCullingWatcherTest : public testing::Test {
protected:
    GOCullingWatcherTest() { GameSetting::Instance().currentVisualFarNum = 1000; }

    GameObject& At(float x, float y = 0) {
        GameObject& object = GameObject::Create("Tree");
        object.GetTransform().SetPosition({x, y, 0});
        return object;
    }
    int Active() const {
        return static_cast<int>(
            std::ranges::count_if(watcher.Watchees(), [](const auto& w) { return w.go->IsActiveSelf(); }));
    }

    engine::HeadlessApp app;
    engine::Camera& camera = GameObject::Create("Camera").AddComponent<engine::Camera>();
    GOCullingWatcher watcher{"crunk100_100", camera};
};

TEST_F(GOCullingWatcherTest, HidesWhatIsBeyondTheViewDistanceAndItsOwnOffset) {
    GameObject& tree = At(0);
    watcher.AddGO(tree, {.enableDisOffset = 50});
    struct Case {
        float x, y;
        bool isActive;
    };
    // The limit is 1000 + 50. At exactly 1050 the object keeps the state it had, hidden or shown,
    // and a height of 5000 doesn't count as distance.
    constexpr Case way[] = {{1051, 0, false}, {1050, 0, false}, {1049, 5000, true}, {1050, 0, true}, {-1051, 0, false}};
    for (const Case& c : way) {
        SCOPED_TRACE(c.x);
        tree.GetTransform().SetPosition({c.x, c.y, 0});
        watcher.FixedUpdate();
        // Two steps, because a check takes place on every other one.
        watcher.FixedUpdate();
        EXPECT_EQ(tree.IsActiveSelf(), c.isActive);
    }
}

TEST_F(GOCullingWatcherTest, WhatItsOwnerHidesStaysHidden) {
    DisplayManager display;
    GOCullingWatcher& culling = display.AddWatcher(camera, "map");
    GameObject &near = At(0), &far = At(9999);
    for (GameObject* object : {&near, &far}) culling.AddGO(*object, {.enableDisOffset = 0});
    const auto move = [&](float x) {
        camera.GetTransform().SetPosition({x, 0, 0});
        for (int step = 0; step < 2; ++step) display.FixedUpdate();
        return std::pair(near.IsActiveSelf(), far.IsActiveSelf());
    };
    EXPECT_EQ(move(0), std::pair(true, false));
    near.SetActive(false);
    // near was hidden directly and far is hidden through the manager; neither may reappear by
    // coming into range.
    display.SetActive(far, false);
    EXPECT_EQ(move(9999), std::pair(false, false));
    EXPECT_EQ(move(0), std::pair(false, false));
    // Takes effect later: far is 9999 away now and appears once the camera gets there.
    display.SetActive(far, true);
    EXPECT_EQ(move(0), std::pair(false, false)) << "it is out of range";
    EXPECT_EQ(move(9999), std::pair(false, true));
}

TEST_F(GOCullingWatcherTest, ChecksAFewObjectsEverySecondStep) {
    for (int i = 0; i < 10; ++i) watcher.AddGO(At(9999), {.enableDisOffset = 0});
    watcher.startIterationSpeed = 4;
    watcher.iterationSpeed = 1;
    std::vector<int> active;
    for (int step = 0; step < 6; ++step) {
        watcher.FixedUpdate();
        active.push_back(Active());
    }
    // Steps 1, 3 and 5 check 4, 4 and the remaining 2 of the ten objects: 10 - 4 = 6, 6 - 4 = 2,
    // then 0.
    EXPECT_EQ(active, (std::vector{6, 6, 2, 2, 0, 0}));

    camera.GetTransform().SetPosition({9999, 0, 0});  // after the first pass it checks fewer per update
    // iterationSpeed applies now, so a single object comes back although all ten are in range.
    watcher.FixedUpdate();
    EXPECT_EQ(Active(), 1);
}

TEST_F(GOCullingWatcherTest, AnOffsetThatIsntGivenComesFromTheRenderer) {
    GameObject& house = At(0);
    house.AddComponent<engine::MeshFilter>().sharedMesh = MakeShared<engine::Mesh>();
    house.GetComponent<engine::MeshFilter>()->sharedMesh->SetBounds({{}, {3, 10, 4}});
    house.AddComponent<engine::MeshRenderer>();
    watcher.AddGO(house, {});
    watcher.AddGO(At(0), {});
    // Half of the largest side: 10 / 2 = 5. The object without a renderer gets 1000 instead.
    EXPECT_EQ(watcher.Watchees()[0].enableDis, 5);
    EXPECT_EQ(watcher.Watchees()[1].enableDis, 1000);
    EXPECT_THROW(watcher.AddGO(house, {.checkDuplicateFirst = true}), Exception);
}

TEST_F(GOCullingWatcherTest, WatchesTheTopmostObjectsThatPassTheFilter) {
    GameObject& root = At(0);
    GameObject& street = GameObject::Create("Street", root.GetTransform());
    GameObject& lamp = GameObject::Create("Lamp", street.GetTransform());
    GameObject::Create("Lamp", lamp.GetTransform());
    GameObject::Create("Lamp", root.GetTransform());
    const auto isLamp = [](const GameObject& object) { return object.name == "Lamp"; };
    watcher.AddGORecursive(root, isLamp, false, {});
    EXPECT_EQ(watcher.Watchees().size(), 0);
    watcher.AddGORecursive(root, isLamp, true, {});
    // The lamp inside a lamp isn't watched, since it vanishes with its parent; that leaves the one
    // in the street and the one under the root.
    ASSERT_EQ(watcher.Watchees().size(), 2);
    EXPECT_EQ(watcher.Watchees()[0].go, &lamp);
}

}  // namespace
}  // namespace rail
