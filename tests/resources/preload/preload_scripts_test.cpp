/*
 * Drives the resource classes from Lua scripts, to check that their methods, overloads and return
 * values work from there. The scripts assert on what they see themselves, and the C++ side runs
 * frames, collects bundles and checks what is still loaded. Names that a later script needs are
 * Lua globals, since locals end with their chunk.
 */
#include <gtest/gtest.h>

#include "engine/lua/environment.h"
#include "engine/scene/scene_manager.h"
#include "resources/scenes/layer_manager.h"
#include "tests/resources/packed_game.h"

namespace rail {
namespace {

TEST(ResourcesInScripts, CollectPreloadAndPool) {
    PackedGame game("",
                    {{"Train/Coach.prefab", R"({"name": "Coach"})"}, {"Yard/Crane.prefab", R"({"name": "Crane"})"}});
    engine::LuaEnvironment scripts;
    // The collector is destroyed only after its lists were handed over, and its preload list is
    // empty from then on.
    scripts.DoString(R"(
        local resources = Game.CBus.Instance:GetManager('ResManager')
        local assets = Game.PreloadCollector()
        assets:AddPrewarm('Yard/Crane', 'Prefab')
        resources:PrewarmSyn(assets:GetPrewarmResPathList(), false)
        assets:AddPreload('Train/Coach', 'Prefab', resources)
        resources:AddPreloadList(assets:GetPreloadResPathList(), true, false)
        assets:Destroy()
        assert(#assets:GetPreloadResPathList() == 0))");
    game.app.Frames(3);
    game.Collect();
    EXPECT_TRUE(game.IsLoaded("yard.asset")) << game.said;
    EXPECT_TRUE(game.IsLoaded("train.asset")) << "an object is its key";

    // With a single instance in the pool, the recycled object must be the very one that comes
    // back.
    scripts.DoString(R"(
        local pool = Game.PrefabPool('Train/Coach', 1)
        local coach = pool:Get()
        pool:Recycle(coach, true)
        assert(pool:Get() == coach)
        pool:Dispose())");
}

// The bundle is loaded without a key, so the string 'builder' is what holds it through the first
// collection. No key is put on mesh.asset: it stays and goes with yard.asset, which depends on it.
TEST(ResourcesInScripts, HoldBundlesByKeys) {
    const PackedGame game("", {{"Yard/Crane.prefab", R"({"components": [{"class": "Engine.MeshFilter",
                                       "sharedMesh": {"asset": "/Mesh/Hook.mesh"}}]})"},
                               {"Mesh/Hook.mesh", "{}"}});
    engine::LuaEnvironment scripts;
    scripts.DoString(R"(
        loader = Game.CBus.Instance:GetManager('ResManager').resloader
        assert(loader:GetBundleName('Yard/Crane', 'Prefab') == 'yard.asset')
        assert(loader:GetDepends('yard.asset')[1] == 'mesh.asset')
        assert(loader:FindAssetBundle('Yard/Crane', 'Prefab') == nil)
        loader:LoadAssetBundleByType('Yard/Crane', 'Prefab', nil)
        yard = loader:FindAssetBundle('Yard/Crane', 'Prefab')
        loader:AssignGCKeyOnAB(yard, 'builder'))");
    game.Collect();
    EXPECT_TRUE(game.IsLoaded("yard.asset") && game.IsLoaded("mesh.asset"));
    scripts.DoString("assert(yard.isRoot) loader:ReleaseGCKeyOnAB(yard, 'builder')");
    game.Collect();
    EXPECT_FALSE(game.IsLoaded("yard.asset") || game.IsLoaded("mesh.asset"));
}

TEST(ResourcesInScripts, ALayerDropsObjectsThatWereDestroyedWithoutRemove) {
    // Derives from Object so that a script can hold it and the layer can notice its destruction.
    class Sortable : public Object, public ISetSortOrder {
        void SetSortOrder(std::int32_t) override {}
        float GetPositionZ() const override { return 0; }
    };
    const PackedGame game("", {});
    CBus::Instance().RegManager(Make<LayerManager>());
    auto sortable = std::make_unique<Sortable>();
    engine::LuaEnvironment scripts;
    scripts.Global()->Set("sortable", Value(sortable.get()));
    // An unknown layer such as 99 gives an empty list, not an error. Adding the manager itself
    // fails, as it can't be sorted, and pcall turns that error into false.
    scripts.DoString(R"(
        layers = Game.CBus.Instance:GetManager('LayerManager')
        layers:Add(sortable, 3)
        assert(#layers:GetList(3) == 1 and #layers:GetList(0) == 0 and #layers:GetList(99) == 0)
        assert(not pcall(layers.Add, layers, layers, 3)))");
    // Destroyed while still listed, so the next Update has to drop it.
    sortable = nullptr;
    scripts.DoString("layers:Update() assert(#layers:GetList(3) == 0)");
}

TEST(ResourcesInScripts, LoadScenes) {
    PackedGame game("", {});
    engine::SceneManager::Get().AddScene("Yard", [](engine::Scene&) {});
    engine::LuaEnvironment scripts;
    // The second load returns false since the scene is already there. The final count of one shows
    // that it didn't reach the callback either.
    scripts.DoString(R"(
        pool, loaded = Game.CBus.Instance.scenePool, {}
        local function remember(status, scene) loaded[#loaded + 1] = scene.SceneName end
        assert(pool:LoadSceneSync('Yard', remember, 'Additive'))
        assert(not pool:LoadSceneSync('Yard', remember, 'Additive'), 'it is there already'))");
    game.app.Frames(3);
    scripts.DoString("assert(#loaded == 1 and loaded[1] == 'Yard' and pool:GetSceneInfo('Yard').Valid)");
}

}  // namespace
}  // namespace rail
