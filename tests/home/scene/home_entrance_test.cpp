/*
 * Plays pointer input against a running home scene and checks what it does to pieces, characters,
 * the camera and the scripts. A test calls `Enter` to build two rooms and, to edit them, `Design`;
 * it then presses, moves and releases at pixels computed from world positions. Results are read
 * from tiles, from the drag state and from the trace that script handlers write. Several tests
 * interrupt a drag, by a camera flight or by removing the piece, to check that nothing stays held
 * afterwards.
 */
#include "home/scene/home_entrance.h"

#include <gtest/gtest.h>

#include "engine/render/quality_settings.h"
#include "engine/testing/pointer_script.h"
#include "home/creatures/home_creature_manager.h"
#include "tests/home/fake_occupant.h"
#include "tests/home/home_game.h"
#include "train/scenery/home_scene_manager.h"

namespace rail::home {
namespace {

using engine::Vector3;

class HomeScene : public testing::Test, public HomeGame {
protected:
    HomeScene() : HomeGame({.sources = {ui::Panel("UI/MainUI/MainUI")}}) {
        CBus::Instance().RegManager(Make<train::HomeSceneManager>());
        CBus::Instance().RegManager(Make<HomeCreatureManager>());
        ui::MediaGame::AddTable("PlaygroundFactory", Make<FactoryBase>(&tables::PlaygroundFactory),
                                Row(87300001, "游乐场", Columns("cellX=2 qualityShadowDistance=80")));
        // Leaving the scene becomes visible in the trace, and a test chooses the playground by
        // setting the script global `playground`.
        Lua(R"(function HomeUpdateHandler.ExitHomeScene() trace = trace .. "Exit " end
               function PlayerData.GetCurPlaygroundId() return playground end)");
        home().Scripts().InitLuaDelegate();
    }

    template <class T = HomeEntrance>
    T& Enter() {
        engine::GameObject& object = engine::GameObject::Create("Entrance");
        // The object stays inactive until `home` is set, so the entrance already has its home when
        // it is activated.
        object.SetActive(false);
        T& entrance = object.AddComponent<T>();
        entrance.home = engine::GameObject::Find("HomeMain/Home")->GetTransform();
        object.SetActive(true);
        BuildRooms({sample::plainCoach, sample::plainCoach});
        home().cameraModes.OpenHome(0);
        app.Frames(2);
        // Reading the trace also empties it, so a test sees none of the events of the setup.
        TakeTrace();
        return entrance;
    }
    void Design() {
        home().editor.DesignMode();
        // Gives the switch to design mode time to finish before its events are thrown away.
        app.Frames(40);
        TakeTrace();
    }
    static engine::Vector2 Pixel(const Vector3& at) { return ToVector2(home().cam->Lens().WorldToScreenPoint(at)); }
    static Vector3 CameraPosition() { return home().cam->GetTransform().Position(); }

