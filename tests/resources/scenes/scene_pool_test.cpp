/*
 * Loads, activates and unloads scenes through the scene pool and checks its callbacks, its entries
 * and its side effects on memory and lighting. The pool returns routines, which the fixture starts
 * on a host object and drives by running frames. Callbacks append to one string, while a second
 * helper lists the scenes the pool knows. Tests that start several routines without waiting check
 * how overlapping loads and unloads get along.
 */
#include "resources/scenes/scene_pool.h"

#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/bdhu_manager.h"
#include "core/settings/game_setting.h"
#include "engine/platform/system_info.h"
#include "engine/scene/game_object.h"
#include "engine/testing/headless_app.h"
#include "resources/scenes/scene_render_settings.h"
#include "tests/framework/pools/log_lines.h"

namespace rail {
namespace {

using engine::LoadMode;

// Has no behaviour of its own; it only gives the routines an owner.
class Host : public engine::Behaviour {};

class ScenePoolTest : public testing::Test {
protected:
    ScenePoolTest() {
        for (const char* name : {"Home", "Battle", "TrainMap", "crunk1", "crunk2"})
            scenes.AddScene(name, [](engine::Scene&) {});
        scenes.AddScene(
            "Broken", [](engine::Scene&) { throw Exception("a wall is missing"); }, 7);
        // Well above the limit of 4608 for short memory, so unloads aren't followed by a
        // collection each time.
        engine::SystemInfo::Get().systemMemorySize = 8000;
        // Loads that replace all scenes would otherwise take the host along, and its routines with
        // it.
        engine::GameObject::KeepAcrossScenes(host.Owner());
        scenes.LoadScene("Home");
        app.Frame();
        // The first access creates the bus and its pool while Home is already loaded, so the pool
        // starts with a scene it didn't load itself.
        CBus::Instance();
        told.clear();
    }
    ~ScenePoolTest() override { CBus::Instance().Destroy(); }

    // Starts the routine and runs eight frames, which these tests count on being enough for it to
    // finish.
    void Run(engine::Routine routine) {
        engine::RoutineScheduler::Get().Start(host, std::move(routine));
        app.Frames(8);
    }
    // Records the load's callbacks in the story.
    void Load(const char* name, SceneLoadOptions options) {
        // Makes a callback that writes the scene, the given event and " failed" unless the status
        // is Ok.
        const auto tell = [this](const char* event) {
            return [this, event](SceneLoadStatus status, SceneInfo& info) {
                told += Format("{0} {1}{2}, ", info.SceneName, event, status == SceneLoadStatus::Ok ? "" : " failed");
            };
        };
        const auto progress = [this](SceneInfo&, float part) { told += Format("{0} ", part); };
        Run(pool().LoadSceneAsync(name, options, tell("loaded"), progress, tell("unloaded")));
    }
    void Unload(const char* name) {
        Run(pool().UnloadSceneAsync(name, [this](SceneLoadStatus status, SceneInfo& info) {
            told += info.SceneName.Str() + (status == SceneLoadStatus::Ok ? " gone, " : " stays, ");
        }));
    }
    // Lists the known scenes in the fixed order below, not in the order of loading. Comparing
    // their number with the pool's count exposes leftover entries that no name leads to.
    std::string Known() const {
        std::string names;
        for (const char* name : {"Home", "Battle", "TrainMap", "crunk1", "crunk2", "Broken"}) {
            if (pool().GetSceneInfo(name) != nullptr) names += name + std::string(" ");
        }
        EXPECT_EQ(static_cast<std::size_t>(std::ranges::count(names, ' ')), pool().Count());
        return names;
    }
    static ScenePool& pool() { return CBus::Instance().scenePool(); }

