/*
 * Plays a meal in the home scene and checks what it changes, what it puts back and what it
 * removes. The fixture opens the home, settles one resident and drops the trace of that setup, so
 * that later traces come from the meal alone. The tests start the meal both from C++ and through
 * the Lua global `home`, which reach the same manager. Resetting and clearing are separate steps:
 * the reset gives back the camera and the resident, while the diners stay until the roles are
 * cleared.
 */
#include <gtest/gtest.h>

#include "engine/testing/pointer_script.h"
#include "tests/home/managers/peopled_home.h"

namespace rail::home {
namespace {

class Meal : public testing::Test, public PeopledHome {
protected:
    static constexpr int guest = walker;

    Meal() : PeopledHome(Props()) {
        Lua("home = Game.CBus.Instance:GetManager('HomeManager')");
        home().meal.effectPath = "Crumbs";
        home().cameraModes.OpenHome(0);
        resident = Settle(portable, {5, 3});
        app.Frames(2);
        TakeTrace();
    }

    static Sources Props() {
        const std::string seat = R"({"name": "Seat", "children": [{"name": "Mouth"}]})";
        // The root holds one child, and that child holds both seats, which is why the second
        // diner's seat is found at GetChild(0).GetChild(1).
        return {{"Home/Prefabs/LoveBento.prefab", R"({"children": [{"children": [)" + seat + "," + seat + "]}]}"},
                {"Crumbs.prefab", "{}"}};
    }
    static HomeFurniture& SetTheTable() { return Put(81300015, {1, 1}); }
    static engine::Vector3 CameraPosition() { return home().cam->GetTransform().Position(); }

    Ref<HomeCharacter> resident;
};

TEST_F(Meal, TheDinersEatBeforeAPinnedCameraAndLeaveNothingBehind) {
    // Both positions are read before the meal starts, since the meal moves the camera.
    const engine::Vector3 table = SetTheTable().GetTran().Position(), before = CameraPosition();
    home().meal.SetFastFoodCam(guest, host, {});
    const Ref firstProp = home().meal.spNode;
    // Starting again with the diners swapped must replace the first prop, so `firstProp` has to be
    // empty afterwards.
    Lua(Format("home:SetFastFoodCam({0}, {1}, nil)", host, guest));
    // The drag covers 599 units in x, yet the camera must stay at the table's x with its earlier y
    // and z.
    engine::PointerScript().Press({1, 799}).Move({300, 799}).Move({600, 799}).Release();
    EXPECT_EQ(CameraPosition(), (engine::Vector3{table.x, before.y, before.z}));
    EXPECT_FALSE(firstProp || resident->IsVisible());
    const Ref prop = home().meal.spNode, diner = home().meal.temp_character->view,
              crumbs = home().meal.effectList.at(1);
    EXPECT_EQ(diner->GetTransform().Parent(), &prop->GetTransform().GetChild(0).GetChild(1));
    EXPECT_EQ(diner->GetTransform().Position(), table);
    EXPECT_FALSE(crumbs->IsActiveSelf());

    Lua("home:ShowEffect(true) home:PlayTempAnim('wave') home:PlayGenerAnim('wave', function() trace = 'fed' end)");
    EXPECT_TRUE(crumbs->IsActiveInHierarchy());
    app.Frames(40);
    EXPECT_EQ(TakeTrace(), "fed");
    // Pausing and resetting come before any frame runs, so the callback must stay silent for the
    // next 40 frames.
    Lua("home:PlayGenerAnim('wave', function() trace = 'fed' end) home:PauseGenerAnim() home:ReSetFoodCam()");
    app.Frames(40);
    EXPECT_EQ(TakeTrace(), "");
    EXPECT_EQ(CameraPosition(), before);
    EXPECT_TRUE(resident->IsVisible() && diner);

    home().meal.ClearRole();
    app.Frames(1);
    EXPECT_FALSE(prop || diner || crumbs);
}

TEST_F(Meal, WhatIsMissingLeavesTheHomeUsable) {
    home().meal.SetFastFoodCam(host, 0, {});  // no table
    EXPECT_FALSE(home().meal.spNode);
    SetTheTable();
    for (const char* prop : {"Missing", "Crumbs"}) {  // the second has no seats
        home().meal.SetFoodPath(prop);
        // The failure has to come before the resident is hidden or the camera is focused, or the
        // home would stay in a half-started meal.
        EXPECT_ANY_THROW(home().meal.SetFastFoodCam(host, 0, {})) << prop;
        EXPECT_TRUE(resident->IsVisible() && !home().cam->focusMode) << prop;
    }

    home().meal.SetFoodPath("Home/Prefabs/LoveBento");
    home().meal.SetFastFoodCam(70000099, 0, {});
    // With 0 as the second id there is one effect, while the two diners of the other test reach
    // index 1.
    EXPECT_EQ(home().meal.effectList.size(), 1u);
    EXPECT_NO_THROW(
        Lua("home:PlayGenerAnim('wave') home:PauseGenerAnim() home:PlayTempAnim('wave') home:PauseTempAnim()"));
}

}  // namespace
}  // namespace rail::home
