/*
 * Checks timelines from start to removal: when their callbacks run, which look the sky and fog
 * have meanwhile, and how actors are exchanged and dressed. The fixture packs small films as JSON,
 * and its Lua function GetCA gives ids 1 and 3 a look of their own. Tests start films through the
 * manager, pass frames, and then compare the words that callbacks added to story, or the global
 * render settings. A film is known by its path, and removing it must bring back the look below it
 * and release its bundle.
 */
#include "train/scenery/timeline_manager.h"

#include <gtest/gtest.h>

#include "engine/render/render_settings.h"
#include "engine/skeleton/skeleton_animation.h"
#include "tests/train/train_world.h"

namespace rail::train {
namespace {

class CutScenes : public testing::Test {
protected:
    // The player sits on the root and the figure at Stage/Guard, which the dressing calls write as
    // Stage.Guard. A film lasts 2 s, the length of the clip in Bow.playable; wrap decides whether
    // it then ends or repeats.
    static std::string Film(const std::string& wrap) {
        return R"({"components": [{"class": "Engine.TimelinePlayer", "asset": {"asset": "Bow.playable"}, "wrapMode": ")" +
               wrap + R"("}],
            "children": [{"name": "Stage", "children": [{"name": "Guard", "components": [
                {"class": "Engine.SkeletonAnimation", "skeletonData": {"asset": "Guard.asset"}}]}]}]})";
    }
    // The default skin has no entry for the hat, so slot 0 stays empty until the winter skin is
    // put on. Tests tell from that slot whether an actor is dressed.
    static constexpr const char* figure = R"({"class": "Engine.SkeletonData", "bones": [{"name": "root", "parent": ""}],
        "slots": [{"name": "hat", "bone": "root", "attachment": "hat"}],
        "skins": [{"name": "default"}, {"name": "winter", "entries": [{"slot": 0, "name": "hat", "attachment": {"name": "hat"}}]}]})";

    // For id 2 the function returns nothing, so films started with it leave sky and fog alone. The
    // two densities, 0.5 and 0.2, tell the looks apart.
    CutScenes() {
        world.Lua(R"(HomeUpdateHandler = {GetCA = function(id)
            if id == 1 then return {skybox = "Film/Night", isChangeFog = true, isOpenFog = true, density = 0.5} end
            if id == 3 then return {skybox = "Film/Dusk", isChangeFog = true, isOpenFog = true, density = 0.2} end
        end})");
    }

    TimeLine::Callback Note(const std::string& word) {
        return [this, word] { story += word + " "; };
    }

    TrainWorld world{
        {{"Film/Once.prefab", Film("Stop")},
         {"Film/Loop.prefab", Film("Loop")},
         {"Film/Other.prefab", Film("Loop")},
         {"Film/Still.prefab", "{}"},
         {"Film/Bow.playable",
          R"({"tracks": [{"path": "Stage", "clips": [{"class": "Engine.ActivationClip", "duration": 2}]}]})"},
         {"Film/Night.mat", "{}"},
         {"Film/Dusk.mat", "{}"},
         {"Film/Guard.asset", figure},
         {"Cast/Cook.asset", figure}}};
    TimelineManager& timelines = world.Add<TimelineManager>();
    // This refers to the live settings, so a test sees a change without fetching them again.
    const engine::RenderSettings& look = engine::RenderSettings::Get();
    std::string story;
};

TEST_F(CutScenes, CallBackOnTimeThenEndAndCanPlayAgain) {
    // Both spellings name the same film, so the second round also replays one that has ended.
    for (const char* path : {"Film\\Once", "Film/Once"}) {
        story.clear();
        timelines.AddTimeLine(2, path, {}, Note("end"));
        // Second 9 is beyond the film's 2 s, so this one runs at the end, just before the end
        // callback.
        timelines.SetTimeLineTimeCallback(path, 9, Note("late"));
        timelines.SetTimeLineTimeCallback(path, 1, Note("replaced"));
        // A second callback for the same time takes the place of the first.
        timelines.SetTimeLineTimeCallback(path, 1, Note("bow"));
        // 55 frames are 0.92 s, just short of the callback at 1 s.
        world.app.Frames(55);
        EXPECT_EQ(story, "");
        timelines.AddTimelineSpeed(path, 2);
        world.app.Frames(10);
        EXPECT_EQ(story, "bow ");
        world.app.Frames(25);
        // At normal speed these 90 frames would be 1.5 s, so the end of a 2 s film shows that the
        // speed took effect.
        EXPECT_EQ(story, "bow late end ");
        EXPECT_FALSE(timelines.GetTimeLineByPath("Film/Once")->go->IsActiveSelf());
    }
}

