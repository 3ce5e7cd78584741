/*
 * Checks the creatures kept in furniture: adding and removing them, their places, the camera test
 * and the swimming of fish. `WithTanks` supplies prefabs and table rows as text, and the fixture
 * registers the creature table and starts the keeper before it builds the rooms. Each test places
 * one piece under the ufid "1", which later calls name. Creatures are read from the piece's
 * `viewPart.lstCreatures`, which empties while the piece is out of sight, so the camera's position
 * matters.
 */
#include <gtest/gtest.h>

#include "engine/math/random.h"
#include "engine/skeleton/skeleton_animation.h"
#include "home/creatures/home_creature_manager.h"
#include "home/creatures/home_fish.h"
#include "tests/home/home_game.h"

namespace rail::home {
namespace {

using engine::Vector3;

constexpr int snail = 70800001, fern = 70800002, restlessFish = 70800003, lazyFish = 70800004, lostSnail = 70800005;
constexpr int fishTank = 81300030, terrarium = 81300031;

HomeGame::More WithTanks() {
    HomeGame::More more;
    const auto wall = [](std::string_view position, std::string_view size) {
        return Format(R"({{"name": "Wall", "components": [{{"class": "Engine.Transform", "localPosition": {0}}},
                          {{"class": "Engine.BoxCollider", "size": {1}}}]}})",
                      position, size);
    };
    // Six colliders, each 0.2 thick, enclose the mesh's box from (-1, 0, -1) to (1, 2, 1). The
    // wall at x = -1.1 reaches 0.1 to each side, so its inner face lies at -1. The fish tests rely
    // on this inner space.
    more.sources["Tank.prefab"] = R"({"name": "Tank", "components": [{"class": "Engine.MeshRenderer"},
        {"class": "Engine.MeshFilter", "sharedMesh": {"class": "Engine.Mesh", "vertices": [[-1, 0, -1], [1, 2, 1]]}}],
        "children": [)" + wall("[-1.1, 1, 0]", "[0.2, 2, 2]") +
                                  "," + wall("[1.1, 1, 0]", "[0.2, 2, 2]") + "," + wall("[0, 1, -1.1]", "[2, 2, 0.2]") +
                                  "," + wall("[0, 1, 1.1]", "[2, 2, 0.2]") + "," + wall("[0, -0.1, 0]", "[2, 0.2, 2]") +
                                  "," + wall("[0, 2.1, 0]", "[2, 0.2, 2]") + "]}";
    more.sources["Fish.prefab"] = R"({"name": "Fish", "components": [{"class": "Engine.MeshRenderer"},
        {"class": "Engine.MeshFilter",
         "sharedMesh": {"class": "Engine.Mesh", "vertices": [[-0.05, -0.05, -0.15], [0.05, 0.05, 0.15]]}},
        {"class": "Engine.CapsuleCollider", "radius": 0.05, "height": 0.3, "direction": 2}]})";
    more.sources["Figure.asset"] = R"({"class": "Engine.SkeletonData", "bones": [{"name": "root", "parent": ""}],
        "motions": [{"name": "sway", "length": 1}]})";
    more.furniture = HomeGame::Row(fishTank, "基础家具", HomeGame::Columns("defaultSkin=90400030 x=2 z=2 y=2")) +
                     HomeGame::Row(terrarium, "基础家具", HomeGame::Columns("defaultSkin=90400031 x=2 z=2 y=2"));
    const std::string model = HomeGame::Columns("furHeight=2") + HomeGame::List("resList", {"resPath=Tank"});
    // Both skins share one model, but the terrarium's also lists three places, at x = 1, 2 and 3.
    more.skins = HomeGame::Row(90400030, "基础皮肤", model) +
                 HomeGame::Row(90400031, "基础皮肤", model + HomeGame::List("creaturePosList", {"x=1", "x=2", "x=3"}));
    return more;
}

class Creatures : public testing::Test, public HomeGame {
protected:
    // The seed makes the random swimming repeat from run to run. `waitProbability` is 0 for one
    // fish and above 1 for the other, so one keeps swimming and the other stays put until
    // startled.
    Creatures() : HomeGame(WithTanks()) {
        engine::Random::Seed(7);
        ui::MediaGame::AddTable("HomeCreatureFactory", Make<FactoryBase>(&tables::HomeCreatureFactory),
                                Row(snail, "生物", Columns("resDir=Figure boundX=2")) +
                                    Row(lostSnail, "生物", Columns("resDir=Missing")) +
                                    Row(fern, "植物", Columns("resDir=Figure animationName=sway")) +
                                    Row(restlessFish, "鱼", Columns("resDir=Fish waitProbability=0")) +
                                    Row(lazyFish, "鱼", Columns("resDir=Fish waitProbability=2")));
        CBus::Instance().RegManager(Make<HomeCreatureManager>());
        keeper().InitParams();
        keeper().Start();
        BuildRooms({sample::plainCoach});
        home().cameraModes.OpenHome(0);
    }

