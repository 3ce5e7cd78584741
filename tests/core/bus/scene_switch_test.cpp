/*
 * Runs scene changes in a started game and checks which scenes are loaded, which callbacks run and
 * in what order. The fixture adds small scenes to the engine, then requests go through the bus and
 * frames are run until they are carried out. Some effects are checked right after the request,
 * before a frame has passed, because the bus decides them at once. Ref handles tell whether a
 * scene or product still exists: they turn false when it is destroyed.
 */
#include <gtest/gtest.h>

#include "core/settings/game_setting.h"
#include "data/framework/factory_base.h"
#include "data/framework/product.h"
#include "engine/lua/environment.h"
#include "engine/media/audio.h"
#include "engine/render/quality_settings.h"
#include "engine/scene/game_object.h"
#include "resources/loading/bundle_loader.h"
#include "resources/loading/res_manager.h"
#include "resources/scenes/scene_base.h"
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
        // So that the sample game's own battle scene isn't loaded in place of the empty one.
        GameSetting::Instance().buildInSceneNameList.push_back("Battle");
    }
    ~SceneSwitchTest() override { std::erase(GameSetting::Instance().buildInSceneNameList, "Battle"); }
    // Names in loading order, each followed by a space.
    std::string Loaded() const {
        std::string names;
        for (const auto& scene : scenes.Scenes()) names += scene->name.Str() + " ";
        return names;
    }

    // The game is declared first, so it exists before the bus is started from it and is destroyed
    // last.
    StartedGame game;
    engine::SceneManager& scenes = engine::SceneManager::Get();
    CBus& bus = game.Start();
};

TEST_F(SceneSwitchTest, TheNextSceneRunsTheRequestedAction) {
    std::string story;
    bus.ChangeScene(
        "Main", {}, [&] { story += "panel is open, "; },
        [&](engine::Scene& scene, LoadMode) { story += scene.name.Str() + " is loaded, "; });
    // The target is current from the request on, long before it is loaded.
    EXPECT_EQ(bus.currentScene, "Main");
    ASSERT_TRUE(game.Reach("Main"));
    game.app.Frames(2);
    EXPECT_EQ(bus.Get<ui::UIManager>()._homePage, "UI/MainUI/MainUI");
    // An action of its own takes the place of opening the home panel. The story is kept from the
    // first change, so it also shows that the panel came before the loaded callback.
    bus.ChangeScene("Login", [&] { story += "instead of the panel"; });
    ASSERT_TRUE(game.Reach("Login"));
    EXPECT_EQ(story, "panel is open, Main is loaded, instead of the panel");
    EXPECT_EQ(game.faults, "");
}

TEST_F(SceneSwitchTest, ASceneThatWaitsForAnotherKeepsItsAction) {
    const std::vector<std::string> names{"Shed", "Yard", "Port"};
    for (const std::string& name : names) {
        scenes.AddScene(name, [name](engine::Scene& scene) {
            engine::GameObject::Create(name, scene).AddComponent<SceneBase>().sceneName = name;
        });
    }
    std::string story;
    // Each round takes the next two names in the cycle: Shed and Yard, then Port and Shed, then
    // Yard and Port. Thus a requested scene is never the one already there. The second request
    // comes 0 to 5 frames after the first, to meet it at different stages of loading.
    for (std::size_t i = 0; i < 6; ++i) {
        const std::string& first = names[2 * i % 3];
        const std::string& second = names[(2 * i + 1) % 3];
        const auto tell = [&](const std::string& wanted) {
            // The action runs after tell has returned. That works because `wanted` refers to a
            // string in `names`, which outlives the loop.
            return [&story, &wanted, this] { story += wanted + " in " + scenes.ActiveScene().name.Str() + ", "; };
        };
        story.clear();
        bus.ChangeScene(first, tell(first));
        game.app.Frames(static_cast<int>(i));
        bus.ChangeScene(second, tell(second));
        ASSERT_TRUE(game.Reach(second));
        EXPECT_EQ(story, first + " in " + first + ", " + second + " in " + second + ", ") << "after " << i << " frames";
    }
}

TEST_F(SceneSwitchTest, ALoadedSceneIsNotLoadedAgain) {
    const Ref<engine::Scene> login = scenes.ActiveScene();
    // The game starts in Login, so the request finds its scene loaded. The same scene object must
    // survive, and the bus must not be left clearing.
    bus.ChangeScene("Login");
    game.app.Frames(5);
    EXPECT_TRUE(login);
    EXPECT_FALSE(bus.IsClearing);
}

