/*
 * Runs HomeTrainManager in a small world of tables, prefabs and script globals, and checks the
 * coaches it builds: the model picked by cleanliness, their places, weapons, lamps and taps, and
 * how the train is lent and slid. The fixture fills the tables and scripts before the manager
 * starts. Tests then change the Lua globals `clean` and `weapons`, ask for a reload, and read the
 * result from the skins, the children of `root` and the asset bundles still held.
 */
#include <gtest/gtest.h>

#include "base/text/number_text.h"
#include "engine/physics/physics.h"
#include "engine/render/camera.h"
#include "engine/render/mesh_renderer.h"
#include "engine/scene/layers.h"
#include "engine/testing/pointer_script.h"
#include "engine/ui/event_system.h"
#include "tests/train/train_world.h"
#include "train/bodies/home_train_manager.h"

namespace rail::train {
namespace {

// `bare` has a row without dirty skins and `lost` names a prefab that the world's assets lack, so
// both serve as skins that fail to load.
constexpr int coach = 70500001, wagon = 70500002, bare = 70500003, lost = 70500004;

class Coaches : public testing::Test {
protected:
    Coaches() {
        world.Table("HomeCoachSkinFactory", tables::HomeCoachSkinFactory, R"(
            <item id="70500001" idCN="coach"><mod>默认</mod>
                <skinSize>20</skinSize><leftPointX>0.5</leftPointX><rightPointX>-0.5</rightPointX>
                <dirtySkins>
                    <_item><dirtyPercent>0.25</dirtyPercent><path>Coach/Muddy</path></_item>
                    <_item><dirtyPercent>0.4</dirtyPercent></_item>
                    <_item><dirtyPercent>0.5</dirtyPercent><path>Coach/Dusty</path></_item>
                    <_item><dirtyPercent>1</dirtyPercent><path>Coach/Clean</path></_item></dirtySkins>
                <glassNames><_item><name>Window</name></_item></glassNames>
                <homeWeaponPosList><_item><y>3</y></_item><_item><z>9</z></_item></homeWeaponPosList></item>
            <item id="70500002" idCN="wagon"><mod>默认</mod><skinSize>10</skinSize>
                <dirtySkins><_item><path>Coach/Dusty</path></_item></dirtySkins></item>
            <item id="70500003" idCN="bare"><mod>默认</mod></item>
            <item id="70500004" idCN="lost"><mod>默认</mod>
                <dirtySkins><_item><path>Coach/Lost</path></_item></dirtySkins></item>)");
        // The mount names no model. Only the ram brings in the weapon bundle, which lets a test
        // tell from that bundle whether the ram is gone.
        world.Table("HomeWeaponFactory", tables::HomeWeaponFactory, R"(
            <item id="83100001" idCN="mount"><mod>车厢武器</mod></item>
            <item id="83100002" idCN="ram"><mod>车厢撞角</mod><cannonModel>Weapon/Ram</cannonModel></item>)");
        // The functions read `clean` and `weapons` when they are called, so a test can assign new
        // values at any time without defining them again.
        world.Lua(R"(
            clean, weapons = 1, {}
            PlayerData = {GetIndexCoachWeapon = function() return weapons end}
            Train = {GetStrikePower = function() return 7 end}
            PosClickHandler = {
                GetCoachDirtyPercent = function() return clean end,
                IsStopCarriage = function(id) return id == 70500002 end,
                ClickCoach = function(index) clicked = index end})");
        train.trainTran = root;
        train.Start();
    }

    // The reference is kept across ReloadTrains() by the cleanliness test, so a reload has to
    // change the skin in place and not replace the object.
    HomeCoachSkin& Load(int id) {
        train.LoadTrains({id}, 0, false);
        return *train.trains.back();
    }
    float X(int index) const { return train.GetTrainByIndex(index)->view->GetTransform().Position().x; }

