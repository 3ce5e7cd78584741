#include <gtest/gtest.h>

#include "engine/testing/pointer_script.h"
#include "home/creatures/home_creature_manager.h"
#include "tests/home/fake_occupant.h"
#include "tests/home/home_game.h"

namespace rail::home {
namespace {

using namespace sample;
using engine::Vector3;

class HomeCameras : public testing::Test, public HomeGame {
protected:
    HomeCameras() {
        BuildRooms({plainCoach, dividedCoach, plainCoach});  // at 36, 14 and 0
        home().OpenHome(1);
    }
    static Vector3 Position() { return home().cam->GetTransform().Position(); }

    engine::PointerScript player;
};

TEST_F(HomeCameras, ADragPansWithinTheTrainOrTheLockedRoom) {
    EXPECT_EQ(Position(), (Vector3{25, 4, -10}));
    player.Press({800, 790}).Move({900, 790});
    EXPECT_FLOAT_EQ(Position().x, 24);
    EXPECT_TRUE(home().cam->IsMoving());
    player.Move({9000, 790}).Release();
    EXPECT_NEAR(Position().x, 4.619f, 0.001f);
    EXPECT_EQ(home().GetCamRoomIndex(), 2);

    EXPECT_EQ(home().DesignMode(), 2);
    player.Press({800, 790}).Move({-9000, 790}).Release();
    EXPECT_NEAR(Position().x, 4.619f, 0.001f) << "locked while it flies";
    app.Frames(40);
    player.Press({800, 790}).Move({-9000, 790}).Release();
    EXPECT_NEAR(Position().x, 9.381f, 0.001f);
    EXPECT_EQ(Position().y, 6);
}

TEST_F(HomeCameras, LeavingDesignModeDuringTheFlightEndsAtTheInnerView) {
    home().DesignMode();
    app.Frames(5);
    home().FreeMode();
    app.Frames(40);
    EXPECT_EQ(Position().y, 4);
    EXPECT_FALSE(home().isTween || home().cam->isLock);
    EXPECT_FALSE(home().SetCameraType("TrainInner", true, false));
}

TEST_F(HomeCameras, ACloseUpFramesThePieceHidesTheOthersAndReturns) {
    const HomeFurniture& other = Put(table, {1, 1}, "", 1);
    Put(table, {4, 1}, "1", 1).SetSkinId(holedTableSkin);
    app.Frames(2);
    const Vector3 before = Position();
    bool hasArrived = false;
    home().CamFocusToFurniture("1", {}, 0.2f, false, true, [&] { hasArrived = true; });
    app.Frames(20);
    EXPECT_TRUE(hasArrived && !other.container->IsActiveSelf());
    EXPECT_LT(Distance(Position(), Vector3{19.5f, 1, -2.5f - 1.732f - 1}), 0.001f);

    home().CamFocusEnd({});
    app.Frames(70);
    EXPECT_EQ(Position(), before);
    EXPECT_TRUE(other.container->IsActiveSelf() && !home().cam->isLock);
    EXPECT_EQ(home().homeMode, HomeMode::TrainInnerMode);
}

TEST_F(HomeCameras, OpeningARoomEndsDesignModeAndCloseUps) {
    HomeFurniture &piece = Put(table, {1, 1}, "1", 1), &other = Put(crate, {5, 1}, "", 1);
    app.Frames(2);
    const Vector3 before = Position();
    const auto isWhole = [&] {
        return room(0).model->IsActiveSelf() && other.container->IsActiveSelf() && home().lockRoomIndex == -1 &&
               !home().cam->focusMode && !home().cam->isLock && Position() == before;
    };
    home().DesignMode();
    app.Frames(5);
    home().OpenHome(1);
    EXPECT_TRUE(isWhole());
    for (const int flight : {5, 30}) {
        home().CamFocusToFurniture(piece.ufid, {}, 0.2f, false, true, {});
        app.Frames(flight);
        EXPECT_FALSE(isWhole());
        home().OpenTrain();
        home().OpenHome(1);
        app.Frames(30);
        EXPECT_TRUE(isWhole());
    }
    home().CamFocusToFurniture(piece.ufid, {}, 0.2f, false, true, {});
    app.Frames(30);
    home().GetFocusFurnitureUfid();
    EXPECT_EQ(home().DesignMode(), 1);
    EXPECT_TRUE(other.container->IsActiveSelf() && !home().cam->focusMode);
    app.Frames(40);
    home().CamFocusToFurniture(piece.ufid, {}, 0.2f, false, true, {});
    home().CamFocusEnd({});
    app.Frames(70);
    EXPECT_TRUE(isWhole());
}

TEST_F(HomeCameras, ATapOnFreeFloorSendsTheCaptainThereWhateverTheCellSize) {
    struct Roster final : OccupantRoster {
        Occupant* FindOccupant(std::int32_t id) const override { return id == maleCaptainId ? captain : nullptr; }
        Occupant* captain = nullptr;
    };
    FakeOccupant captain;
    CBus::Instance().RegManager(Make<Roster>());
    CBus::Instance().Get<Roster>().captain = &captain;
    home().CellX = 2;
    BuildRooms({plainCoach});
    home().OpenHome(0);
    Put(crate, {5, 0});
    captain.tile = tile(6, 0);
    app.Frames(2);
    for (const float x : {9.0f, 11.9f}) player.Click(ToVector2(home().cam->Lens().WorldToScreenPoint({x, 0, -0.5f})));
    EXPECT_EQ(captain.curTile(), &tile(4, 0));
}

TEST_F(HomeCameras, APictureOfALayoutShowsItsStacksAndTouchesNoRealRoom) {
    const int free = room(1).GetEmptyTilesCount();
    const std::string twoCrates =
        R"({"0":[{"id":81300011,"ufid":1,"x":5,"y":1,"z":0},{"id":81300011,"ufid":2,"x":5,"y":1,"z":1}]})";
    // The design camera is 11 in front of the wall, and the crates' front 2. At that distance 800 pixels show 10.39.
    const auto picture = home().GetThumbnailByRoomJson(twoCrates, 400, 300, 5.5f, 0, 40, 30);
    EXPECT_EQ(picture->Width(), 40);
    const auto isDrawn = [&](float height) {
        return picture->GetPixel(20, 15 + static_cast<int>(height * 800 / 10.39f / 10)).a > 0;
    };
    EXPECT_TRUE(isDrawn(0.7f));
    EXPECT_TRUE(isDrawn(1.7f));
    EXPECT_FALSE(isDrawn(2.7f)) << "only the lower crate has a base";
    EXPECT_EQ(room(1).GetEmptyTilesCount(), free);
    EXPECT_EQ(home().GetFurnitureByUfid("1"), nullptr);
}

TEST_F(HomeCameras, APictureShowsRoomsThatTheCameraDoesNotSee) {
    CBus::Instance().RegManager(Make<HomeCreatureManager>());
    const HomeFurniture& piece = Put(crate, {5, 1});
    app.Frames(2);
    EXPECT_FALSE(piece.viewPart.IsLoaded());
    const auto picture = home().GetThumbnailByRoomIdx(0, 400, 300, 5.5f, 0, 0, 0);
    EXPECT_EQ(picture->Width(), 400);
    EXPECT_GT(picture->GetPixel(200, 200).a, 0);
}

}  // namespace
}  // namespace rail::home
