/*
 * Checks two things a timeline drives: the speech bubble that a clip shows over its speaker, and
 * the camera and lighting that replace those of the world. The bubble tests build a real timeline
 * and run frames past the clip's start and end. The camera tests call the manager from Lua through
 * Switch and compare the render settings before and after. Both also check that the asset bundles
 * are let go: the bubble's when its clip ends, the camera's on Clear.
 */
#include <gtest/gtest.h>

#include "engine/animation/timeline_player.h"
#include "engine/render/camera.h"
#include "engine/render/picture_file.h"
#include "engine/render/texture_2d.h"
#include "engine/ui/image.h"
#include "engine/ui/text/label.h"
#include "story/plot/time_line_camera_manager.h"
#include "story/plot/timeline_word.h"
#include "tests/ui/media_game.h"
#include "tests/ui/panel_game.h"
#include "train/cameras/train_camera_manager.h"

namespace rail::story {
namespace {

using engine::GameObject;

class Subtitles : public testing::Test {
protected:
    Subtitles() {
        // Just this one word exists, so 83200002 serves as the id of a missing text.
        ui::MediaGame::AddTable("TimelineWordFactory", Make<FactoryBase>(&tables::TimelineWordFactory),
                                ui::MediaGame::Row(83200001, "TimelineWord", "<word>发车</word>"));
    }

    // Plays a clip from 0.1 to 0.3 seconds, and returns its speaker.
    static GameObject& Play(int wordId) {
        const auto clip = MakeShared<TimelineWordClip>();
        clip->start = 0.1;
        clip->duration = 0.2;
        clip->settings = {.wordid = wordId, .weight = 300, .offset = 2};
        GameObject& stage = GameObject::Create("Stage");
        GameObject& speaker = GameObject::Create("Guard", stage.GetTransform());
        auto& player = stage.AddComponent<engine::TimelinePlayer>();
        player.asset = MakeShared<engine::TimelineAsset>();
        // The track finds its speaker by this path below the stage, so it has to match the child's
        // name.
        player.asset->tracks.push_back({.path = "Guard", .clips = {clip}});
        player.asset->end = 0.5;
        player.Play();
        return speaker;
    }
    static TimelineWordItem* Bubble() {
        const auto all = GameObject::FindAll(ClassIn(slotOf<TimelineWordItem>));
        return all.empty() ? nullptr : static_cast<TimelineWordItem*>(all.front());
    }
    bool IsHeld(std::string_view path) const {
        // Collects first, so that a bundle does not count as held merely because garbage still
        // refers to it.
        game.Collect();
        return game.bundles().FindAssetBundle(path, ResType::Other, false) != nullptr;
    }

