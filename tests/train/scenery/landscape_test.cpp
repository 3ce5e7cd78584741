/*
 * Checks the scenery that scrolls past a home, the boards that change their pictures and the
 * creatures that wander. The Landscape fixture registers tables and a home, then builds group
 * 70400001, whose sky and near layers the tests read directly. The view ends at 120, which is 20
 * beyond the home, and the near layer has to stay filled up to there while its pieces move left
 * and are reused. The last two tests build a world of their own.
 */
#include <gtest/gtest.h>

#include "engine/math/random.h"
#include "engine/particles/particle_system.h"
#include "engine/render/mesh_renderer.h"
#include "engine/render/picture_file.h"
#include "tests/train/train_world.h"
#include "train/scenery/ad_board_view.h"
#include "train/scenery/auto_pathfinding.h"
#include "train/scenery/home_scene_manager.h"
#include "train/world/home_peers.h"

namespace rail::train {
namespace {

// A home 100 long, whose camera sees 20 to each side.
class LongHome final : public ManagerBase, public HomeExtent, public InnerCamera {
public:
    float GetTotalRoomSize() const override { return 100; }
    // The home is its own camera. The getter is const but the pointer it returns is not, hence the
    // cast.
    InnerCamera* RoomCamera() const override { return const_cast<LongHome*>(this); }
    bool IsMoving() const override { return false; }
    float HalfViewWidthAt(float) override { return 20; }
};

class Landscape : public testing::Test {
protected:
    // Tables and home come before InitEnvironment, which fills the layers at once. Group 70400002
    // is for the test of a layer that can't be filled: its one scene has no parts and a space of
    // 0, so it adds no width.
    Landscape() {
        world.Table("HomeTrainFactory", tables::HomeTrainFactory, R"(
            <item id="70200001" idCN="hill"><mod>火车场景零件</mod><path>Land/Hill</path></item>
            <item id="70200002" idCN="wall"><mod>火车场景零件</mod><threeDPath>Land/Wall</threeDPath></item>)");
        world.Table("HomeTrainSceneFactory", tables::HomeTrainSceneFactory, R"(
            <item id="70300001" idCN="hills"><mod>火车场景</mod>
                <parts><_item><fid>70200001</fid><x>0</x><size>500</size></_item></parts></item>
            <item id="70300002" idCN="walls"><mod>火车场景</mod><space>1</space><spaceMax>3</spaceMax>
                <parts><_item><fid>70200002</fid><x>7</x></_item></parts></item>
            <item id="70300003" idCN="nothing"><mod>火车场景</mod><space>0</space></item>)");
        world.Table("HomeTrainSceneGroupFactory", tables::HomeTrainSceneGroupFactory, R"(
            <item id="70400001" idCN="country"><mod>火车场景组</mod><skyGroupZ>80</skyGroupZ>
                <skyGroup><_item><id>70300001</id></_item></skyGroup>
                <nearGroup><_item><id>70300002</id></_item></nearGroup></item>
            <item id="70400002" idCN="void"><mod>火车场景组</mod><farGroup><_item><id>70300003</id></_item></farGroup></item>)");
        world.Add<LongHome>();
        scenery.sceneTran = world.Place("Outside").GetTransform();
        scenery.InitEnvironment(70400001, true);
    }

    // Layers are found by index, 0 for the sky and 6 for the near one, although a near piece
    // carries 7 as its layer.
    const HomeTrainSceneGroup::Layer& Sky() const { return scenery.group->Layers()[0]; }
    const HomeTrainSceneGroup::Layer& Near() const { return scenery.group->Layers()[6]; }

