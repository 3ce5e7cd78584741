/*
 * Registers the scene, screen, render settings and draw order classes under the names that scripts
 * use. Where a C++ signature doesn't suit a script, a small adapter stands between them: it turns
 * callbacks that take a record pointer into the pool's callbacks that take a reference, gathers
 * loose arguments into load options, and wraps routines in shared objects. `DescribeScenes` is the
 * entry point; it includes the descriptions from other modules first, then adds the enumerations,
 * and then the classes.
 */
#include "resources/scenes/scenes_classes.h"

#include "base/registry/class_builder.h"
#include "data/describe_data.h"
#include "engine/describe.h"
#include "engine/lua/routine.h"
#include "engine/render/camera.h"
#include "engine/render/lod_group.h"
#include "resources/lod/lod_classes.h"
#include "resources/scenes/image_helper_mo.h"
#include "resources/scenes/layer_manager.h"
#include "resources/scenes/render_settings_util.h"
#include "resources/scenes/scene_base.h"
#include "resources/scenes/scene_data.h"
#include "resources/scenes/scene_pool.h"
#include "resources/scenes/scene_view_align.h"
#include "resources/scenes/screen_helper.h"
#include "resources/scenes/sorted_renderer.h"

namespace rail {

namespace {

// Scripts get the scene's record as an object.
using WhenChanged = std::function<void(SceneLoadStatus status, SceneInfo* info)>;
using WhenProgressed = std::function<void(SceneInfo* info, float progress)>;
using BeforeLoad = std::function<void(SceneInfo* info)>;

// An empty callback must stay empty. Wrapped in a lambda it would look set, and calling it would
// throw `std::bad_function_call`. The script's callback is captured by value because the load goes
// on after the registered function has returned. The result also serves as the unload callback.
SceneLoaded ForPool(const WhenChanged& callback) {
    if (!callback) return {};
    return [callback](SceneLoadStatus status, SceneInfo& info) { callback(status, &info); };
}

// Chosen over the other overloads by the callback's type; the record still comes first and the
// progress second.
SceneLoadProgress ForPool(const WhenProgressed& callback) {
    if (!callback) return {};
    return [callback](SceneInfo& info, float progress) { callback(&info, progress); };
}

ScenePreLoad ForPool(const BeforeLoad& callback) {
    if (!callback) return {};
    return [callback](SceneInfo& info) { callback(&info); };
}

// One body for a name, a build index and a record: the type of `scene` picks the pool's overload.
// Each of those ends up with its own name or index by value, so the routine doesn't depend on the
// script's argument staying alive.
template <class Scene>
Shared<engine::PendingRoutine> UnloadFromScript(ScenePool& pool, const Scene& scene, const WhenChanged& callback) {
    return MakeShared<engine::PendingRoutine>(pool.UnloadSceneAsync(scene, ForPool(callback)));
}

// Only the mode, `activate` and `remains` come from the script. The physics and unload options
// keep the defaults of `SceneLoadOptions`. The order of the parameters is the order in which
// scripts pass them.
Shared<engine::PendingRoutine> LoadFromScript(ScenePool& pool, const String& name, const WhenChanged& onLoaded,
                                              engine::LoadMode mode, bool activates, bool remains,
                                              const WhenProgressed& onProgressed, const WhenChanged& onUnloaded,
                                              const BeforeLoad& onPreLoad) {
    return MakeShared<engine::PendingRoutine>(
        pool.LoadSceneAsync(name, {.mode = mode, .activate = activates, .remains = remains}, ForPool(onLoaded),
                            ForPool(onProgressed), ForPool(onUnloaded), ForPool(onPreLoad)));
}

// There is no progress callback here, so `onUnloaded` directly follows `remains`. A script that
// switches between the two ways of loading must shift its later arguments.
bool LoadAtOnceFromScript(ScenePool& pool, const String& name, const WhenChanged& onLoaded, engine::LoadMode mode,
                          bool activates, bool remains, const WhenChanged& onUnloaded, const BeforeLoad& onPreLoad) {
    return pool.LoadSceneSync(name, {.mode = mode, .activate = activates, .remains = remains}, ForPool(onLoaded),
                              ForPool(onUnloaded), ForPool(onPreLoad));
}

// The pool keeps ownership, and scripts get plain pointers in insertion order. The vector is a
// snapshot, so scenes added or removed later don't change it. Entries are pooled, so a pointer
// kept by a script may later describe another scene.
std::vector<SceneInfo*> RecordsOf(const ScenePool& pool) {
    std::vector<SceneInfo*> records;
    for (const auto& info : pool.SceneCaches()) records.push_back(info.get());
    return records;
}

void DescribePool(ClassRegistry& classes) {
    using I = SceneInfo;
    // Among the load options only "Remains" has a setter. It still matters after loading, because
    // a later additive load decides by it whether this scene stays. A build index of 0 counts as
    // valid and -1 doesn't.
    classes.Add<I>("Scenes.Data.SceneInfo")
        .ReadOnlyField("BuildIndex", &I::BuildIndex)
        .ReadOnlyField("SceneName", &I::SceneName)
        .ReadOnlyField("Path", &I::Path)
        .Property("Valid", &I::Valid)
        .Property(
            "BuildIndexValid", +[](const I& info) { return info.BuildIndex >= 0; })
        .Property(
            "SceneNameValid", +[](const I& info) { return !info.SceneName.IsNullOrEmpty(); })
        .Property(
            "PathValid", +[](const I& info) { return !info.Path.IsNullOrEmpty(); })
        .Property("IsActive", &I::IsActive)
        .Property(
            "Activate", +[](const I& info) { return info.Options.activate; })
        .Property(
            "Remains", +[](const I& info) { return info.Options.remains; },
            +[](I& info, bool remains) { info.Options.remains = remains; })
        .Property(
            "Mode", +[](const I& info) { return info.Options.mode; })
        .Property(
            "PhysicsMode", +[](const I& info) { return info.Options.physics; })
        .Property(
            "UnloadOptions", +[](const I& info) { return info.Options.unload; })
        .ReadOnlyField("Target", &I::Target);
    using P = ScenePool;
    // The lists in braces are defaults for the last parameters. `LoadSceneAsync` with only a name
    // gets no callbacks, mode 0, `activates` true and `remains` false. They must match the
    // adapters in number and order: 7 values for `LoadFromScript` and 6 for
    // `LoadAtOnceFromScript`. The casts pick one overload of `GetSceneInfo` each.
    classes.Add<P>("Scenes.Control.ScenePool")
        .Property("Count", &P::Count)
        .Property("ActivatedSceneInfo", &P::ActivatedSceneInfo)
        .Method("GetSceneInfo", static_cast<I* (P::*)(std::int32_t) const>(&P::GetSceneInfo))
        .Method("GetSceneInfo", static_cast<I* (P::*)(std::string_view) const>(&P::GetSceneInfo))
        .Property("SceneCaches", RecordsOf)
        .Method("ActivateScene", &P::ActivateScene)
        .Method("LoadSceneSync", LoadAtOnceFromScript, {nullptr, 0, true, false, nullptr, nullptr})
        .Method("LoadSceneAsync", LoadFromScript, {nullptr, 0, true, false, nullptr, nullptr, nullptr})
        .Method("UnloadSceneAsync", UnloadFromScript<String>, {nullptr})
        .Method("UnloadSceneAsync", UnloadFromScript<SceneInfo>, {nullptr})
        .Method("UnloadSceneAsync", UnloadFromScript<std::int32_t>, {nullptr})
        .Method(
            "UnloadAllRemainsScenes",
            +[](P& pool) { return MakeShared<engine::PendingRoutine>(pool.UnloadAllRemainsScenes()); })
        .Method("ResetAllRemainsScenes", &P::ResetAllRemainsScenes)
        .Static("IsLowMemoryDevice", P::IsLowMemoryDevice)
        .Static("GetUnloadWeight", P::GetUnloadWeight)
        .Method("UnloadUnusedAssets", &P::UnloadUnusedAssets);
}

void DescribeScreen(ClassRegistry& classes) {
    classes.Add<ScreenHelper>("ScreenHelper")
        .Static("TrySetResolution", ScreenHelper::TrySetResolution)
        .Static("SetResolution", ScreenHelper::SetResolution);
    using D = RenderSettingsData;
    // Has a constructor so that scripts can build one, fill it and pass it on, for example to
    // `SetSkybox`.
    classes.Add<D>("RenderSettingsData")
        .Constructor<>()
        .Field("SkyboxMaterialResPath", &D::SkyboxMaterialResPath)
        .Field("SkyboxMaterial", &D::SkyboxMaterial)
        .Field("IsChangeFog", &D::IsChangeFog)
        .Field("FogEnable", &D::FogEnable)
        .Field("StrFogColor", &D::StrFogColor)
        .Field("FogColor", &D::FogColor)
        .Field("StrFogMode", &D::StrFogMode)
        .Field("FogMode", &D::FogMode)
        .Field("Density", &D::Density);
    using U = RenderSettingsUtil;
    // `SetSkybox` is registered twice under one name, for a material and for a settings record.
    // Without the casts its address would be ambiguous.
    classes.Add<U>("RenderSettingsUtil")
        .Static("GetCurrentRenderSettingsData", U::GetCurrentRenderSettingsData)
        .Static("SetRenderSettings", U::SetRenderSettings)
        .Static("SetSkybox", static_cast<void (*)(Shared<engine::Material>)>(U::SetSkybox))
        .Static("SetSkybox", static_cast<void (*)(const D&)>(U::SetSkybox))
        .Static("SetFog", U::SetFog)
        .Static("GetColorFromStr", U::GetColorFromStr)
        .Static("GetFogModeFromStr", U::GetFogModeFromStr);
    classes.Add<RenderSettingsHelper>("RenderSettingsHelper")
        .Static("GetCustomReflectionCubemap", RenderSettingsHelper::GetCustomReflectionCubemap)
        .Static("SetCustomReflectionCubemap", RenderSettingsHelper::SetCustomReflectionCubemap);
}

// Casts sideways from the object to the interface, which succeeds only if the object's class has
// both. Throwing here stops the call before the layer manager is reached, and the message
// describes the object that was passed.
ISetSortOrder& AsSortable(Object& object) {
    auto* sortable = dynamic_cast<ISetSortOrder*>(&object);
    if (sortable == nullptr) throw InvalidCastException(Describe(Value(&object)) + " has no draw order");
    return *sortable;
}

// The reverse cast. Entries that aren't an `Object` can't be handed to scripts and are left out,
// so a layer of 3 with one such entry gives 2.
std::vector<Object*> ObjectsInLayer(LayerManager& layers, LayerManager::Enum_OrderType type) {
    std::vector<Object*> objects;
    for (ISetSortOrder* sortable : layers.GetList(type)) {
        if (auto* object = dynamic_cast<Object*>(sortable)) objects.push_back(object);
    }
    return objects;
}

}  // namespace

void DescribeScenes(ClassRegistry& classes) {
    // Classes below name engine types such as `Behaviour` and `Component` as their bases, so the
    // engine's description goes first.
    classes.Include(engine::DescribeEngine);
    classes.Include(DescribeData);
    classes.Include(DescribeLod);

    // Added ahead of `DescribePool`, whose properties and callbacks carry values of these types.
    classes.AddEnumeration<ScenePhysicsMode>("ScenePhysicsMode", {{"None", ScenePhysicsMode::None},
                                                                  {"Physics2D", ScenePhysicsMode::Physics2D},
                                                                  {"Physics3D", ScenePhysicsMode::Physics3D}});
    classes.AddEnumeration<SceneUnloadOptions>(
        "SceneUnloadOptions", {{"None", SceneUnloadOptions::None},
                               {"UnloadAllEmbeddedSceneObjects", SceneUnloadOptions::UnloadAllEmbeddedSceneObjects}});
    classes.AddEnumeration<SceneLoadStatus>("SceneLoadStatus", {{"Ok", SceneLoadStatus::Ok},
                                                                {"UnloadFailed", SceneLoadStatus::UnloadFailed},
                                                                {"LoadFailed", SceneLoadStatus::LoadFailed}});
    DescribePool(classes);
    DescribeScreen(classes);

    using Layer = LayerManager::Enum_OrderType;
    // Scripts pass and receive plain objects while the manager works with `ISetSortOrder`, so
    // adding, removing and listing go through the two casting helpers above.
    classes.Add<LayerManager, ManagerBase>("LayerManager")
        .Method(
            "Add", +[](LayerManager& layers, Object& obj, Layer type) { layers.Add(AsSortable(obj), type); })
        .Method(
            "Remove", +[](LayerManager& layers, Object& obj, Layer type) { layers.Remove(AsSortable(obj), type); })
        .Method("GetList", ObjectsInLayer)
        .Method("Update", &LayerManager::Update);
    // Assigning the property calls `SetOrderType`, not a bare write to a field.
    classes.Add<SortedRenderer, engine::Behaviour>("SortedRenderer")
        .StoredProperty("orderType", &SortedRenderer::OrderType, &SortedRenderer::SetOrderType);
    classes.Add<ImageHelperMO, engine::Behaviour>("ImageHelperMO");

    classes.Add<SceneChunk>("SceneChunk")
        .Field("bounds", &SceneChunk::bounds)
        .Field("lodGroupsName", &SceneChunk::lodGroupsName)
        .Field("lodGroups", &SceneChunk::lodGroups)
        .Field("meshGroupsName", &SceneChunk::meshGroupsName)
        .Field("meshGroups", &SceneChunk::meshGroups);
    classes.Add<SceneData::Cell>("SceneData.Cell").Field("x", &SceneData::Cell::x).Field("y", &SceneData::Cell::y);
    // Scripts must use the registered spelling, `crunkData` included.
    classes.Add<SceneData, engine::Component>("SceneData")
        .Field("rowSize", &SceneData::rowSize)
        .Field("colSize", &SceneData::colSize)
        .Field("rowCount", &SceneData::rowCount)
        .Field("colCount", &SceneData::colCount)
        .Field("grids", &SceneData::grids)
        .Field("crunkData", &SceneData::crunkData);
    classes.Add<SceneBase, engine::Behaviour>("SceneBase").ReadOnlyField("sceneName", &SceneBase::sceneName);
    classes.Add<SceneGizmosHandler, engine::Component>("SceneGizmosHandler");
    // A `cam` assigned by a script takes precedence, as `Execute` searches only when it is empty.
    classes.Add<SceneViewAlign, engine::Component>("SceneViewAlign")
        .Field("cam", &SceneViewAlign::cam)
        .Method("Execute", &SceneViewAlign::Execute);
}

}  // namespace rail