    ui::PanelGame game{{
        {"Paper.png", engine::EncodePng(engine::Texture2D(2, 2))},
        {"Station/pfb_tlword.prefab",
         ui::Node("Bubble", {"Engine.Image", R"(TimelineWordItem, "resPath": "Paper", "rect_tlword": {"object": ""},
                                      "img_bg": {"object": ""}, "lbl_text": {"object": "Text"})"},
                  {ui::Node("Text", {R"(Engine.Label, "fontSize": 56)"})})},
    }};
};

TEST_F(Subtitles, TheBubbleFollowsItsSpeakerDuringTheClipAndLeavesNothingLoaded) {
    GameObject& speaker = Play(83200001);
    // Three frames end before the clip's start at 0.1 seconds. The speaker is moved after that, so
    // the bubble has to take its position later than at Play.
    game.app.Frames(3);
    EXPECT_EQ(Bubble(), nullptr);
    speaker.GetTransform().SetPosition({5, 1, 0});
    game.app.Frames(9);
    ASSERT_NE(Bubble(), nullptr) << game.said;
    EXPECT_EQ(Bubble()->lbl_text->Text(), "发车");
    // The height is the speaker's 1 plus the clip's offset of 2.
    EXPECT_EQ(Bubble()->GetTransform().Position(), (engine::Vector3{5, 3, 0}));
    EXPECT_TRUE(Bubble()->img_bg->GetSprite());
    EXPECT_TRUE(IsHeld("Paper") && IsHeld("Station/pfb_tlword"));

    // By now the clip has passed its end at 0.3 seconds, so the bubble and both of its bundles
    // must be gone.
    game.app.Frames(9);
    EXPECT_EQ(Bubble(), nullptr);
    EXPECT_FALSE(IsHeld("Paper") || IsHeld("Station/pfb_tlword"));
}

TEST_F(Subtitles, ALostSpeakerOrTextLeavesNoBubble) {
    GameObject& speaker = Play(83200001);
    Play(83200002);
    game.app.Frames(12);
    // Destroyed while the bubble is showing; the remaining frames must cope without the speaker.
    GameObject::Destroy(&speaker);
    game.app.Frames(30);
    EXPECT_EQ(Bubble(), nullptr);
    EXPECT_TRUE(game.Said("the subtitle 83200002"));
    // The first and the last match are the same, so the missing text is logged once and not on
    // every frame.
    EXPECT_EQ(game.said.find("the subtitle"), game.said.rfind("the subtitle"));
}

TEST_F(Subtitles, TheBubbleGrowsByTwentyCharactersALine) {
    struct Case {
        int characters;
        float weight, width, height, labelWidth, labelHeight;
    };
    // The width is a hundredth of the weight, kept between 1 and 100: 50 gives 1 and 20000 gives
    // 100. The label is 100 times as wide, less 60, so 4.5 gives 390. Each line adds 0.28 to a
    // height of 1.23 and 200 to the label's, and the 21st character starts the second line.
    constexpr Case cases[] = {
        {0, 50, 1, 1.23f, 40, 0},
        {20, 450, 4.5f, 1.51f, 390, 200},
        {21, 20000, 100, 1.79f, 9940, 400},
    };
    Play(83200001);
    game.app.Frames(12);
    for (const Case& c : cases) {
        std::string text;
        // One such character takes three bytes in UTF-8, so counting bytes instead of characters
        // would give too many lines.
        for (int i = 0; i < c.characters; ++i) text += "字";
        Bubble()->SetWord(text, c.weight);
        EXPECT_FLOAT_EQ(Bubble()->rect_tlword->SizeDelta().x, c.width);
        EXPECT_FLOAT_EQ(Bubble()->rect_tlword->SizeDelta().y, c.height);
        EXPECT_EQ(Bubble()->lbl_text->GetComponent<engine::RectTransform>()->SizeDelta(),
                  (engine::Vector2{c.labelWidth, c.labelHeight}));
    }
}

class TimelineCamera : public testing::Test {
protected:
    TimelineCamera() {
        CBus& bus = CBus::Instance();
        bus.RegManager(Make<train::TrainCameraManager>());
        bus.RegManager(Make<TimeLineCameraManager>());
        // Registers the object as the world camera, so that the manager can find what to switch
        // off and on again.
        bus.Get<train::TrainCameraManager>().AddCamera(train::enCameraType::World, world);
        game.Lua(R"(
            manager = Game.CBus.Instance:GetManager("TimeLineCameraManager")
            function Switch(isOn, sky, cubeMap)
                manager:SetActive(isOn, "Look", 1, 2, 3, 30, 45, sky, "", nil, "Lens", cubeMap, true)
            end)");
    }