TEST_F(SceneSwitchTest, AdditiveScenesStayUntilRemoved) {
    bool isLoaded = false;
    bus.AddScene("Annex", true, [&](engine::Scene&, LoadMode mode) { isLoaded = mode == LoadMode::Additive; });
    game.app.Frames(5);
    EXPECT_TRUE(isLoaded);
    EXPECT_EQ(Loaded(), "Login Annex ");
    // With false the scene is loaded within the call, so no frames are needed before the check.
    bus.AddScene("Hall", false);
    EXPECT_EQ(Loaded(), "Login Annex Hall ") << "at once";
    bus.RemoveScene("Annex");
    game.app.Frames(5);
    EXPECT_EQ(Loaded(), "Login Hall ");
    EXPECT_EQ(bus.scenePool().GetSceneInfo("Annex"), nullptr);
}

TEST_F(SceneSwitchTest, ARefusedRequestLeavesTheSceneItsBundle) {
    bus.AddScene("Annex", true);
    game.app.Frames(5);
    // Both wait for the annex to go, so the second one sees the first only then.
    for (int i = 0; i < 2; ++i) bus.AddScene("crunk100_100", {.remains = true});
    game.app.Frames(10);
    EXPECT_EQ(Loaded(), "Login crunk100_100 ");
    auto& bundles = dynamic_cast<ResLoaderBundle&>(*bus.Get<ResManager>().resloader());
    // The refused second request must not give up the bundle that the loaded scene still uses; it
    // has to remain a root.
    const ABUnit* bundle = bundles.FindAssetBundle("Scenes/crunk100_100", ResType::Scene, false);
    ASSERT_NE(bundle, nullptr);
    EXPECT_TRUE(bundle->IsRoot());
}

TEST_F(SceneSwitchTest, ScriptsReceiveSceneCallbacks) {
    // The last argument, 2, is the physics mode that comes back in the callback's info, hence
    // Hall2. The function before it is kept and runs when the scene is removed.
    bus.luaEnv().DoString(R"(
        story = ''
        local bus = Game.CBus.Instance
        bus:AddScene('Annex', true, function(scene, mode) story = story .. scene.name .. ' added ' end, false, true)
        bus:SwitchSceneAsync('Hall', function(status, info) story = story .. info.SceneName .. info.PhysicsMode end,
            1, false, true, nil, function(status, info) story = story .. ' left' end, 0, 2))");
    game.app.Frames(10);
    EXPECT_EQ(bus.luaEnv().Global()->Get<String>("story"), "Annex added Hall2");
    bus.luaEnv().DoString("Game.CBus.Instance:RemoveAllRemainsScenes()");
    game.app.Frames(10);
    EXPECT_EQ(bus.luaEnv().Global()->Get<String>("story"), "Annex added Hall2 left");
    EXPECT_EQ(game.faults, "");
}

TEST_F(SceneSwitchTest, TheLoadedCallbackIsCalledOnce) {
    int calls = 0;
    const auto count = [&](engine::Scene&, LoadMode) { ++calls; };
    // An empty name or an empty callback is refused, and nothing is stored for Hall.
    EXPECT_FALSE(bus.SaveSceneLoadedCallback("", count));
    EXPECT_FALSE(bus.SaveSceneLoadedCallback("Hall", {}));
    EXPECT_FALSE(bus.RemoveSceneLoadedCallback("Hall"));
    EXPECT_FALSE(bus.GetSceneLoadedCallback("Hall"));

    bus.AddScene("Annex", {.activate = true});
    game.app.Frames(5);
    // Like a scene loaded directly through the engine.
    scenes.SetActiveScene(*scenes.FindScene("Login"));
    EXPECT_TRUE(bus.SaveSceneLoadedCallback("Annex", count));
    // Another scene's arrival must leave the callback waiting for Annex.
    bus.AfterSceneLoaded(*scenes.FindScene("Login"), LoadMode::Additive);
    EXPECT_EQ(calls, 0) << "not the one that was asked for";
    // The first call uses the callback up, so the second finds none.
    for (int i = 0; i < 2; ++i) bus.AfterSceneLoaded(*scenes.FindScene("Annex"), LoadMode::Additive);
    EXPECT_EQ(calls, 1);
    // Annex was added with activate, so its arrival makes it active again after Login had been put
    // in front.
    EXPECT_EQ(scenes.ActiveScene().name, "Annex");
}