TEST_F(CutScenes, ALoopRunsUntilRemovedAndRestoresTheFirstSky) {
    timelines.AddTimeLine(1, "Film/Loop", {}, Note("first"));
    // Adding a running film again replaces its end callback, so "first" is never heard.
    timelines.AddTimeLine(1, "Film/Loop", {}, Note("second"));
    timelines.SetTimeLineTimeCallback("Film/Loop", 1, Note("cue"));
    // 300 frames are 5 s, more than two rounds, and yet the cue at 1 s waits: in a loop it runs
    // when the film is removed.
    world.app.Frames(300);
    EXPECT_TRUE(look.skybox && look.fog);
    EXPECT_EQ(story, "");
    // The object is destroyed without asking the manager. The outstanding callbacks must still
    // run, cue before end, and the look, the entry and the bundle must go too.
    engine::GameObject::DestroyImmediate(timelines.GetTimeLineByPath("Film/Loop")->go.Get());
    EXPECT_EQ(story, "cue second ");
    EXPECT_FALSE(look.skybox || look.fog);
    EXPECT_EQ(timelines.GetTimeLineByPath("Film/Loop"), nullptr);
    EXPECT_FALSE(world.Holds("film"));
}

TEST_F(CutScenes, OverlappingTimelinesLeaveTheFirstSky) {
    for (const bool endsInOrder : {true, false}) {
        timelines.AddTimeLine(1, "Film/Loop", {}, {});
        timelines.AddTimeLine(3, "Film/Other", {}, {});
        // The film started last sets the look. Removing Film/Loop first leaves Dusk and 0.2 in
        // place, while removing Film/Other first brings back Night and 0.5. The sky from before
        // both returns when the second one goes.
        timelines.RemoveTimeLine(endsInOrder ? "Film/Loop" : "Film/Other");
        ASSERT_TRUE(look.skybox);
        EXPECT_EQ(look.skybox->name, endsInOrder ? "Dusk" : "Night");
        EXPECT_EQ(look.fogDensity, endsInOrder ? 0.2f : 0.5f);
        timelines.RemoveTimeLine(endsInOrder ? "Film/Other" : "Film/Loop");
        EXPECT_FALSE(look.skybox || look.fog);
    }
}

TEST_F(CutScenes, ASceneThatChangesItsLookMeanwhileShowsItAfterwards) {
    timelines.AddTimeLine(1, "Film/Loop", {}, {});
    timelines.AddTimeLine(3, "Film/Other", {}, {});
    // The scene changes its own fog while two films cover it. KeepLooksInFront puts the front
    // film's 0.2 back, and 0.75 is kept below it until both films are gone.
    RenderSettingsUtil::SetRenderSettings({.IsChangeFog = true, .FogEnable = true, .Density = 0.75f});
    TimeLine::KeepLooksInFront();
    EXPECT_EQ(look.fogDensity, 0.2f);
    timelines.RemoveTimeLine("Film/Loop");
    timelines.RemoveTimeLine("Film/Other");
    EXPECT_EQ(look.fogDensity, 0.75f);
}

TEST_F(CutScenes, WhoeverWaitsForOneGoesOnWhenTheSceneChanges) {
    timelines.AddTimeLine(2, "Film/Loop", {}, Note("end"));
    // ClearRes doesn't call back itself; the end callback follows in the next frame, when the
    // caller is done clearing.
    timelines.ClearRes();
    EXPECT_EQ(story, "");
    world.app.Frame();
    EXPECT_EQ(story, "end ");
}

TEST_F(CutScenes, ScriptsMayDropAndRestoreTheLookWhileItRuns) {
    timelines.AddTimeLine(1, "Film/Loop", {}, {});
    // Both names are Lua globals, so that the next chunk can go on using them.
    world.Lua(R"(films = Game.CBus.Instance:GetManager("TimelineManager")
                 film = films:GetTimeLineByPath("Film/Loop")
                 films:RestoreRenderSettings("Film/Loop"))");
    EXPECT_FALSE(look.skybox || look.fog);
    EXPECT_EQ(world.Lua("films:SetRenderSettings(film) return tostring(films:GetRenderSettingsData(film).Density)"),
              "0.5");
    EXPECT_TRUE(look.skybox && look.fog);
    // Removal still restores the first sky after a script has dropped the look and set it again.
    timelines.RemoveTimeLine("Film/Loop");
    EXPECT_FALSE(look.skybox || look.fog);
}