    // The members depend on their order: the game comes up first, then the world object is created
    // and the untouched colours are read, before the constructor's body or a test changes them.
    ui::PanelGame game{{
        {"Lens.prefab", R"({"name": "Lens", "components": [{"class": "Engine.Camera"}, {"class": "VJUBer"}]})"},
        {"Look.asset", R"({"class": "Engine.PostProfile"})"},
        {"Sky.png", engine::EncodePng(engine::Texture2D(2, 2))},
    }};
    GameObject& world = GameObject::Create("World");
    engine::RenderSettings& scene = engine::RenderSettings::Get();
    const engine::Color firstSky = scene.ambientSkyColor, firstGround = scene.ambientGroundColor;
};

TEST_F(TimelineCamera, ReplacesTheWorldCameraAndLightingUntilSwitchedOff) {
    game.Lua(R"(Switch(true, "255,0,51", "Sky"))");
    const GameObject& lens = CBus::Instance().mainGO->GetTransform().GetChild(1).Owner();
    EXPECT_TRUE(lens.IsActiveSelf());
    EXPECT_FALSE(world.IsActiveSelf());
    EXPECT_EQ(lens.GetComponent<engine::Camera>()->fieldOfView, 45);
    EXPECT_EQ(lens.GetTransform().Position(), (engine::Vector3{1, 2, 3}));
    EXPECT_NEAR(lens.GetTransform().EulerAngles().x, 30, 0.01);
    // The channels are divided by 255, so 51 becomes 0.2, and the alpha is 1.
    EXPECT_EQ(scene.ambientSkyColor, engine::Color(1, 0, 0.2f, 1));
    // The ground colour was passed empty, so it keeps its value.
    EXPECT_EQ(scene.ambientGroundColor, firstGround);
    EXPECT_EQ(scene.ambientMode, engine::AmbientMode::Trilight);
    EXPECT_TRUE(scene.customReflection);

    game.Lua("Switch(false)");
    EXPECT_FALSE(lens.IsActiveSelf());
    EXPECT_TRUE(world.IsActiveSelf());
    EXPECT_EQ(scene.ambientSkyColor, firstSky);
    EXPECT_EQ(scene.ambientMode, engine::AmbientMode::Skybox);
    EXPECT_FALSE(scene.customReflection);

    const auto isHeld = [&](const char* path) {
        game.Collect();
        return game.bundles().FindAssetBundle(path, ResType::Other, false) != nullptr;
    };
    // Switching off merely hides the lens and keeps the assets for the next time; Clear lets them
    // go.
    EXPECT_TRUE(isHeld("Look") && isHeld("Lens") && isHeld("Sky"));
    game.Lua("manager:Clear()");
    EXPECT_FALSE(isHeld("Look") || isHeld("Lens") || isHeld("Sky"));
}

TEST_F(TimelineCamera, EndsWithItsScene) {
    game.Lua(R"(Switch(true, "255,0,0"))");
    // Clear comes while the lens is still on. It must also drop the saved lighting, or the
    // Switch(false) below would write the old scene's colour into the new one.
    CBus::Instance().Get<TimeLineCameraManager>().Clear();
    EXPECT_FALSE(CBus::Instance().mainGO->GetTransform().GetChild(1).Owner().IsActiveSelf());
    scene.ambientSkyColor = engine::Color(0, 0, 1, 1);  // the next scene's
    game.Lua("Switch(false)");
    EXPECT_EQ(scene.ambientSkyColor, engine::Color(0, 0, 1, 1));
}

TEST_F(TimelineCamera, RestoresTheLightingOfTheSceneThatItLit) {
    auto& scenes = engine::SceneManager::Get();
    engine::Scene& map = scenes.ActiveScene();
    const engine::Color mapSky = engine::RenderSettings::Get().ambientSkyColor;
    game.Lua(R"(Switch(true, "255,0,0"))");
    scenes.AddScene("Station", [](engine::Scene&) {});
    scenes.SetActiveScene(*scenes.LoadScene("Station", engine::LoadMode::Additive));
    // The settings are fetched anew because Get() follows the active scene, which is now the
    // station.
    const engine::Color stationSky = engine::RenderSettings::Get().ambientSkyColor = engine::Color(0, 0, 1, 1);
    game.Lua("Switch(false)");
    EXPECT_EQ(engine::RenderSettings::Get().ambientSkyColor, stationSky);
    // The map was the scene that was lit, so its own settings are restored although it is no
    // longer active.
    EXPECT_EQ(engine::SceneLooks::Get().Of(map).ambientSkyColor, mapSky);
}

TEST_F(TimelineCamera, RestoresOnlyWhatItsLatestActivationChanged) {
    world.SetActive(false);
    // Nothing has been switched on yet, so this must neither wake the world object nor change the
    // lighting.
    game.Lua("Switch(false)");
    // A colour that cannot be read throws before the sky is changed.
    EXPECT_THROW(game.Lua(R"(Switch(true, "red"))"), Exception);
    EXPECT_EQ(scene.ambientSkyColor, firstSky);

    // The second activation saves the red that the first one set, so switching off goes back one
    // step, to red and not to the first sky. The world object was inactive beforehand and stays
    // so.
    game.Lua(R"(Switch(true, "255,0,0") Switch(true, "0,255,0") Switch(false))");
    EXPECT_EQ(scene.ambientSkyColor, engine::Color(1, 0, 0, 1));
    EXPECT_FALSE(world.IsActiveSelf());
}

}  // namespace
}  // namespace rail::story