    engine::HeadlessApp app;
    engine::SceneManager& scenes = engine::SceneManager::Get();
    engine::Behaviour& host = engine::GameObject::Create("host").AddComponent<Host>();
    std::string told;
};

// The default options replace the scenes that are there. Progress 1 comes after the loaded
// callback here, and the final unload is refused because a game needs one scene.
TEST_F(ScenePoolTest, ReportsProgressAndCompletesOnce) {
    EXPECT_EQ(pool().ActivatedSceneInfo()->SceneName, "Home");
    Load("Battle", {});
    EXPECT_EQ(told, "0 0.9 Battle loaded, 1 ");
    EXPECT_EQ(Known(), "Battle ");
    EXPECT_EQ(pool().ActivatedSceneInfo()->SceneName, "Battle") << "not the one that was active when last asked";
    told.clear();
    Load("TrainMap", {});
    EXPECT_TRUE(told.find("Battle unloaded, ") != std::string::npos) << told;
    EXPECT_EQ(Known(), "TrainMap ");
    told.clear();
    Unload("TrainMap");
    EXPECT_EQ(told, "TrainMap stays, ") << "the last scene can't go";
    EXPECT_EQ(Known(), "TrainMap ");
}

// All three routines start before any frame runs. Battle is finished before TrainMap is even
// prepared, and the repeated request for TrainMap calls neither callback.
TEST_F(ScenePoolTest, OverlappingSceneChangesTakeTurns) {
    const auto loaded = [this](SceneLoadStatus, SceneInfo& info) { told += info.SceneName.Str() + " loaded, "; };
    const auto prepare = [this](SceneInfo& info) { told += info.SceneName.Str() + " prepared, "; };
    for (const char* name : {"Battle", "TrainMap", "TrainMap"}) {
        engine::RoutineScheduler::Get().Start(host, pool().LoadSceneAsync(name, {}, loaded, {}, {}, prepare));
    }
    app.Frames(24);
    EXPECT_EQ(told, "Battle prepared, Battle loaded, TrainMap prepared, TrainMap loaded, ");
    EXPECT_EQ(Known(), "TrainMap ");
}

// A scene that throws while loading still reports progress 1 and then its failure. Its entry is
// dropped, so the second round runs just like the first and isn't refused as a scene already
// there.
TEST_F(ScenePoolTest, AFailedLoadCanBeRetried) {
    for (int i = 0; i < 2; ++i) {
        told.clear();
        Load("Broken", {.mode = LoadMode::Additive});
        EXPECT_EQ(told, "0 0.9 1 Broken loaded failed, ") << "a loading screen must not wait for it";
        EXPECT_EQ(Known(), "Home ");
    }
    told.clear();
    Load("Home", {});
    EXPECT_EQ(told, "Home loaded failed, ") << "it is there already";
    EXPECT_FALSE(pool().LoadSceneSync("Home", {}, {}));
    EXPECT_FALSE(pool().LoadSceneSync("Nowhere", {}, {}));
    EXPECT_EQ(Known(), "Home ");
}

TEST_F(ScenePoolTest, ASceneThatIsLeftWhileItLoadsDoesNotStay) {
    for (const char* name : {"crunk1", "Broken"}) {
        // Leaves the scene after zero to three frames, to catch the load at different stages.
        for (int frames = 0; frames < 4; ++frames) {
            told.clear();
            engine::RoutineScheduler::Get().Start(host, pool().LoadSceneAsync(name, {.mode = LoadMode::Additive}, {}));
            app.Frames(frames);
            // There is nothing to unload if the entry doesn't exist yet or a failed load has
            // removed it already.
            if (pool().GetSceneInfo(name) == nullptr) continue;
            Unload(name);
            EXPECT_EQ(told, name + std::string(" gone, ")) << "after " << frames << " frames";
            EXPECT_EQ(Known(), "Home ");
        }
    }
}

// The unload of crunk1 isn't awaited, so it overlaps the load of crunk2. When it ends, it must not
// clear an entry that belongs to crunk2 by then. Both scenes are marked to remain, so neither load
// removes the other scene by itself.
TEST_F(ScenePoolTest, ReusedEntriesKeepTheirNewScene) {
    // While one scene unloads, another reuses its pool entry.
    const SceneLoadOptions added{.mode = LoadMode::Additive, .activate = false, .remains = true};
    for (int round = 0; round < 12; ++round) {
        Load("crunk1", added);
        engine::RoutineScheduler::Get().Start(host, pool().UnloadSceneAsync("crunk1"));
        Load("crunk2", added);
        EXPECT_EQ(Known(), "Home crunk2 ");
        Unload("crunk2");
        EXPECT_EQ(Known(), "Home ");
    }
}

// Loading Battle removes crunk2, which isn't marked, but keeps crunk1, which is. Home stays
// throughout, as it wasn't loaded additively.
TEST_F(ScenePoolTest, AnAdditiveLoadReplacesOnlyAdditiveScenesNotMarkedToRemain) {
    Load("crunk1", {.mode = LoadMode::Additive, .remains = true});
    Load("crunk2", {.mode = LoadMode::Additive, .activate = false});
    Load("Battle", {.mode = LoadMode::Additive, .activate = false});
    EXPECT_EQ(Known(), "Home Battle crunk1 ");
    // Takes the marks away without unloading, so the next call finds nothing to unload. Without
    // its mark, crunk1 goes with Battle when crunk2 is loaded.
    pool().ResetAllRemainsScenes();
    Run(pool().UnloadAllRemainsScenes());
    EXPECT_EQ(Known(), "Home Battle crunk1 ");
    pool().ActivateScene(*pool().GetSceneInfo("Home"));
    Load("crunk2", {.mode = LoadMode::Additive, .activate = false, .remains = true});
    EXPECT_EQ(Known(), "Home crunk2 ");
    Run(pool().UnloadAllRemainsScenes());
    EXPECT_EQ(Known(), "Home ");
}

TEST_F(ScenePoolTest, CollectsUnusedAssetsAfterEnoughUnloads) {
    const LogLines lines;
    // Returns the number of forced collections logged since the test began, not just those of this
    // pass.
    const auto pass = [&](const char* name) {
        Load(name, {.mode = LoadMode::Additive, .activate = false});
        Unload(name);
        return std::ranges::count(lines.text, "强制卸载资源!!!");
    };
    // Battle weighs 3 and TrainMap 9, so the sum goes 3, 6, 15. The collection at 15 starts the
    // sum again, and the next Battle brings it only to 3.
    EXPECT_EQ(pass("Battle"), 0);
    EXPECT_EQ(pass("Battle"), 0);
    EXPECT_EQ(pass("TrainMap"), 1) << "3 + 3 + 9 are enough";
    EXPECT_EQ(pass("Battle"), 1) << "counted anew";

    // The limit is inclusive: 4609 isn't short of memory, 4608 is.
    engine::SystemInfo::Get().systemMemorySize = 4609;
    EXPECT_FALSE(ScenePool::IsLowMemoryDevice());
    engine::SystemInfo::Get().systemMemorySize = 4608;
    EXPECT_EQ(pass("Battle"), 2) << "each time where memory is short";
    EXPECT_EQ(pass("crunk1"), 2) << "but for parts of the scenery";
    EXPECT_EQ(ScenePool::GetUnloadWeight("Login"), 1);
    EXPECT_EQ(ScenePool::GetUnloadWeight("LoadingScreen"), 0.5f);
}

TEST_F(ScenePoolTest, ActivatingASceneAppliesItsLighting) {
    // The settings are shared by the whole process, so entries from elsewhere are removed first.
    SceneRenderSettings::GetInstance()->body.list.clear();
    SceneRenderSettingsData light;
    light.sceneName = "Battle";
    light.fogSettings.fog = true;
    light.fogSettings.density = 0.25f;
    ASSERT_TRUE(SceneRenderSettings::GetInstance()->SaveSettings(light));
    // Loading without activation must leave the lighting alone; only ActivateScene applies the
    // saved settings.
    Load("Battle", {.mode = LoadMode::Additive, .activate = false});
    EXPECT_FALSE(engine::RenderSettings::Get().fog);
    pool().ActivateScene(*pool().GetSceneInfo("Battle"));
    EXPECT_TRUE(engine::RenderSettings::Get().fog);
    EXPECT_EQ(engine::RenderSettings::Get().fogDensity, 0.25f);
    // No settings are saved for Home, yet the fog of Battle has to go.
    pool().ActivateScene(*pool().GetSceneInfo("Home"));
    EXPECT_FALSE(engine::RenderSettings::Get().fog) << "one scene's fog doesn't drift into another";
}

// The break flag stops the pool's handling of the unload event, but the caller's callback still
// comes and the entry is still removed.
TEST_F(ScenePoolTest, APatchMayInterceptTheUnloadEvent) {
    BDHUManager::InitInstance();
    BDHUManager& patches = *BDHUManager::Instance();
    patches.AddPatch("ScenePool", BDHUManager::PATCH_TYPE_FUNC, "end");
    patches.PushFunc("end", [&](std::string_view, std::string_view point, Object*, const Value&) {
        told += std::string(point) + ", ";
        if (point == "beforeOnSceneUnload") patches.SetBreakFlag();
    });
    Load("crunk1", {.mode = LoadMode::Additive, .activate = false});
    // Forgets the patch points passed during the load, so that only those of the unload are
    // compared.
    told.clear();
    Unload("crunk1");
    patches.Clear();
    EXPECT_EQ(told, "beforeOnSceneUnload, crunk1 gone, ");
    EXPECT_EQ(Known(), "Home ");
}

}  // namespace
}  // namespace rail