    TrainWorld world{{{"Coach/Muddy.prefab", R"({"name": "Muddy"})"},
                      {"Coach/Dusty.prefab", BoxModel("Dusty", 3, 4, 10)},
                      {"Coach/Clean.prefab", BoxModel("Clean", 3, 4, 20, R"({"name": "Fog", "active": false},
                          {"name": "Window", "components": [{"class": "Engine.MeshRenderer",
                                                             "sharedMaterials": [{"asset": "Glass.mat"}]}]})")},
                      {"Coach/Glass.mat", "{}"},
                      {"Weapon/Ram.prefab", R"({"name": "Ram"})"},
                      {"Lamp/Beam.prefab", R"({"name": "Beam"})"}}};
    // Members are built in the order of declaration: the assets exist before the manager is added,
    // and the constructor's body, which uses `train` and `root`, runs last.
    HomeTrainManager& train = world.Add<HomeTrainManager>();
    engine::Transform& root = world.Place("Train").GetTransform();
};

// The state is the one-based place of the first entry whose bound is above the cleanliness. For
// 0.3 the entry at 0.4 has no path and is passed over, which gives Dusty and 3. A bound must be
// exceeded, so 0.5 moves on to Clean and 4. Nothing exceeds 1: the last model is shown and the
// state is 0.
TEST_F(Coaches, TheFirstSkinWhoseBoundExceedsTheCleanlinessIsShown) {
    const struct {
        const char* cleanliness;
        const char* model;
        int state;
    } cases[] = {
        {"0", "Coach/Muddy", 1}, {"0.3", "Coach/Dusty", 3}, {"0.5", "Coach/Clean", 4}, {"1", "Coach/Clean", 0}};
    const HomeCoachSkin& skin = Load(coach);
    for (const auto& c : cases) {
        world.Lua(std::string("clean = ") + c.cleanliness);
        train.ReloadTrains();
        // A frame passes before the children are counted, and by then the previous model must have
        // left `root`.
        world.app.Frame();
        EXPECT_EQ(skin.resPath, c.model) << c.cleanliness;
        EXPECT_EQ(train.GetCoachSkinState(), c.state) << c.cleanliness;
        EXPECT_EQ(skin.view->layer, engine::Layers::Find("BGTrain"));
        EXPECT_EQ(root.ChildCount(), 1);
    }
}

TEST_F(Coaches, StandCouplingToCouplingAndNumberTheirRooms) {
    train.LoadTrains({coach, wagon, coach}, 2, false);
    EXPECT_EQ(train.trains.back()->GetPosition(), (engine::Vector3{0, 2, 0}));
    // Half of 20, the left coupling's 0.5 and half of 10 put the wagon at -15.5. The next coach is
    // 5 + 10 further on, less the 0.5 of its right coupling, hence -30. Its own left end is then
    // -30 - 10 - 0.5 = -40.5.
    EXPECT_EQ(X(1), -15.5f);
    EXPECT_EQ(X(2), -30);
    EXPECT_EQ(train.trainLeftX, -40.5f);
    EXPECT_EQ(train.trainRightX, 10);
    // The script calls the wagon a stop carriage, so it gets no room number and the coach after it
    // is 1, not 2.
    EXPECT_EQ(train.GetTrainByIndex(1)->InnerIndex, -1);
    EXPECT_EQ(train.GetTrainByIndex(2)->InnerIndex, 1);
    EXPECT_EQ(train.GetTrainByIndex(3), nullptr);

    train.LoadTrains({}, 0, false);
    EXPECT_EQ(train.trainLeftX, 0);
    EXPECT_EQ(train.GetCoachSkinState(), 0);
}

TEST_F(Coaches, ABadSkinThrowsAndTheNextTrainLoads) {
    // The three ids fail for different reasons: no dirty skins, a missing prefab and no table row.
    // The good coach behind each must not leave a model under `root` either, as the count below
    // shows.
    for (const int id : {bare, lost, 70500009}) EXPECT_THROW(train.LoadTrains({id, coach}, 0, false), Exception) << id;
    Load(coach);
    world.app.Frames(2);
    EXPECT_EQ(root.ChildCount(), 1);
}

TEST_F(Coaches, WeaponsTakeTheirSlotsAndARemovedRamIsGone) {
    world.Lua("weapons = {83100001, 83100002, 83100002}");
    HomeCoachSkin& skin = Load(coach);
    // The script lists three weapons, but the third has no entry in homeWeaponPosList and is
    // dropped.
    ASSERT_EQ(skin.weaponList.size(), 2u) << "the coach has two slots";
    EXPECT_EQ(skin.weaponList[0]->view->GetTransform().LocalPosition(), (engine::Vector3{0, 3, 0}));
    EXPECT_EQ(skin.Strike(), skin.weaponList[1].Get());
    skin.Strike()->SetUid("u");
    EXPECT_EQ(skin.Strike()->Power(), 7);

    world.Lua("weapons = {83100002}");
    // Only slot 1 is read again, and the script's list now has nothing there. The mount stays in
    // slot 0 although the script's first entry has become the ram, so no ram is left to strike
    // with.
    skin.ReloadWeapon(1);
    EXPECT_EQ(skin.Strike(), nullptr);
    EXPECT_EQ(skin.weaponList.size(), 1u);
    EXPECT_FALSE(world.Holds("weapon"));
}

TEST_F(Coaches, AGunTurnsToItsTarget) {
    world.Lua("weapons = {83100001}");
    HomeCoachSkin& skin = Load(coach);
    HomeWeapon& gun = *skin.weaponList[0];
    gun.isGun = true;
    gun.rotateXTran = gun.rotateYTran = world.Place("Turret", {}, gun.view.Get()).GetTransform();
    gun.rotateYTran->SetLocalRotation({});
    // The target is at the height of the gun's slot, 3, and straight ahead in z, so turning about
    // y is enough to face it.
    train.SetTarget(&world.Place("Monster", {0, 3, 50}));
    // This frame leaves a delta time of 0.25 s, which the direct Update() calls below reuse. Four
    // of them are one second, or 45 degrees.
    world.app.Frame(0.25);
    for (int i = 0; i < 4; ++i) skin.Update();
    EXPECT_NEAR(gun.rotateYTran->LocalEulerAngles().y, 45, 0.1);
    for (int i = 0; i < 9; ++i) skin.Update();
    EXPECT_NEAR(gun.rotateYTran->Forward().z, 1, 1e-3);
}

TEST_F(Coaches, LightsAndFogSwitchAndAreReleasedWithTheCoach) {
    HomeCoachSkin& skin = Load(coach);
    const engine::Transform& model = skin.view->GetTransform();
    skin.lightEffect = "Lamp/Beam";
    // Switching off a lamp that was never lit must not create it: the model keeps its two
    // children, Fog and Window. Lighting it twice adds one child, not two.
    skin.SetLight(false);
    EXPECT_EQ(model.ChildCount(), 2);
    skin.SetLight(true);
    skin.SetLight(true);
    EXPECT_EQ(model.ChildCount(), 3);
    train.AllTrainBreakDown();
    EXPECT_TRUE(model.Find("Fog")->Owner().IsActiveSelf());
    train.AllTrainShowLight(true);
    EXPECT_TRUE(
        model.Find("Window")->GetComponent<engine::MeshRenderer>()->SharedMaterial()->IsKeywordEnabled("_EMISSION"));

    world.resources().ReleaseSoftKeys();
    EXPECT_TRUE(world.Holds("coach")) << "a scene change keeps the model";
    train.ClearTrain();
    EXPECT_FALSE(world.Holds("lamp"));
    EXPECT_FALSE(world.Holds("coach"));
}

TEST_F(Coaches, ATapOnACoachReachesTheScripts) {
    world.Place("Events").AddComponent<engine::EventSystem>();
    auto& camera = world.Place("Camera", {0, 0, -50}).AddComponent<engine::Camera>();
    camera.Owner().AddComponent<engine::PhysicsRaycaster>();
    train.LoadTrains({coach, wagon}, 0, true);
    const auto tap = [&](float x) {
        // Resetting the global before each click keeps the answer of an earlier tap from passing
        // for a new one.
        world.Lua("clicked = 'none'");
        engine::PointerScript().Click(ToVector2(camera.WorldToScreenPoint({x, 0, -1.5f})));
        return world.Lua("return tostring(clicked)");
    };
    EXPECT_EQ(tap(9), "0");
    EXPECT_EQ(tap(-19), "1");
    // The first coach is 20 long and centred on 0, so it ends at 10 and a tap at 11 misses.
    EXPECT_EQ(tap(11), "none");
    train.EnabledCoachSkinClick(false);
    EXPECT_EQ(tap(9), "none");
}

TEST_F(Coaches, ATrainThatIsLentTwiceStillComesHome) {
    Load(coach);
    train.SetTrainParent(world.Place("Works", {100, 0, 0}).GetTransform());
    // The second loan must not record Works as the home to return to, or ResetParent() would leave
    // the coach at 100.
    train.SetTrainParent(world.Place("Yard", {200, 0, 0}).GetTransform());
    EXPECT_EQ(X(0), 200);
    train.ResetParent();
    EXPECT_EQ(X(0), 0);
    EXPECT_FALSE(train.isOtherUse);
}

TEST_F(Coaches, ASlideWaitsSpeedsUpEndsAndReturns) {
    std::string story;
    train.MoveTrain(
        1, 0.25f, 0.125f, 0.04f, [&] { story += "start "; }, [&] { story += "end "; });
    for (int step = 0; step < 10; ++step) {
        world.app.Step();
        story += ToText(root.LocalPosition().x) + " ";
    }
    // Two steps pass in the delay. The speed then grows by 0.25 a step up to 1, so the positions
    // rise by 0.25, 0.5, 0.75 and then 1. The end is called inside the step that reaches 4.5, and
    // the next one finds the train back at 0.
    EXPECT_EQ(story, "0 0 start 0.25 0.75 1.5 2.5 3.5 end 4.5 0 0 ");
}

TEST_F(Coaches, ASlideLeavesNoTrainBesideItsPlace) {
    std::string story;
    const auto slide = [&](const char* name) {
        train.MoveTrain(1, 1, 0.25f, 0, {}, [&story, name] { story += name; });
        // Five steps are too few to finish the slide, so each call leaves it under way for the
        // next action to interrupt.
        for (int step = 0; step < 5; ++step) world.app.Step();
        EXPECT_NE(root.LocalPosition().x, 0);
    };
    slide("replaced ");
    slide("cut short ");
    Load(coach);
    EXPECT_EQ(root.LocalPosition().x, 0);
    world.app.Step();
    // Both interrupted slides still report their end, once each and in order, so a caller waiting
    // for the callback is not left hanging.
    EXPECT_EQ(story, "replaced cut short ");

    slide("finished ");
    engine::Transform& works = world.Place("Works", {100, 0, 0}).GetTransform();
    // The train is lent in mid-slide. What is left of the slide must not move the new parent, nor
    // leave `root` displaced once the train is home.
    train.SetTrainParent(works);
    for (int step = 0; step < 30; ++step) world.app.Step();
    EXPECT_EQ(works.Position().x, 100);
    train.ResetParent();
    for (int step = 0; step < 30; ++step) world.app.Step();
    EXPECT_EQ(root.LocalPosition().x, 0);
    EXPECT_TRUE(story.ends_with("finished ")) << story;
}

}  // namespace
}  // namespace rail::train
