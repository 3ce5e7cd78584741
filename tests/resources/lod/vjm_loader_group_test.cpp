/*
 * Loads small packed meshes through groups of loaders and checks which of them are visible and in
 * which state they end. A level sent to the LOD group makes the loader group load or show the
 * meshes of that level and hide or unload those of the one before. Loads finish within the call
 * or, with WIP_USE_ASYNC set, in later frames, by which time their level may have been given up.
 * Asynchronous results have to be awaited.
 */
#include "resources/lod/vjm_loader_group.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/render/camera.h"
#include "engine/render/mesh_renderer.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "resources/lod/go_culling_watcher.h"
#include "resources/lod/lod_group.h"
#include "resources/lod/vjm_mesh_loader.h"
#include "resources/lod/vjm_simple_mesh.h"
#include "tests/engine/net/wait_until.h"
#include "tests/resources/packed_game.h"

namespace rail {
namespace {

using engine::GameObject;
using LODGroupIJob::LoadState;

constexpr const char* triangle = R"({"vertices": [[0, 0, 0], [0, 2, 0], [1, 0, 0]]})";

class StreamedMeshes : public testing::Test {
protected:
    StreamedMeshes()
        : game("world/*.prefab recursive", {{"World/Wall.mesh", triangle},
                                            {"World/Roof.mesh", triangle},
                                            {"World/Brick.mat", "{}"},
                                            {"World/Village.fbx", R"({"children": [
                        {"components": [{"class": "Engine.MeshFilter", "sharedMesh": {"asset": "Wall.mesh"}}]},
                        {"components": [{"class": "Engine.MeshFilter", "sharedMesh": {"asset": "Roof.mesh"}}]}]})"}}) {}
    // The switch is static, and other tests here expect loads that finish within the call.
    ~StreamedMeshes() override { VJMSimpleMesh::WIP_USE_ASYNC = 0; }

    // Puts the loader on a child of the house, where Visible and Wait find its mesh. The paths go
    // without an extension.
    Ref<VJMeshLoader> Loader(const char* meshPath) {
        auto& loader = GameObject::Create("part", house.GetTransform()).AddComponent<VJMeshLoader>();
        loader.meshType = MeshType::Mesh;
        loader.meshPath = meshPath;
        loader.matPath = {"World/Brick"};
        return loader;
    }
    // A finer level of two meshes and a coarser one.
    VJMLoaderGroup& Group() {
        auto& group = house.AddComponent<VJMLoaderGroup>();
        group.gcKey = "#world";
        group.data = {{.screenRelativeTransitionHeight = 0.5f, .loaders = {Loader("World/Wall"), Loader("World/Roof")}},
                      {.screenRelativeTransitionHeight = 0.1f, .loaders = {Loader("World/Wall")}}};
        // Data and key must be in place first. Show needs the LOD group, which exists once this
        // has run.
        group.Execute(true);
        return group;
    }
    // Plays the manager's part, so no camera or distance is involved.
    void Show(std::int32_t level) { house.GetComponent<LODGroupIJob::LODGroup>()->UpdataState({.lodLevel = level}); }
    int Visible() const {
        int count = 0;
        for (const auto* renderer : house.GetComponentsInChildren<engine::MeshRenderer>()) {
            const auto* filter = renderer->GetComponent<engine::MeshFilter>();
            // An enabled renderer without a mesh draws nothing, so a failed load doesn't count.
            if (renderer->IsEnabled() && filter->sharedMesh) ++count;
        }
        return count;
    }
    // Waits until every requested load has finished.
    void Wait() {
        const auto isUnderWay = [](const VJMSimpleMesh* mesh) {
            return mesh->state == LoadState::Loading || mesh->state == LoadState::UnLoading;
        };
        // Frames must run for loads to finish. A failed or suspended mesh counts as at rest, so a
        // missing asset doesn't hold this up.
        EXPECT_TRUE(engine::WaitUntil([&] {
            game.app.Frame();
            return std::ranges::none_of(house.GetComponentsInChildren<VJMSimpleMesh>(), isUnderWay);
        }));
    }
    // The mesh component sits on the loader's own object. Call this once the level has been
    // requested, since the pointer is dereferenced unchecked.
    static VJMSimpleMesh& Mesh(const Ref<VJMeshLoader>& loader) { return *loader->GetComponent<VJMSimpleMesh>(); }