    TrainWorld world{
        {{"Land/Hill.png", EncodePng(engine::Texture2D(8, 8))}, {"Land/Wall.prefab", BoxModel("Wall", 4, 1, 1)}}};
    // Declared after world, since its initializer uses world.
    HomeSceneManager& scenery = world.Add<HomeSceneManager>();
};

TEST_F(Landscape, StartsWithEvenGapsAcrossTheView) {
    ASSERT_EQ(Sky().shown.size(), 3u);
    EXPECT_EQ(Sky().shown[0]->obj->GetTransform().Position(), (engine::Vector3{0, 0, 80}));
    EXPECT_FLOAT_EQ(Sky().shown[2]->GetRightPosX(), 120);
    // A wall is 4 wide with its centre 7 from the root, so root and wall span 9. With the smaller
    // gap of 1, a piece starts every 10, and 15 pieces from -29 end at -29 + 140 + 9 = 120.
    ASSERT_EQ(Near().shown.size(), 15u);
    EXPECT_EQ(Near().shown[0]->GetLeftPosX(), -29) << "the extent includes the root";
    EXPECT_EQ(Near().shown[0]->layer, 7);
}

TEST_F(Landscape, ScrollsByLayerAndReusesWhatHasPassed) {
    scenery.group->ChangeSpeed(50);
    world.app.Frames(60);
    // The tolerance is a little more than the 0.05 that the sky moves in one of the 60 frames.
    EXPECT_NEAR(Sky().shown[0]->obj->GetTransform().Position().x, -3, 0.06);
    for (int frame = 0; frame < 600; ++frame) {
        world.app.Frame();
        ASSERT_GE(Near().shown.back()->GetRightPosX(), 120) << "the end of the view";
    }
    // The near layer moves at 30 times the given speed, so 50 makes 1500 a second or 25 in a
    // frame. Divided by a span of 9 and a mean gap of 2, that is about 2.3 walls, or some 1360 in
    // 600 frames. Fewer than 115 scenes can only serve them by being reused.
    EXPECT_LT(Near().scenes.size(), 115u) << "2.3 walls pass in each step";
}

TEST_F(Landscape, EasesToAStopUnlessTheTrainSpeedsUpAgain) {
    scenery.group->ChangeSpeed(1);
    scenery.TweenStopScene(1);
    world.app.Frames(30);
    EXPECT_GT(Near().speed, 0);
    EXPECT_LT(Near().speed, 30);
    scenery.group->ChangeSpeed(2);
    // The stop was due within a second, so a speed of 60 after these frames shows that the new
    // speed cancelled it.
    world.app.Frames(60);
    EXPECT_FLOAT_EQ(Near().speed, 60);
    scenery.group->ChangeSpeed(-1);
    // A negative speed stops the layer at once instead of running it backwards.
    EXPECT_EQ(Near().speed, 0);
}

TEST_F(Landscape, ALayerThatCannotBeFilledThrows) {
    EXPECT_THROW(scenery.InitEnvironment(70400002, true), InvalidOperationException);
    // Destroyed objects leave at the end of a frame, so one passes before the count. The pieces
    // that the fixture built must be gone as well.
    world.app.Frame();
    EXPECT_EQ(scenery.sceneTran->ChildCount(), 0);
}

TEST_F(Landscape, IsReleasedWithTheHomesScene) {
    engine::GameObject::DestroyImmediate(&scenery.sceneTran->Owner());
    world.app.Frame();
    EXPECT_FALSE(world.Holds("land"));
    EXPECT_EQ(world.said, "");
}

TEST(AdBoards, CycleThroughTheirPicturesOnceTheMeshIsThere) {
    const std::string picture = EncodePng(engine::Texture2D(1, 1));
    TrainWorld world({{"Ads/Tea.png", picture}, {"Ads/Soap.png", picture}, {"Ads/Hats.png", picture}});
    world.Table("ListFactory", tables::ListFactory, R"(<item id="80300001" idCN="ads"><mod>场景广告列表</mod><adList>
        <_item><imageURL>Ads/Tea</imageURL></_item><_item><imageURL>Ads/Soap</imageURL></_item></adList></item>)");
    auto& board = world.Place("Board").AddComponent<AdBoardView>();
    board.caId = 80300001;
    auto& sparks = world.Place("Sparks", {}, &board.Owner()).AddComponent<engine::ParticleSystemRenderer>();
    sparks.SetSharedMaterial(MakeShared<engine::Material>());
    world.app.Frames(100);
    // Without a mesh to paint, 100 frames leave the list empty.
    EXPECT_TRUE(board.imgList.empty());

    auto& face = board.Owner().AddComponent<engine::MeshRenderer>();
    face.SetSharedMaterial(MakeShared<engine::Material>());
    board.OnVJMLoaded();
    board.AddImg("Ads/Hats", 9);
    board.AddImg("Ads/Missing", 9);
    // A picture stays for 60 frames; the board is looked at one frame before the turn and the
    // sparks on it. Ads/Missing has no source, so the cycle goes from Hats straight back to Tea.
    for (const char* shown : {"Tea", "Soap", "Hats", "Tea"}) {
        world.app.Frames(59);
        EXPECT_EQ(face.SharedMaterial()->MainTexture()->name, shown);
        world.app.Frame();
        EXPECT_EQ(sparks.SharedMaterial()->GetTexture("_TexA")->name, shown);
    }
    board.ResetImgList();
    // The reset drops what AddImg added and leaves the two pictures of the table.
    EXPECT_EQ(board.imgList.size(), 2u);
}

TEST(WanderingCreatures, MoveAboutAndStayNearTheirStart) {
    TrainWorld world;
    // A fixed seed gives the same walk in each run, so the bounds below can't fail by chance.
    engine::Random::Seed(1);
    const engine::Vector3 start{500, 7, 0};
    auto& creature = world.Place("Deer", start).AddComponent<AutoPathfinding>();
    creature.maxTime = 2;
    float farthest = 0;
    for (int frame = 0; frame < 20000; ++frame) {
        world.app.Frame();
        // The largest distance is kept, since the creature may be back near its start in the last
        // frame.
        farthest = std::max(farthest, Distance(creature.GetTransform().Position(), start));
    }
    EXPECT_GT(farthest, 5);
    EXPECT_LT(farthest, 25);
    EXPECT_EQ(creature.GetTransform().Position().y, 7);
}

}  // namespace
}  // namespace rail::train
