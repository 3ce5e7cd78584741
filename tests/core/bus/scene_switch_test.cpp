#include <gtest/gtest.h>

#include "core/settings/game_setting.h"
#include "engine/media/audio.h"
#include "engine/render/quality_settings.h"
#include "engine/scene/game_object.h"
#include "resources/scenes/scene_pool.h"
#include "tests/core/started_game.h"
#include "ui/panels/ui_manager.h"

namespace rail {
namespace {

using engine::LoadMode;

class SceneSwitchTest : public testing::Test {
protected:
    SceneSwitchTest() {
        for (const char* name : {"Hall", "Battle", "Annex"}) {
            scenes.AddScene(name, [](engine::Scene& scene) { engine::GameObject::Create("root", scene); });
        }
    }
    std::string Loaded() const {
        std::string names;
        for (const auto& scene : scenes.Scenes()) names += scene->name.Str() + " ";
        return names;
    }

    StartedGame game;
    engine::SceneManager& scenes = engine::SceneManager::Get();
    CBus& bus = game.Start();
};

TEST_F(SceneSwitchTest, TheNextSceneRunsWhatTheChangeAskedFor) {
    std::string story;
    bus.ChangeScene(
        "Main", {}, [&] { story += "panel is open, "; },
        [&](engine::Scene& scene, LoadMode) { story += scene.name.Str() + " is loaded, "; });
    EXPECT_EQ(bus.currentScene, "Main");
    ASSERT_TRUE(game.Reach("Main"));
    game.app.Frames(2);
    EXPECT_EQ(bus.Get<UIManager>("UIManager")._homePage, "UI/MainUI/MainUI");
    bus.ChangeScene("Login", [&] { story += "instead of the panel"; });
    ASSERT_TRUE(game.Reach("Login"));
    EXPECT_EQ(story, "panel is open, Main is loaded, instead of the panel");
    EXPECT_EQ(game.faults, "");
}

TEST_F(SceneSwitchTest, ASceneThatIsThereIsNotLoadedAgain) {
    const Ref<engine::Scene> login = scenes.ActiveScene();
    bus.ChangeScene("Login");
    game.app.Frames(5);
    EXPECT_TRUE(login);
    EXPECT_FALSE(bus.IsClearing);
}

TEST_F(SceneSwitchTest, AddedScenesStandBesideTheFirstUntilRemoved) {
    bool isLoaded = false;
    bus.AddScene("Annex", true, [&](engine::Scene&, LoadMode mode) { isLoaded = mode == LoadMode::Additive; });
    game.app.Frames(5);
    EXPECT_TRUE(isLoaded);
    EXPECT_EQ(Loaded(), "Login Annex ");
    bus.AddScene("Hall", false);
    EXPECT_EQ(Loaded(), "Login Annex Hall ") << "at once";
    bus.RemoveScene("Annex");
    game.app.Frames(5);
    EXPECT_EQ(Loaded(), "Login Hall ");
    EXPECT_EQ(bus.scenePool().GetSceneInfo("Annex"), nullptr);
}

TEST_F(SceneSwitchTest, AddedScenesGoWithTheNextUnlessTheyAreToRemain) {
    bus.AddScene("Annex", true, {}, false, true);
    game.app.Frames(5);
    bus.AddScene("Hall", true);
    game.app.Frames(5);
    bus.AddScene("Battle", true);
    game.app.Frames(5);
    EXPECT_EQ(Loaded(), "Login Annex Battle ");
    bus.ChangeScene("Main");
    ASSERT_TRUE(game.Reach("Main"));
    EXPECT_EQ(Loaded(), "Main ") << "a full change leaves nothing";
}

TEST_F(SceneSwitchTest, ABattleHasHardShadowsAndStartsAgainInPlace) {
    bus.ChangeScene("Battle");
    EXPECT_EQ(engine::QualitySettings::Get().shadows, engine::ShadowQuality::HardOnly);
    game.app.Frames(5);
    const Ref<engine::Scene> battle = scenes.ActiveScene();
    ASSERT_EQ(battle->name, "Battle");
    bus.InitParams();  // as the battle's own start does
    bus.ChangeScene("Battle");
    EXPECT_TRUE(bus.isBattleReStart);
    game.app.Frames(5);
    EXPECT_TRUE(battle);
}

TEST_F(SceneSwitchTest, AnUnknownSceneIsAnErrorAndNotKept) {
    bus.ChangeScene("Nowhere");
    game.app.Frames(5);
    EXPECT_TRUE(game.Said("场景加载失败!(Status:LoadFailed)"));
    EXPECT_EQ(bus.scenePool().GetSceneInfo("Nowhere"), nullptr);
    bus.ChangeScene("Main");
    EXPECT_TRUE(game.Reach("Main"));
}

}  // namespace
}  // namespace rail