    static HomeCreatureManager& keeper() { return CBus::Instance().Get<HomeCreatureManager>(); }
    HomeFurniture& Place(int id) {
        HomeFurniture& piece = Put(id, {5, 1}, "1");
        app.Frames(2);
        return piece;
    }
    // The cast to a reference and `at` both throw, so a wrong kind or index fails the test instead
    // of being read.
    template <class T = HomeCreature>
    static T& Inmate(const HomeFurniture& piece, std::size_t i = 0) {
        return dynamic_cast<T&>(*piece.viewPart.lstCreatures.at(i));
    }
    // Each as "<last digit of its id>@<index>".
    static std::string Inmates(const HomeFurniture& piece) {
        std::string text;
        for (const auto& each : piece.viewPart.lstCreatures)
            text += Format("{0}@{1} ", each->ca().id % 10, each->Index);
        return text;
    }
    float DistanceSwum(const HomeFish& fish, int frames) {
        float distance = 0;
        for (; frames > 0; --frames) {
            const Vector3 before = fish.GetTran().Position();
            app.Frames(1);
            distance += Distance(before, fish.GetTran().Position());
        }
        return distance;
    }
    static void LookAway(float by) {
        home().cam->GetTransform().SetPosition(home().cam->GetTransform().Position() + Vector3{by, 0, 0});
    }
};

// The steps build on one another. A 0 in a list leaves its index free, so {snail, 0, fern} gives 0
// and 2, and later additions go on after the highest index, at 3 and 4, without filling the gap.
// Removing by id takes the last snail, at 4, and a count above what is there takes them all.
TEST_F(Creatures, ScriptsAddAndRemoveThemByIdAndIndex) {
    const HomeFurniture& piece = Place(terrarium);
    const std::pair<const char*, const char*> steps[] = {
        {"AddFurCreatureNum('1', snail, 0)", ""},
        {"AddFurCreature('unknown', snail)", ""},
        {"AddFurCreatures('1', {snail, 0, fern})", "1@0 2@2 "},
        {"AddFurCreatureNum('1', snail, 2)", "1@0 2@2 1@3 1@4 "},
        {"AddFurIndexCreature('1', fern, 1)", "1@0 2@2 1@3 1@4 2@1 "},
        {"RemoveFurCreatureById('1', snail)", "1@0 2@2 1@3 2@1 "},
        {"RemoveFurCreatureByIndex('1', 2)", "1@0 1@3 2@1 "},
        {"RemoveFurCreatureNum('1', snail, 2000000000)", "2@1 "},
        {"RemoveFurCreatures('1', {0, fern})", ""},
        {"AddFurCreature('1', fern)", "2@0 "},
        {"RemoveFurAllCreatures('1')", ""},
    };
    for (const auto& [call, expected] : steps) {
        Lua(Format("local snail, fern = {0}, {1} Game.CBus.Instance:GetManager('HomeCreatureManager'):{2}", snail, fern,
                   call));
        EXPECT_EQ(Inmates(piece), expected) << call;
        // The keeper lists a piece just while something lives in it; `*expected == 0` is true for
        // the empty text.
        EXPECT_EQ(keeper().lstCreatureFurs.size(), *expected == 0 ? 0u : 1u) << call;
    }
}

TEST_F(Creatures, OneThatCannotBeAddedLeavesNoTrace) {
    const HomeFurniture& piece = Place(terrarium);
    EXPECT_ANY_THROW(keeper().AddFurCreature("1", 70800099));
    EXPECT_ANY_THROW(keeper().AddFurCreatureNum("1", snail, 2000000000));
    EXPECT_TRUE(keeper().lstCreatureFurs.empty());
    // This id is in the table, unlike 70800099, but its `resDir` names none of the sources.
    EXPECT_ANY_THROW(keeper().AddFurCreature("1", lostSnail));
    EXPECT_EQ(Inmates(piece), "");
}

TEST_F(Creatures, FiguresStandAtTheirPlacesAndComeBackWithTheFurnituresModel) {
    const HomeFurniture& piece = Place(terrarium);
    keeper().AddFurCreatures("1", {0, snail, 0, fern});
    // The snail has index 1 and so stands at the second place, x = 2; its `boundX` of 2 becomes
    // the collider's width.
    EXPECT_EQ(Inmate(piece).GetTran().LocalPosition(), (Vector3{2, 0, 0}));
    EXPECT_EQ(Inmate(piece).GetTran().GetComponent<engine::BoxCollider>()->size.x, 2);
    EXPECT_EQ(Inmate(piece, 1).GetTran().LocalPosition(), Vector3::zero);  // the skin has only three places

    // Taken now, since the piece's list is empty once it is out of sight. This same object must
    // come back later, not a new one.
    const Ref plant = Inmate(piece, 1).GetTran().Owner();
    LookAway(100);
    app.Frames(2);
    EXPECT_FALSE(plant->IsActiveSelf());
    // Added out of sight, it joins the list when the piece is seen again, with index 4 after the
    // fern's 3.
    keeper().AddFurCreature("1", snail);
    EXPECT_EQ(Inmates(piece), "");
    LookAway(-100);
    app.Frames(2);
    EXPECT_EQ(Inmates(piece), "1@1 2@3 1@4 ");
    EXPECT_TRUE(plant->IsActiveInHierarchy());
    EXPECT_EQ(plant->GetComponent<engine::SkeletonAnimation>()->player.Tracks().Current(0)->motion->name, "sway");
}

