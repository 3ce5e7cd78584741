/*
 * Drives the home's camera through drags, mode changes, close-ups and scripts, and checks where it
 * ends up and what is hidden meanwhile. The fixture builds three rooms and opens the middle one,
 * so tests begin in its inner view unless they build rooms of their own. Flights go on while
 * app.Frames runs, at 60 frames a second, so the number of frames decides whether a check sees the
 * way or the arrival. The last two tests render pictures of rooms instead.
 */
#include <gtest/gtest.h>

#include "core/hotpatch/bdhu_manager.h"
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
        // Room 1 spans x from 14 to 36, so opening it puts the camera over its middle, 25.
        home().cameraModes.OpenHome(1);
    }
    static Vector3 Position() { return home().cam->GetTransform().Position(); }

    engine::PointerScript player;
};

TEST_F(HomeCameras, ADragPansWithinTheTrainOrTheLockedRoom) {
    EXPECT_EQ(Position(), (Vector3{25, 4, -10}));
    // A drag of 100 pixels to the right moves the camera one unit to the left, from 25 to 24.
    player.Press({800, 790}).Move({900, 790});
    EXPECT_FLOAT_EQ(Position().x, 24);
    EXPECT_TRUE(home().cam->IsMoving());
    player.Move({9000, 790}).Release();
    EXPECT_NEAR(Position().x, 4.619f, 0.001f);
    EXPECT_EQ(home().cameraModes.GetCamRoomIndex(), 2);

    EXPECT_EQ(home().editor.DesignMode(), 2);
    player.Press({800, 790}).Move({-9000, 790}).Release();
    EXPECT_NEAR(Position().x, 4.619f, 0.001f) << "locked while it flies";
    app.Frames(40);
    player.Press({800, 790}).Move({-9000, 790}).Release();
    // Room 2 spans 0 to 14, so the limits 4.619 and 9.381 lie evenly around its middle, 7. Without
    // the lock the camera would go on into the next room.
    EXPECT_NEAR(Position().x, 9.381f, 0.001f);
    EXPECT_EQ(Position().y, 6);
}

TEST_F(HomeCameras, LeavingDesignModeDuringTheFlightEndsAtTheInnerView) {
    home().editor.DesignMode();
    // Five frames leave the flight unfinished, so FreeMode has to turn back a camera that is still
    // moving.
    app.Frames(5);
    home().editor.FreeMode();
    app.Frames(40);
    EXPECT_EQ(Position().y, 4);
    EXPECT_FALSE(home().cameraModes.isTween || home().cam->isLock);
    EXPECT_FALSE(home().cameraModes.SetCameraType("TrainInner", true, false));
}

TEST_F(HomeCameras, ScriptsAndPatchesSeeThemAsTheHomeManagers) {
    BDHUManager& patches = *BDHUManager::Instance();
    // The hook gets the home manager as the sender although the call goes through cameraModes. The
    // break flag skips index 0 for C++ and Lua callers alike.
    patches.RegisterCSharpPatchs("HomeManager", "beforeOpenHome", [&](Object* from, const Value& index) {
        EXPECT_EQ(from, &home());
        if (index.Integer() == 0) patches.SetBreakFlag();
    });
    home().cameraModes.OpenHome(0);
    EXPECT_EQ(home().camRoom, 1) << "the patch skips it";
    Lua(R"(
        local home = Game.CBus.Instance:GetManager("HomeManager")
        home:OpenHome(0)
        home:OpenHome(2)
        home.camMoveLock = home.CellX == 1)");
    EXPECT_EQ(home().camRoom, 2);
    EXPECT_TRUE(home().cameraModes.camMoveLock);
    // The patch manager is a singleton and the lambda captures this fixture, so the patch must go
    // before the test ends.
    patches.Clear();
}

TEST_F(HomeCameras, ACloseUpFramesThePieceHidesTheOthersAndReturns) {
    const HomeFurniture& other = Put(table, {1, 1}, "", 1);
    Put(table, {4, 1}, "1", 1).SetSkinId(holedTableSkin);
    app.Frames(2);
    const Vector3 before = Position();
    bool hasArrived = false;
    home().cameraModes.CamFocusToFurniture("1", {}, 0.2f, false, true, [&] { hasArrived = true; });
    app.Frames(20);
    EXPECT_TRUE(hasArrived && !other.container->IsActiveSelf());
    // The x of 19.5 is the room's origin 14, plus cell 4, plus 1.5 into the piece.
    EXPECT_LT(Distance(Position(), Vector3{19.5f, 1, -2.5f - 1.732f - 1}), 0.001f);

    home().cameraModes.CamFocusEnd({});
    app.Frames(70);
    EXPECT_EQ(Position(), before);
    EXPECT_TRUE(other.container->IsActiveSelf() && !home().cam->isLock);
    EXPECT_EQ(home().homeMode, HomeMode::TrainInnerMode);
}

