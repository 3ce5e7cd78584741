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
        home().effectPath = "Crumbs";
        home().OpenHome(0);
        resident = Settle(portable, {5, 3});
        app.Frames(2);
        TakeTrace();
    }

    static Sources Props() {
        const std::string seat = R"({"name": "Seat", "children": [{"name": "Mouth"}]})";
        return {{"Home/Prefabs/LoveBento.prefab", R"({"children": [{"children": [)" + seat + "," + seat + "]}]}"},
                {"Crumbs.prefab", "{}"}};
    }
    static HomeFurniture& SetTheTable() { return Put(81300015, {1, 1}); }
    static engine::Vector3 CameraPosition() { return home().cam->GetTransform().Position(); }

    Ref<HomeCharacter> resident;
};

TEST_F(Meal, TheDinersEatBeforeAPinnedCameraAndLeaveNothingBehind) {
    const engine::Vector3 table = SetTheTable().GetTran().Position(), before = CameraPosition();
    home().SetFastFoodCam(guest, host, {});
    const Ref firstProp = home().spNode;
    Lua(Format("home:SetFastFoodCam({0}, {1}, nil)", host, guest));
    engine::PointerScript().Press({1, 799}).Move({300, 799}).Move({600, 799}).Release();
    EXPECT_EQ(CameraPosition(), (engine::Vector3{table.x, before.y, before.z}));
    EXPECT_FALSE(firstProp || resident->IsVisible());
    const Ref prop = home().spNode, diner = home().temp_character->view, crumbs = home().effectList.at(1);
    EXPECT_EQ(diner->GetTransform().Parent(), &prop->GetTransform().GetChild(0).GetChild(1));
    EXPECT_EQ(diner->GetTransform().Position(), table);
    EXPECT_FALSE(crumbs->IsActiveSelf());

    Lua("home:ShowEffect(true) home:PlayTempAnim('wave') home:PlayGenerAnim('wave', function() trace = 'fed' end)");
    EXPECT_TRUE(crumbs->IsActiveInHierarchy());
    app.Frames(40);
    EXPECT_EQ(TakeTrace(), "fed");
    Lua("home:PlayGenerAnim('wave', function() trace = 'fed' end) home:PauseGenerAnim() home:ReSetFoodCam()");
    app.Frames(40);
    EXPECT_EQ(TakeTrace(), "");
    EXPECT_EQ(CameraPosition(), before);
    EXPECT_TRUE(resident->IsVisible() && diner);

    home().ClearRole();
    app.Frames(1);
    EXPECT_FALSE(prop || diner || crumbs);
}

TEST_F(Meal, WhatIsMissingLeavesTheHomeUsable) {
    home().SetFastFoodCam(host, 0, {});  // no table
    EXPECT_FALSE(home().spNode);
    SetTheTable();
    for (const char* prop : {"Missing", "Crumbs"}) {  // the second has no seats
        home().SetFoodPath(prop);
        EXPECT_ANY_THROW(home().SetFastFoodCam(host, 0, {})) << prop;
        EXPECT_TRUE(resident->IsVisible() && !home().cam->focusMode) << prop;
    }

    home().SetFoodPath("Home/Prefabs/LoveBento");
    home().SetFastFoodCam(70000099, 0, {});
    EXPECT_EQ(home().effectList.size(), 1u);
    EXPECT_NO_THROW(
        Lua("home:PlayGenerAnim('wave') home:PauseGenerAnim() home:PlayTempAnim('wave') home:PauseTempAnim()"));
}

}  // namespace
}  // namespace rail::home