// Along x, 11.5 for the view and 1 for the piece make 12.5, so a camera 12 aside sees it and one
// 15 aside doesn't. At a height of 50 just the old test refuses.
TEST_F(Creatures, OnlyTheOldCameraTestMindsHeightAndDepth) {
    const HomeFurniture& piece = Place(terrarium);
    const Vector3 centre = piece.view->GetTransform().Position();
    struct Case {
        Vector3 camera;
        bool isSeen, isSeenByOldTest;
    };
    // At a distance of 10 the view is about 11.5 to each side, and the piece 1.
    const Case cases[] = {
        {{0, 0, -10}, true, true},    {{12, 0, -10}, true, true},    {{-12, 0, -10}, true, true},
        {{15, 0, -10}, false, false}, {{-15, 0, -10}, false, false}, {{3, 50, -10}, true, false},
    };
    for (const Case& c : cases) {
        home().cam->GetTransform().SetPosition(centre + c.camera);
        EXPECT_EQ(keeper().IsInCamera(piece), c.isSeen) << c.camera.x;
        HomeCreatureManager::useOldCamCheck = true;
        EXPECT_EQ(keeper().IsInCamera(piece), c.isSeenByOldTest) << c.camera.x;
        // The switch is static, so left on it would reach the tests that run later.
        HomeCreatureManager::useOldCamCheck = false;
    }
}

TEST_F(Creatures, FishRoamTheirTankAndStayInIt) {
    const HomeFurniture& tank = Place(fishTank);
    keeper().AddFurCreatureNum("1", restlessFish, 4);
    const engine::Bounds water{.center = tank.view->GetTransform().Position() + Vector3::up, .extents = Vector3::one};
    engine::Bounds roamed{.center = Inmate(tank).GetTran().Position(), .extents = {}};
    for (int frame = 0; frame < 3600; ++frame) {
        app.Frames(1);
        roamed.Enclose(Inmate(tank).GetTran().Position());
        for (std::size_t i = 0; i < 4; ++i) ASSERT_TRUE(water.Contains(Inmate(tank, i).GetTran().Position())) << frame;
    }
    // The first fish must cover more than half of the tank's 2 units along each axis.
    EXPECT_GT(std::min({roamed.Size().x, roamed.Size().y, roamed.Size().z}), 1);
}

TEST_F(Creatures, AFishAtALimitOfItsTankHeadsAwayFromIt) {
    const HomeFurniture& tank = Place(fishTank);
    keeper().AddFurCreature("1", restlessFish);
    auto& fish = Inmate<HomeFish>(tank);
    for (int i = 0; i < 20; ++i) {
        // At `tankMin` inwards means rising coordinates, at `tankMax` falling ones. Multiplying by
        // -1 there lets one check serve both: (-0.5, -0.2, -0.8) becomes all positive.
        const float inwards = i % 2 == 0 ? 1 : -1;
        fish.GetTran().SetLocalPosition(inwards > 0 ? fish.tankMin : fish.tankMax);
        fish.RandomMoveState();
        const Vector3 heading = fish.targetForward * inwards;
        EXPECT_GT(std::min({heading.x, heading.y, heading.z}), 0) << i;
    }
}

TEST_F(Creatures, AFishDartsWhenStartledUnlessTheRoomIsBeingDesigned) {
    HomeFurniture& tank = Place(fishTank);
    keeper().AddFurCreature("1", lazyFish);
    auto& fish = Inmate<HomeFish>(tank);
    fish.GetTran().SetLocalPosition(Vector3::up);
    home().measures.fishTankRespondRadius = 10;
    const Vector3 onScreen = home().cam->Lens().WorldToScreenPoint(fish.GetCenterPos());
    // One pixel outside the radius of 10, so the fish stays still.
    tank.FastFishes(onScreen + Vector3{11, 0, 0});
    EXPECT_EQ(DistanceSwum(fish, 10), 0);

    tank.FastFishes(onScreen);
    // 20 frames are a third of a second, so the way is about 1.34 / 3 = 0.45.
    EXPECT_NEAR(DistanceSwum(fish, 20), std::hypot(1.2f, 0.6f) / 3, 0.03f);
    app.Frames(80);
    EXPECT_EQ(fish.speed, 0.4f);

    home().homeMode = HomeMode::DesignMode;
    app.Frames(2);
    fish.FastMove();
    EXPECT_EQ(DistanceSwum(fish, 60), 0);

    keeper().RemoveFurAllCreatures("1");  // in the middle of a dart
    keeper().AddFurCreature("1", lazyFish);
    EXPECT_EQ(Inmate<HomeFish>(tank).speed, 0.4f);
}

}  // namespace
}  // namespace rail::home