    engine::PointerScript player;
};

TEST_F(HomeScene, DraggingAPieceMovesItByCellsAndHoldsTheCamera) {
    Enter();
    const HomeFurniture& piece = Put(sample::crate, {4, 2}, "1");
    Design();
    const Vector3 camera = CameraPosition(), grip = piece.BoxBounds().center;
    // The piece moves by whole cells: 3.5 cells to the right of column 4 is column 7.
    player.Press(Pixel(grip)).Move(Pixel(grip + Vector3{3.5f, 0, 0}));
    EXPECT_EQ(tile(7, 2).homeFurniture().size(), 1u);
    app.Frames(1);
    EXPECT_NE(TakeTrace().find("OnFurnitureClick:-1:1"), std::string::npos);
    app.Frames(3);
    EXPECT_EQ(TakeTrace(), "");  // the scripts hear only of moves

    // While the camera is in flight, neither the move nor the release may shift the piece or the
    // camera.
    home().cameraModes.isTween = true;
    player.Move({1, 799}).Release();
    home().cameraModes.isTween = false;
    EXPECT_EQ(tile(7, 2).homeFurniture().size(), 1u);
    EXPECT_EQ(CameraPosition(), camera);

    // A click on an empty spot must at the latest let go of the piece and unlock the camera.
    player.Click({1, 799});
    EXPECT_FALSE(home().drag.moveFurniture() || home().cam->isLock);
}

TEST_F(HomeScene, APieceIsStackedOnlyIfItIsDroppedOnTheOther) {
    Enter();
    const HomeFurniture &piece = Put(sample::crate, {4, 2}, "1"), &support = Put(sample::crate, {7, 2}, "2");
    Design();
    const Vector3 target = support.BoxBounds().center;
    player.Press(Pixel(piece.BoxBounds().center)).Move(Pixel(target));
    // Hovering merely marks the other piece as a possible support; the stacking itself is decided
    // on release. Moving 2.5 cells further withdraws the mark.
    EXPECT_TRUE(home().drag.tempPileUpObj);
    player.Move(Pixel(target + Vector3{2.5f, 0, 0}));
    app.Frames(2);
    EXPECT_FALSE(home().drag.tempPileUpObj);
    player.Release();
    EXPECT_FALSE(piece.IsPileUp());

    // The first drag may have moved the piece, so the pixel to grip it at is computed again.
    player.Press(Pixel(piece.BoxBounds().center)).Move(Pixel(target)).Release();
    EXPECT_TRUE(piece.IsStackedWith(support));
}

TEST_F(HomeScene, APressBesideAPieceThatAScriptAddedDoesNotDragIt) {
    Enter();
    Design();
    // The piece is in the room without the player having gripped it, so a drag that starts
    // elsewhere must leave it where it is.
    home().editor.AddFurniture(0, sample::crate, "1", false);
    const HomeFurniture& piece = *room().GetFurniture("1");
    const std::int32_t place = piece.GetTileIdx();
    player.Press({1, 799}).Move({400, 799}).Release();
    EXPECT_EQ(piece.GetTileIdx(), place);
}

TEST_F(HomeScene, WhatIsLetGoDuringAFlightOfTheCameraIsNotDraggedByTheNextPress) {
    Enter();
    const HomeFurniture& piece = Put(sample::crate, {4, 2}, "1");
    Design();
    FakeOccupant character;
    character.tile = tile(9, 2);
    player.Press(Pixel(piece.BoxBounds().center));
    // Piece and character are now both held, so the release during the flight has to be made up
    // for in both cases before the next press.
    home().drag.SetMoveCharacter(&character);
    home().cameraModes.isTween = true;
    player.Move({1, 799}).Release();
    home().cameraModes.isTween = false;
    player.Press({1, 799}).Move({400, 799}).Release();
    EXPECT_EQ(tile(4, 2).homeFurniture().size(), 1u);
    EXPECT_EQ(character.curTile(), &tile(9, 2));
}

TEST_F(HomeScene, APieceThatIsSoldInThePlayersHandLetsGoOfTheCamera) {
    Enter();
    const HomeFurniture &piece = Put(sample::crate, {4, 2}, "1"), &support = Put(sample::crate, {7, 2}, "2");
    Design();
    player.Press(Pixel(piece.BoxBounds().center)).Move(Pixel(support.BoxBounds().center));
    // The piece disappears between press and release while it hovers over a support, so both the
    // camera lock and the marked support have to be cleared without it.
    home().editor.RemoveSelectFurniture(0);
    home().cameraModes.OpenHome(0);
    player.Release();
    EXPECT_FALSE(home().cam->isLock || home().drag.tempPileUpObj);
}

TEST_F(HomeScene, APressOnNothingDeselectsOnlyInDesignMode) {
    Enter();
    player.Click({1, 799});
    EXPECT_EQ(TakeTrace(), "");
    Design();
    // The deselection must be reported even while the camera is locked.
    home().cameraModes.CameraLock(true);
    player.Click({1, 799});
    EXPECT_EQ(TakeTrace(), "OnReleaseFurniture ");
}

TEST_F(HomeScene, DraggingTheCameraReportsEachRoomOnce) {
    Enter();
    player.Press({1, 799});
    // Fifteen moves cross into the other room, yet the scripts may hear of the change just once.
    // Room 1 lies to the left of room 0, so the pointer drags to the right.
    for (float x = 100; x < 1600; x += 100) player.Move({x, 799});
    player.Release();
    EXPECT_EQ(TakeTrace(), "OnHomeRoomIndex:1 ");
    EXPECT_EQ(home().camRoom, 1);
}

TEST_F(HomeScene, ACharacterFollowsThePointerUntilItIsReleased) {
    Enter();
    FakeOccupant character;
    character.tile = tile(4, 2);
    // The grip is one unit above the character's position. The drag state gets the position itself
    // and the pixel of the grip, so that the pointer's movement can be applied to the character.
    const Vector3 grip = home().GetPostion(4, 2, MapType::floor, 0) + Vector3::up;
    home().drag.LastCharacterPos = grip - Vector3::up;
    home().drag.LastCharacterScreenPos = home().cam->Lens().WorldToScreenPoint(grip);
    home().drag.SetMoveCharacter(&character);
    // 2.5 cells from column 4 lead to column 6. The move back after the release must have no
    // effect.
    player.Press(Pixel(grip)).Move(Pixel(grip + Vector3{2.5f, 0, 0})).Release().Move(Pixel(grip));
    EXPECT_EQ(character.curTile(), &tile(6, 2));
    EXPECT_FALSE(home().drag.moveCharacter() || home().cam->isLock);
}

TEST_F(HomeScene, ACloseUpOfAStackFollowsThePieceInView) {
    Enter();
    HomeFurniture &bottom = Put(sample::tallCrate, {4, 2}, "1"), &top = Put(sample::tallCrate, {4, 2}, "2");
    top.SetPileUpLayer(&bottom);
    // The frames run after the stacking and before the bounds of `top` are used to place the
    // camera.
    app.Frames(2);
    home().homeMode = HomeMode::FocusMode;
    home().cameraModes.focusFurniture = bottom;
    home().cam->GetTransform().SetPosition(top.BoxBounds().center + Vector3{0, 0, -2.5f});
    home().cam->SetFocusMode(true);
    player.Press({1, 799}).Move({50, 799}).Move({100, 799});
    // `focusFurniture` was set to the lower piece, but the camera stands in front of the upper
    // one.
    EXPECT_EQ(home().cameraModes.curFocusViewFurniture, &top);
}

TEST_F(HomeScene, APlaygroundsMeasuresAndShadowsLastUntilItIsLeft) {
    float& shadowDistance = engine::QualitySettings::Get().shadowDistance;
    shadowDistance = 33;
    // Only the first id has a row. It comes first so that the later rounds would notice if its
    // cell width of 2 or its shadow distance of 80 were left behind.
    for (const int id : {87300001, 87300002, 0}) {
        // Must be set before `Enter`, since the entrance asks for the playground when it starts.
        Lua(Format("playground = {0}", id));
        auto& entrance = Enter<PlaygroundEntrance>();
        EXPECT_EQ(home().measures.CellX, id == 87300001 ? 2 : 1);
        EXPECT_EQ(shadowDistance, id == 87300001 ? 80 : 33);
        engine::GameObject::Destroy(&entrance.Owner());
        app.Frames(1);
        EXPECT_EQ(shadowDistance, 33);
        EXPECT_EQ(TakeTrace(), "Exit ");
        EXPECT_EQ(home().RoomCount(), 0);
    }
}

}  // namespace
}  // namespace rail::home
