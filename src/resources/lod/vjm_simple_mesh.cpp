/*
 * Loads one mesh with its materials and puts them on the object's filter and renderer. Execute
 * takes the synchronous or the queued route, both of which lead to Show and then Finish, where the
 * callback is told. Unload works in two stages: it first disables the renderer and keeps the
 * assets, then drops the references on the next call, or at once if asked to release. The state
 * field links these steps and decides what a repeated call or a late result does.
 */
#include "resources/lod/vjm_simple_mesh.h"

#include <algorithm>

#include "base/registry/convert.h"
#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/assets/asset_bundle.h"
#include "engine/log/log.h"
#include "engine/render/mesh_renderer.h"
#include "engine/scene/game_object.h"
#include "resources/loading/preload_order.h"
#include "resources/loading/res_manager.h"
#include "resources/lod/vjm_mesh_loader.h"

namespace rail {

using engine::GameObject;
using engine::Mesh;

namespace {

ResManager& Resources() { return CBus::Instance().Get<ResManager>(); }

// The path of the mesh asset, or of the model that contains it.
String PathOf(const VJMeshLoader& data) {
    return data.meshType == MeshType::FBX ? String(data.meshPath, ".fbx") : data.meshPath;
}
const Class& TypeOf(const VJMeshLoader& data) {
    return data.meshType == MeshType::FBX ? ClassIn(slotOf<GameObject>) : ClassIn(slotOf<Mesh>);
}

template <class T>
Ref<T> ComponentOn(GameObject& object) {
    T* found = object.GetComponent<T>();
    return found != nullptr ? *found : object.AddComponent<T>();
}

template <class Holder>
Shared<Mesh> FindMesh(const std::vector<Holder*>& holders, std::string_view name) {
    const auto found = std::ranges::find_if(
        holders, [&](const Holder* holder) { return holder->sharedMesh && holder->sharedMesh->name == name; });
    return found == holders.end() ? nullptr : (*found)->sharedMesh;
}

}  // namespace

void VJMSimpleMesh::Execute(std::int32_t lodIndex) {
    HOT_PATCH(VJMSimpleMesh, Execute, lodIndex);
    // Returns without a callback, so a caller that counts results must account for a loaded mesh
    // itself.
    if (!data || state == LoadState::Loading || state == LoadState::Loaded) return;
    _lodIndex = lodIndex;
    // A suspended mesh still has its assets, so showing the renderer is enough. If the renderer is
    // gone, a full load follows.
    if (state == LoadState::Suspended && mr) {
        mr->SetEnabled(true);
        Finish(LoadState::Loaded);
        return;
    }
    state = LoadState::Loading;
    if (WIP_USE_ASYNC == 0) {
        LoadSync();
    } else {
        LoadAsync();
    }
}

void VJMSimpleMesh::LoadSync() { Show(Resources().GetRes(PathOf(*data), TypeOf(*data), gcKey, true)); }

void VJMSimpleMesh::LoadAsync() {
    // Each load gets its own number. If load 1 is abandoned by Unload and Execute starts load 2,
    // the state is Loading again when result 1 arrives, and only 1 != 2 reveals that it is out of
    // date.
    const auto whenLoaded = [mesh = Ref<VJMSimpleMesh>(*this), load = ++_lastLoad](PreloadOrder&,
                                                                                   engine::AssetLoad& request) {
        if (mesh) mesh->LoadAsynCallback(load, request.asset.Get());
    };
    // A model is a template, whose bundle may differ from that of its folder's other files.
    const ResType kind = data->meshType == MeshType::FBX ? ResType::Prefab : ResType::Other;
    Resources().AddPreload(PathOf(*data), &TypeOf(*data), kind, gcKey, whenLoaded);
}

void VJMSimpleMesh::LoadAsynCallback(std::uint32_t load, Object* asset) {
    if (load != _lastLoad) return;
    if (state == LoadState::Loading) {
        Show(asset);
    } else if (state == LoadState::UnLoading) {
        // Unload came while the load was running, so the asset is dropped and the unload completes
        // now.
        state = LoadState::UnLoaded;
    }
}

void VJMSimpleMesh::Show(Object* asset) {
    if (asset == nullptr) {
        if (!std::exchange(errorLogged, true)) {
            engine::Log::Error(Format("VJMSimpleMesh::missing object {0}.fbx   gcKey={1}", data->meshPath, gcKey));
        }
        // A failure is reported too, otherwise the loader group would wait for this mesh forever.
        // Execute may try again later, but errorLogged keeps the message to one per component.
        Finish(LoadState::Failed);
        return;
    }
    mf = ComponentOn<engine::MeshFilter>(Owner());
    mr = ComponentOn<engine::MeshRenderer>(Owner());
    mr->SetEnabled(true);
    if (const Shared<Mesh> mesh = MeshIn(*asset)) {
        if (WIP_USE_SHARED_MESH) {
            mf->sharedMesh = mesh;
        } else {
            mf->sharedMesh = MakeShared<Mesh>(*mesh);
        }
    }
    SetMaterials();
    auto* waiting = data->GetComponent<IVJMMeshLoaderBehavior>();
    if (waiting != nullptr && !waiting->isVJMLoaded()) waiting->OnVJMLoaded();
    Finish(LoadState::Loaded);
}

// A model's skinned meshes are considered only if it has no others.
Shared<Mesh> VJMSimpleMesh::MeshIn(Object& asset) const {
    if (data->meshType == MeshType::Mesh) return Shared<Mesh>(&static_cast<Mesh&>(asset));
    const auto& model = static_cast<GameObject&>(asset);
    const auto filters = model.GetComponentsInChildren<engine::MeshFilter>(engine::Inactive::Include);
    if (!filters.empty()) return FindMesh(filters, data->objName);
    return FindMesh(model.GetComponentsInChildren<engine::SkinnedMeshRenderer>(engine::Inactive::Include),
                    data->objName);
}

void VJMSimpleMesh::SetMaterials() const {
    std::vector<Shared<engine::Material>> materials;
    for (const String& path : data->matPath)
        materials.emplace_back(Resources().GetRes<engine::Material>(path, gcKey, true));
    mr->sharedMaterials = std::move(materials);
    mr->shadowCasting = data->mode;
    mr->receiveShadows = data->reveiveShadow;
}

void VJMSimpleMesh::Finish(LoadState result) {
    // Set before the callback, which may read the state or unload the mesh again.
    state = result;
    if (callback) callback(_lodIndex);
}

void VJMSimpleMesh::Unload(bool andRelease) {
    HOT_PATCH(VJMSimpleMesh, Unload, andRelease);
    if (state == LoadState::None || state == LoadState::UnLoaded) return;
    if (state == LoadState::Loading) {
        // A running load isn't cancelled; LoadAsynCallback finishes the unload when its result
        // comes.
        state = LoadState::UnLoading;
        return;
    }
    if (!mr) return;
    const bool hasShape = mf && mf->sharedMesh && mf->sharedMesh->VertexCount() > 0;
    // An empty mesh isn't kept, and one already suspended falls through to the full unload, so a
    // second Unload(false) releases what the first one hid.
    if (WIP_ALLOW_SUSPEND && !andRelease && state != LoadState::Suspended && hasShape) {
        mr->SetEnabled(false);
        state = LoadState::Suspended;
        return;
    }
    mr->sharedMaterials.clear();
    if (mf) mf->sharedMesh = nullptr;
    state = LoadState::UnLoaded;
}

}  // namespace rail