    PackedGame game;
    GameObject& house = GameObject::Create("House");
};

TEST_F(StreamedMeshes, OneLevelIsShownAtATime) {
    VJMLoaderGroup& group = Group();
    int loaded = 0;
    group.callback = [&] { ++loaded; };
    const std::vector<LODGroupIJob::LOD>& lods = group.lodGroup->m_LODs;
    EXPECT_EQ(Visible(), 0);
    Show(0);
    EXPECT_EQ(Visible(), 2);
    EXPECT_EQ(lods[0].m_Renderers.size(), 2);
    EXPECT_EQ(lods[0].m_Renderers[0]->sharedMaterials.size(), 1);
    Show(1);
    EXPECT_EQ(Visible(), 1);
    Show(0);
    EXPECT_EQ(Visible(), 2);
    EXPECT_EQ(group.StateOf(0), LoadState::Loaded) << "also when it was only hidden";
    // Still two: showing a hidden level again must not add its renderers a second time.
    EXPECT_EQ(lods[0].m_Renderers.size(), 2);
    // Three calls of Show with a level make three callbacks, although the last one had nothing to
    // load.
    EXPECT_EQ(loaded, 3);
    Show(-1);
    EXPECT_EQ(Visible(), 0);
    EXPECT_EQ(game.said, "");
}

TEST_F(StreamedMeshes, ALevelCompletesDespiteMissingAssets) {
    VJMLoaderGroup& group = Group();
    group.data[0].loaders[0]->meshPath = "World/Fence";
    // An empty reference among the loaders must neither be followed nor keep the level from
    // completing.
    group.data[0].loaders.emplace_back();
    group.data.emplace_back();  // a level without meshes
    group.Execute(false);
    for (const std::int32_t asynchronous : {0, 1}) {
        VJMSimpleMesh::WIP_USE_ASYNC = asynchronous;
        Show(0);
        Wait();
        EXPECT_EQ(group.StateOf(0), LoadState::Loaded);
        EXPECT_EQ(Mesh(group.data[0].loaders[0]).state, LoadState::Failed);
        // Of the three entries of level 0, the fence is missing and one is empty; the roof
        // remains.
        EXPECT_EQ(Visible(), 1);
        Show(-1);
    }
    EXPECT_THAT(game.said, testing::HasSubstr("VJMSimpleMesh::missing object World/Fence.fbx   gcKey=#world"));
    // Picks the last level, index 2, which has no meshes and so is complete straight away.
    group.LoadMaxLod();
    EXPECT_EQ(group.StateOf(2), LoadState::Loaded);
}

TEST_F(StreamedMeshes, ALoadThatFinishesAfterUnloadingIsDiscarded) {
    VJMSimpleMesh::WIP_USE_ASYNC = 1;
    const VJMLoaderGroup& group = Group();
    Show(0);
    Show(1);
    EXPECT_EQ(Visible(), 0);
    Wait();
    EXPECT_EQ(Visible(), 1);
    EXPECT_EQ(Mesh(group.data[0].loaders[0]).state, LoadState::UnLoaded);

    Show(0);
    Show(-1);
    Show(0);  // requested again before the first load finishes
    Wait();
    // The unloading in between must not cancel the renewed request.
    EXPECT_EQ(Visible(), 2);
    EXPECT_EQ(group.StateOf(0), LoadState::Loaded);
}

TEST_F(StreamedMeshes, TheSecondUnloadingReleases) {
    const Ref<VJMeshLoader> loader = Loader("World/Wall");
    auto& mesh = loader->Owner().AddComponent<VJMSimpleMesh>();
    mesh.data = loader;
    mesh.Execute(0);
    mesh.Unload(false);
    // The first call merely suspends: the mesh stays in its filter until the second one.
    // Unload(true) below skips this stage.
    EXPECT_EQ(mesh.state, LoadState::Suspended);
    EXPECT_TRUE(mesh.mf->sharedMesh);
    mesh.Unload(false);
    EXPECT_EQ(mesh.state, LoadState::UnLoaded);
    EXPECT_FALSE(mesh.mf->sharedMesh);
    mesh.Execute(0);
    mesh.Unload(true);
    EXPECT_EQ(mesh.state, LoadState::UnLoaded);
}

TEST_F(StreamedMeshes, ModelsMayHaveSeveralMeshes) {
    const Ref<VJMeshLoader> loader = Loader("World/Village");
    loader->meshType = MeshType::FBX;
    auto& mesh = loader->Owner().AddComponent<VJMSimpleMesh>();
    mesh.data = loader;
    for (const std::int32_t asynchronous : {0, 1}) {
        VJMSimpleMesh::WIP_USE_ASYNC = asynchronous;
        for (const char* name : {"Roof", "Chimney"}) {
            // The model holds Wall and Roof. Nothing in it is called Chimney, so the filter exists
            // but has no mesh.
            loader->objName = name;
            mesh.Execute(0);
            Wait();
            ASSERT_TRUE(mesh.mf) << game.said;
            EXPECT_EQ(mesh.mf->sharedMesh ? mesh.mf->sharedMesh->name : "none",
                      std::string_view(name) == "Roof" ? "Roof" : "none");
            // Releases at once, so that the next name is loaded anew instead of the old mesh being
            // shown.
            mesh.Unload(true);
        }
    }
}

TEST_F(StreamedMeshes, CullingLoadsMeshesThatComeIntoRange) {
    GameObject::Create("unfinished", house.GetTransform()).AddComponent<VJMSimpleMesh>();  // has nothing to load
    const Ref<VJMeshLoader> statue = Loader("World/Wall");
    auto& alone = statue->Owner().AddComponent<VJMSimpleMesh>();
    alone.data = statue;
    auto& group = house.AddComponent<VJMLoaderGroup>();
    group.data = {{.loaders = {Loader("World/Wall")}}, {.loaders = {Loader("World/Roof")}}};
    house.SetActive(false);

    auto& camera = GameObject::Create("Camera").AddComponent<engine::Camera>();
    GOCullingWatcher watcher("crunk100_100", camera);
    watcher.AddGO(house, {.enableDisOffset = 0, .updateNow = true});
    EXPECT_TRUE(group.isActived);
    EXPECT_EQ(group.gcKey, "#crunk100_100");
    EXPECT_EQ(Visible(), 1) << "the statue; the house waits for its level";
    Show(0);
    Show(1);
    // The statue plus the roof; the wall of level 0 is hidden again.
    EXPECT_EQ(Visible(), 2);

    camera.GetTransform().SetPosition({1e6f, 0, 0});
    watcher.Debug_FullUpdate(false);
    EXPECT_FALSE(house.IsActiveSelf());
    camera.GetTransform().SetPosition({});
    watcher.Debug_FullUpdate(true);
    EXPECT_EQ(Visible(), 2) << "the house's other level stays hidden";
    // One active, none inactive, one in total: the house is watched as a whole, not mesh by mesh.
    EXPECT_THAT(game.said, testing::EndsWith("激活1，非激活0，总计1\n"));
    watcher.Destory();
    EXPECT_EQ(Visible(), 0);
}

}  // namespace
}  // namespace rail
