/*
 * Creates a scene component in a started game and records its startup as one line of text. The
 * scene's own steps, the patch points between them and the scene-change callbacks all append to
 * that string, so a comparison shows both their order and that none is missing. Startup runs while
 * the component is added, whereas StartScene follows in a later frame. A patch can halt the
 * startup at its first point, to be resumed by hand.
 */
#include "resources/scenes/scene_base.h"

#include <gtest/gtest.h>

#include "base/registry/class_builder.h"
#include "core/hotpatch/bdhu_manager.h"
#include "core/lua/lua_manager.h"
#include "engine/scene/game_object.h"
#include "tests/core/started_game.h"
#include "ui/panels/ui_manager.h"

namespace rail {
namespace {

// Global because the scene objects are created by the engine and have no link to the fixture.
std::string story;

class Hall : public SceneBase {
public:
    void SceneAwake() override {
        SceneBase::SceneAwake();
        sceneName = "Hall";
        story += "awake ";
    }
    void Reg() override { story += "reg "; }
    void Init() override {
        // Set in Init, which comes before the default panel is opened, and found afterwards as the
        // UI manager's home page.
        _defaultPanel = "UI/MainUI/MainUI";
        story += "init ";
    }
    void StartScene() override { story += "start "; }
    void Destory() override { story += "end "; }
};

class SceneBaseTest : public testing::Test {
protected:
    SceneBaseTest() {
        ClassRegistry::Get().Include([](ClassRegistry& classes) { classes.Add<Hall, SceneBase>("Hall"); });
        BDHUManager::Instance()->AddPatch("Hall", BDHUManager::PATCH_TYPE_FUNC, "witness");
        // Notes every patch point it is called for, but breaks only at beforeAwake and only when a
        // test asks for it.
        BDHUManager::Instance()->PushFunc("witness",
                                          [this](std::string_view, std::string_view point, Object*, const Value& args) {
                                              story += "[" + std::string(point) + "] ";
                                              if (point != "beforeAwake" || !isBlocked) return;
                                              resume = args;
                                              BDHUManager::Instance()->SetBreakFlag();
                                          });
        // Drops whatever was recorded while the game started.
        story.clear();
    }
    // The witness captures the fixture, so it must be gone before the fixture is.
    ~SceneBaseTest() override { BDHUManager::Instance()->Clear(); }

    StartedGame game;
    // Declared after the game, because members are initialized in this order and Start needs the
    // finished object.
    CBus& bus = game.Start();
    bool isBlocked = false;
    Value resume;
};

TEST_F(SceneBaseTest, RunsItsStartupStepsInOrder) {
    bus.callbackChangeSence = nullptr;
    bus.callbackChangeSenceDefaultPanel = [] { story += "panel "; };
    engine::GameObject& root = engine::GameObject::Create("root");
    root.AddComponent<Hall>();
    EXPECT_EQ(story,
              "[beforeAwake] awake [beforeReg] reg [beforeInitParams] [beforeInit] init [beforeOpenDefaultPanel] panel "
              "[afterAwake] ");
    EXPECT_EQ(bus.currentScene, "Hall");
    EXPECT_EQ(bus.Get<ui::UIManager>()._homePage, "UI/MainUI/MainUI");

    story.clear();
    // Set too late for the first scene, so "caller" appears only when the second one starts.
    bus.callbackChangeSence = [] { story += "caller "; };
    game.app.Frames(2);
    engine::GameObject::DestroyImmediate(&root);
    EXPECT_EQ(story, "start end ");
    story.clear();
    engine::GameObject::Create("root").AddComponent<Hall>();
    EXPECT_TRUE(story.ends_with("[beforeOpenDefaultPanel] caller [afterAwake] ")) << "in place of the panel: " << story;
}

// The lambda owns the only reference to its capture. If clearing the slot destroyed the running
// lambda, the weak pointer would expire and the story would say "freed".
TEST_F(SceneBaseTest, ACallbackThatReplacesItselfKeepsItsCapturesUntilItReturns) {
    for (std::function<void()>* slot : {&bus.callbackChangeSence, &bus.callbackChangeSenceDefaultPanel}) {
        // This callback takes the place of the panel's, so it must be empty when the other one is
        // tested.
        bus.callbackChangeSence = nullptr;
        story.clear();
        *slot = [slot, captured = std::make_shared<int>()] {
            const std::weak_ptr<int> watched = captured;
            *slot = nullptr;  // as `ChangeScene` does
            story += watched.expired() ? "freed " : "alive ";
        };
        engine::GameObject::Create("root").AddComponent<Hall>();
        EXPECT_TRUE(story.ends_with("alive [afterAwake] ")) << story;
    }
}

TEST_F(SceneBaseTest, APatchMayBlockAndResumeStartup) {
    isBlocked = true;
    engine::GameObject& root = engine::GameObject::Create("root");
    auto& hall = root.AddComponent<Hall>();
    EXPECT_EQ(story, "[beforeAwake] ");
    EXPECT_EQ(SceneBase::bdBlockedScene.Get(), &hall);
    EXPECT_EQ(bus.currentScene, "Login");
    // Continues behind the blocked point: isBlocked is still true, so passing beforeAwake again
    // would stop the scene once more.
    SceneBase::bdBlockedScene->Awake_inner();
    EXPECT_EQ(bus.currentScene, "Hall");
    engine::GameObject::DestroyImmediate(&root);
    // Destroying the scene also empties the static reference to it.
    EXPECT_FALSE(SceneBase::bdBlockedScene);
}

}  // namespace
}  // namespace rail
