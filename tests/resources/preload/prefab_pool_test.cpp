/*
 * Follows one pool of two prefab instances from creation to disposal, watching both the scene
 * objects and the bundle they came from. The instances wait as children of an object named after
 * the prefab, and the pool itself keeps the bundle loaded.
 */
#include "resources/preload/prefab_pool.h"

#include <gtest/gtest.h>

#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "tests/resources/packed_game.h"

namespace rail {
namespace {

using engine::GameObject;

TEST(PrefabPool, ReusesIdleInstancesFirst) {
    PackedGame game("", {{"Train/Coach.prefab", R"({"name": "Coach", "active": false})"}});
    auto pool = std::make_unique<PrefabPool>("Train/Coach", 2);
    engine::Transform& idle = GameObject::Find("PrefabPool_Coach")->GetTransform();
    EXPECT_EQ(idle.ChildCount(), 2);

    GameObject& train = GameObject::Create("Train");
    GameObject* first = pool->Get(&train.GetTransform());
    EXPECT_EQ(first, &idle.GetChild(0).Owner());
    EXPECT_TRUE(first->IsActiveSelf());
    // Recycling puts the instance behind the other idle one, so the next two calls return that one
    // and then this one.
    pool->Recycle(*first, true);
    pool->Recycle(*first, true);  // doesn't add it again
    EXPECT_FALSE(first->IsActiveSelf());
    GameObject* second = pool->Get(&train.GetTransform());
    EXPECT_NE(second, first) << "that one is last in the row";
    EXPECT_EQ(pool->Get(&train.GetTransform()), first);
    // Both prepared instances are out, so this one is made anew.
    const Ref<GameObject> third = pool->Get(&train.GetTransform());
    EXPECT_EQ(third->GetTransform().Parent(), &train.GetTransform());

    game.Collect();
    EXPECT_TRUE(game.IsLoaded("train.asset")) << "the pool is its key";
    pool->Dispose();
    EXPECT_EQ(GameObject::Find("PrefabPool_Coach"), nullptr);
    EXPECT_EQ(pool->Get(nullptr), nullptr);
    pool->Recycle(*third, false);
    game.app.Frames(2);
    EXPECT_FALSE(third) << "nobody waits for it any more";
    // The bundle can be collected only once its key, the pool object, is gone.
    pool = nullptr;
    game.Collect();
    EXPECT_FALSE(game.IsLoaded("train.asset"));
}

}  // namespace
}  // namespace rail