TEST_F(SceneSwitchTest, AdditiveScenesAreReplacedUnlessMarkedToRemain) {
    bus.AddScene("Annex", {.remains = true});
    game.app.Frames(5);
    // Hall isn't marked to remain, so Battle takes its place, while Annex stays beside both.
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
    // The shadows are set with the request, before the scene is loaded.
    EXPECT_EQ(engine::QualitySettings::Get().shadows, engine::ShadowQuality::HardOnly);
    game.app.Frames(5);
    const Ref<engine::Scene> battle = scenes.ActiveScene();
    ASSERT_EQ(battle->name, "Battle");
    // Marks the battle as running; without it the next request would not count as a restart.
    bus.InitParams();  // as the battle's own start does
    bus.ChangeScene("Battle");
    EXPECT_TRUE(bus.isBattleReStart);
    game.app.Frames(5);
    // The restart keeps the scene object instead of loading a new one.
    EXPECT_TRUE(battle);
}

TEST_F(SceneSwitchTest, OnlyARunningBattleRestartsInPlace) {
    // The second request comes before the battle has started, so there is nothing to restart.
    for (int i = 0; i < 2; ++i) bus.ChangeScene("Battle");
    EXPECT_FALSE(bus.isBattleReStart) << "it is still loading";
    game.app.Frames(5);
    const Ref<engine::Scene> battle = scenes.ActiveScene();
    bus.InitParams();  // as the battle's own start does

    bus.ChangeScene("Main");
    // The change to Main has been requested, so the old battle can't be reused even though its
    // scene is still loaded. Both changes are carried out in turn, and the old scene is destroyed
    // on the way.
    bus.ChangeScene("Battle");
    EXPECT_FALSE(bus.isBattleReStart) << "it is being left";
    game.app.Frames(30);
    EXPECT_FALSE(battle);
    EXPECT_EQ(Loaded(), "Battle ") << "a new one, after the main scene";
}

TEST_F(SceneSwitchTest, AScriptCannotFreeProductsThatARunningBattleMayRead) {
    bus.ChangeScene("Battle");
    game.app.Frames(5);
    bus.InitParams();  // as the battle's own start does
    FactoryBase& factory = *bus.GetFactory("LogicFactory");
    Product& logic = factory.ProduceOnce(*factory.GetCA(60000002));
    const Ref<Product> link(logic);
    // Recycling leaves the product to be freed later, as it has no pool to return to.
    logic.Recycle();
    game.app.Frames(5);  // it has no pool, so it is destroyed
    // A script may call InitParams in the middle of a battle, and that must not free the product.
    bus.luaEnv().DoString("Game.CBus.Instance:InitParams()");
    EXPECT_TRUE(link);
    // After a real Clear, the same call does free it.
    bus.Clear();
    bus.InitParams();
    EXPECT_FALSE(link);
}

TEST(SceneSwitch, QuittingBetweenTwoScenesDestroysTheBus) {
    // The temporary game is destroyed at the end of this statement, with the change still under
    // way.
    StartedGame().Start().ChangeScene("Main");
    EXPECT_FALSE(CBus::HasInstance());
}

TEST_F(SceneSwitchTest, AnUnknownSceneIsAnErrorAndNotKept) {
    bus.ChangeScene("Nowhere");
    game.app.Frames(5);
    EXPECT_TRUE(game.Said("场景加载失败!(Status:LoadFailed)"));
    // A failed scene leaves no entry behind, and the next change works as usual.
    EXPECT_EQ(bus.scenePool().GetSceneInfo("Nowhere"), nullptr);
    bus.ChangeScene("Main");
    EXPECT_TRUE(game.Reach("Main"));
}

TEST_F(SceneSwitchTest, ThePlayerIsBackAtTheLoginIfASceneCantBeLoaded) {
    // The failure is tried from the login itself and from another scene; both must end with the
    // login panel open.
    for (const char* from : {"Login", "Main"}) {
        bus.ChangeScene(from);
        ASSERT_TRUE(game.Reach(from));
        bool isActionRun = false;
        bus.ChangeScene("Nowhere", [&] { isActionRun = true; });
        EXPECT_TRUE(game.Reach("Login")) << "from " << from;
        EXPECT_EQ(bus.Get<ui::UIManager>().GetCurrentPanelURL(), "UI/Login/Login");
        // The action was meant for the scene that failed, so it is dropped and not run in Login.
        EXPECT_FALSE(isActionRun);
    }
}

}  // namespace
}  // namespace rail
