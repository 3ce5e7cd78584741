/*
 * Checks the models, lights, clips and berth icons of one bed whose skin has several parts. The
 * fixture supplies the prefabs, clips and table rows, replaces some Lua handlers and places the
 * bed, but its models appear only after frames have passed. Tests therefore make requests before
 * or after `app.Frames` and compare the view parts with the notes that the handlers leave in
 * `trace`.
 */
#include <gtest/gtest.h>

#include "engine/render/light.h"
#include "tests/home/home_game.h"
#include "train/touch/touch_handler.h"

namespace rail::home {
namespace {

constexpr int bunkBed = 81300030;

constexpr const char* bedFrame = R"({"name": "Frame",
    "components": [{"class": "Engine.BoxCollider"}, {"class": "Engine.Animator", "controller": {"asset": "Moves.asset"}}],
    "children": [{"name": "Lamp", "children": [{"name": "Point Light", "components": [{"class": "Engine.Light"}]}]},
                 {"name": "Effect_Group"}]})";
// Both clips last 0.25 and are named as in the skin's `animationList`.
constexpr const char* bedMoves = R"({"class": "Engine.AnimatorController", "layers": [{"states": [
    {"name": "fold", "clip": {"class": "Engine.AnimationClip", "end": 0.25}},
    {"name": "unfold", "clip": {"class": "Engine.AnimationClip", "end": 0.25}}]}]})";
constexpr const char* berthIcon =
    R"({"name": "Berth", "children": [{"name": "Icon", "children": [{"name": "ToolBubble"}]}]})";

// A bed whose models are a frame and two berths, and one that is missing.
class FurnitureViews : public testing::Test, public HomeGame {
protected:
    // The skin lists four models, of which `Missing` has no asset. The two berths are marked
    // `uiSprite`, and they are what the icon test finds in `spriteList`.
    FurnitureViews()
        : HomeGame({.sources = {{"Frame.prefab", bedFrame}, {"Moves.asset", bedMoves}, {"Berth.prefab", berthIcon}},
                    .furniture = Row(bunkBed, "功能家具", Columns("defaultSkin=90400030 x=2 z=1")),
                    .skins = Row(90400030, "基础皮肤",
                                 List("resList", {"resPath=Frame", "resPath=Berth uiSprite=True",
                                                  "resPath=Berth uiSprite=True", "resPath=Missing"}) +
                                     List("animationList", {"animationName=fold", "animationName=unfold"}))}) {
        // These functions replace entries in tables that the base constructor has filled, so the
        // delegates are bound again before the bed is placed. `status` is a Lua global that a test
        // sets before it refreshes the berths.
        Lua(R"(PosClickHandler.GetFurnitureAnimationState = function() trace = trace .. "asked " return 1 end
               PosClickHandler.GotoSleep = function(ufid, berth) trace = trace .. "sleep:" .. ufid .. ":" .. berth end
               PlayerData.GetFurtureStatusIcon = function() return status end)");
        home().Scripts().InitLuaDelegate();
        BuildRooms({sample::plainCoach});
        bed = Put(bunkBed, {1, 1}, "7");
    }

    Ref<HomeFurniture> bed;
};

TEST_F(FurnitureViews, WishesWaitForTheModelsAndAMissingOneIsSkipped) {
    // The bed has no models yet; both wishes must be kept and applied once they exist.
    home().SetFurnitureEffectVisible(bunkBed, false);
    home().ChangeFurLight("7", engine::Color::red);
    app.Frames(2);
    ASSERT_EQ(bed->viewPart.viewList.size(), 3u);
    EXPECT_FALSE(bed->viewPart.viewList[0]->GetTransform().Find("Effect_Group")->Owner().IsActiveSelf());

    home().SetSubViewNum(bunkBed, 0);
    home().ChangeFurLight("7", engine::Color::blue);
    // One berth is gone. The frame stays, and with it the lamp whose colour is read next.
    EXPECT_EQ(bed->viewPart.viewList.size(), 2u);
    EXPECT_EQ(bed->view->GetComponentInChildren<engine::Light>()->color, engine::Color::blue);
}

TEST_F(FurnitureViews, TheAnimationStateSurvivesAReloadAndACallbackWaitsForTheWholeClip) {
    app.Frames(2);
    bed->SetSubViewNum(-1);
    app.Frames(2);
    // The models were made twice, but the script was asked for the state only once; the piece
    // remembers it.
    EXPECT_EQ(TakeTrace(), "asked ");
    EXPECT_EQ(bed->GetCurAnimState(), 1);

    int calls = 0;
    bed->PlayAnimationWithCallBackByState(1, 0, [&] { ++calls; });
    app.Frames(10);
    // The callback must wait for the new run of the clip, not react to the end of the earlier one.
    // Ten frames are too few for that run.
    EXPECT_EQ(calls, 0) << "the same clip had already ended once";
    app.Frames(30);
    EXPECT_EQ(calls, 1);
    bed->PlayAnimationByState(2, 0);
    EXPECT_EQ(bed->GetCurAnimState(), 0);
}

TEST_F(FurnitureViews, BerthsShowTheStatusAndSendToBedExceptInDesignMode) {
    for (const char* status : {"1", "0:Home/Grid/Grid01:Home/Grid/Grid02"}) {
        Lua(Format("status = '{0}'", status));
        bed->SetSubViewNum(-1);
    }
    const auto& berths = bed->viewPart.spriteList;
    // The second status replaces the first, and the icon comes from its last path.
    EXPECT_EQ(berths[0]->GetComponent<engine::SpriteRenderer>()->sprite->name, "Grid02");
    EXPECT_FALSE(berths[1]->IsActiveSelf());

    // Drops the notes left by loading, so that only the clicks below are compared.
    TakeTrace();
    const auto& touches = *berths[1]->GetComponent<train::TouchHandler>();
    for (const HomeMode mode : {HomeMode::DesignMode, HomeMode::TrainInnerMode}) {
        // The click in design mode must leave no note. The other one sends to berth 2, because
        // scripts count berths from 1 while `berths[1]` counts from 0.
        home().homeMode = mode;
        touches.ClickLevel(touches.clickUpAction);
    }
    EXPECT_EQ(TakeTrace(), "sleep:7:2");
}

}  // namespace
}  // namespace rail::home