TEST_F(HomeCameras, OpeningARoomEndsDesignModeAndCloseUps) {
    HomeFurniture &piece = Put(table, {1, 1}, "1", 1), &other = Put(crate, {5, 1}, "", 1);
    app.Frames(2);
    const Vector3 before = Position();
    // Gathers what design mode and close-ups change, so that a single leftover makes it false.
    const auto isWhole = [&] {
        return room(0).model->IsActiveSelf() && other.container->IsActiveSelf() && home().editor.lockRoomIndex == -1 &&
               !home().cam->focusMode && !home().cam->isLock && Position() == before;
    };
    home().editor.DesignMode();
    app.Frames(5);
    home().cameraModes.OpenHome(1);
    EXPECT_TRUE(isWhole());
    // A flight of 0.2 seconds takes 12 frames, so 5 interrupts it on the way and 30 comes after
    // the arrival.
    for (const int flight : {5, 30}) {
        home().cameraModes.CamFocusToFurniture(piece.ufid, {}, 0.2f, false, true, {});
        app.Frames(flight);
        EXPECT_FALSE(isWhole());
        home().cameraModes.OpenTrain();
        home().cameraModes.OpenHome(1);
        app.Frames(30);
        EXPECT_TRUE(isWhole());
    }
    home().cameraModes.CamFocusToFurniture(piece.ufid, {}, 0.2f, false, true, {});
    app.Frames(30);
    home().cameraModes.GetFocusFurnitureUfid();
    EXPECT_EQ(home().editor.DesignMode(), 1);
    EXPECT_TRUE(other.container->IsActiveSelf() && !home().cam->focusMode);
    app.Frames(40);
    home().cameraModes.CamFocusToFurniture(piece.ufid, {}, 0.2f, false, true, {});
    home().cameraModes.CamFocusEnd({});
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
    home().measures.CellX = 2;
    BuildRooms({plainCoach});
    home().cameraModes.OpenHome(0);
    Put(crate, {5, 0});
    captain.tile = tile(6, 0);
    app.Frames(2);
    // With cells 2 wide, x 9 falls on tile 4 and x 11.9 on tile 5, where the crate stands. Ending
    // on tile 4 shows that the second tap didn't count as free floor.
    for (const float x : {9.0f, 11.9f}) player.Click(ToVector2(home().cam->Lens().WorldToScreenPoint({x, 0, -0.5f})));
    EXPECT_EQ(captain.curTile(), &tile(4, 0));
}

TEST_F(HomeCameras, APictureOfALayoutShowsItsStacksAndTouchesNoRealRoom) {
    const int free = room(1).GetEmptyTilesCount();
    const std::string twoCrates =
        R"({"0":[{"id":81300011,"ufid":1,"x":5,"y":1,"z":0},{"id":81300011,"ufid":2,"x":5,"y":1,"z":1}]})";
    // The design camera is 11 in front of the wall, and the crates' front 2. At that distance 800 pixels show 10.39.
    const auto picture = home().pictures.GetThumbnailByRoomJson(twoCrates, 400, 300, 5.5f, 0, 40, 30);
    EXPECT_EQ(picture->Width(), 40);
    // Turns a height into a row of the picture, which is a tenth of the 400 by 300 view: 0.7 gives
    // 15 + 5 = 20 and 1.7 gives 15 + 13 = 28.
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
    // Room 0 starts at x 36, so the crate in cell 5 is 16 units away from the camera at 25.
    EXPECT_FALSE(piece.viewPart.IsLoaded());
    const auto picture = home().pictures.GetThumbnailByRoomIdx(0, 400, 300, 5.5f, 0, 0, 0);
    EXPECT_EQ(picture->Width(), 400);
    EXPECT_GT(picture->GetPixel(200, 200).a, 0);
}

}  // namespace
}  // namespace rail::home