TEST_F(CutScenes, CallbacksMayStartAndRemoveTimelines) {
    // The film ends after 120 frames, and its end callback starts itself anew with a cue at 0 that
    // removes it again. The manager's entries thus change while it is calling back. The removed
    // film still gets its end callback, and the loop started in between runs on.
    timelines.AddTimeLine(2, "Film/Once", {}, [&] {
        story += "again ";
        timelines.AddTimeLine(2, "Film/Loop", {}, {});
        timelines.AddTimeLine(2, "Film/Once", {}, Note("end"));
        timelines.SetTimeLineTimeCallback("Film/Once", 0, [&] {
            story += "skip ";
            timelines.CompleteRemoveTimeLine("Film/Once");
        });
    });
    world.app.Frames(130);
    EXPECT_EQ(story, "again skip end ");
    EXPECT_TRUE(timelines.GetTimeLineByPath("Film/Loop")->isRunning);
}

TEST_F(CutScenes, ActorsAreReplacedWhileItRuns) {
    timelines.AddTimeLine(2, "Film/Loop", {}, {});
    auto& actor = *timelines.GetTimeLineByPath("Film/Loop")->go->GetComponentInChildren<engine::SkeletonAnimation>();
    // Two nodes but one figure: when the lists differ in length, nothing is replaced.
    timelines.ReplaceAllActors("Film/Loop", {"Stage", "Stage"}, {"Cast/Cook"});
    EXPECT_EQ(actor.player.data->name, "Guard");
    // A node that doesn't exist is reported and skipped, and the ones after it are still handled.
    // Stage stands for the figure below it.
    timelines.ReplaceAllActors("Film/Loop", {"Wings", "Stage"}, {"Cast/Cook", "Cast/Cook"});
    EXPECT_TRUE(world.Said("没有Wings这个节点"));
    EXPECT_EQ(actor.player.data->name, "Cook");
    timelines.ReplaceConductor("Film/Loop", "Stage.Guard", "Film/Guard");
    EXPECT_EQ(actor.player.data->name, "Guard");
    timelines.ClearRes();
    // The film's clearing must also release the bundle of a figure that was brought in from
    // elsewhere.
    EXPECT_FALSE(world.Holds("cast"));
}

TEST_F(CutScenes, ActorsAreDressedByTheirDottedPath) {
    timelines.AddTimeLine(2, "Film/Loop", {}, {});
    auto& actor = *timelines.GetTimeLineByPath("Film/Loop")->go->GetComponentInChildren<engine::SkeletonAnimation>();
    const std::string winter = R"({"1": [{"resPath": "Cast/Cook", "skinPath": "winter"}]})";
    // Stage itself has no skeleton, so the call is reported and the hat stays off; the actor needs
    // its full path.
    timelines.RefreshSkin("Film/Loop", "Stage", winter, "");
    EXPECT_TRUE(world.Said("尝试刷新Film/Loop  Stage时"));
    EXPECT_EQ(actor.player.GetSkeleton().GetAttachment(0), nullptr);
    timelines.InitSceneCharacterSkin("Film/Loop", "Stage.Guard", winter);
    EXPECT_NE(actor.player.GetSkeleton().GetAttachment(0), nullptr);
    // Skins in the last argument are taken off, those in the one before it are put on.
    timelines.RefreshSkin("Film/Loop", "Stage.Guard", "", winter);
    EXPECT_EQ(actor.player.GetSkeleton().GetAttachment(0), nullptr);
}

TEST_F(CutScenes, WhatIsNoTimelineIsRefused) {
    // A film that can't be loaded counts as over, with its callback in the next frame rather than
    // inside this call.
    timelines.AddTimeLine(1, "Film/Missing", {}, Note("end"));
    EXPECT_EQ(story, "");
    world.app.Frame();
    EXPECT_EQ(story, "end ") << "whoever waits for it goes on";
    EXPECT_TRUE(world.Said("Film/Missing"));
    // Film/Still loads but has no player. It throws and leaves no entry behind, so setting its
    // speed finds no key, and neither its look nor its bundle stays.
    EXPECT_THROW(timelines.AddTimeLine(1, "Film/Still", {}, Note("end")), ArgumentException);
    EXPECT_THROW(timelines.AddTimelineSpeed("Film/Still", 2), MissingKeyException);
    EXPECT_FALSE(look.skybox || world.Holds("film"));
}

}  // namespace
}  // namespace rail::train
