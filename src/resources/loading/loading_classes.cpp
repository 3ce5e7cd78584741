/*
 * Registers the loading types and their members with the class registry, under the names by which
 * scripts reach them. Most entries bind a member directly. Where a C++ signature takes references,
 * spans or reference callbacks, a small adapter accepts pointers, vectors or pointer callbacks
 * instead, rejects nulls where the C++ side can't take them, and forwards the call.
 * DescribeLoading is the entry point and registers base classes before the classes that name them.
 */
#include "resources/loading/loading_classes.h"

#include "base/registry/class_builder.h"
#include "data/describe_data.h"
#include "data/framework/factory_order.h"
#include "engine/assets/asset_bundle.h"
#include "engine/assets/sprite_atlas.h"
#include "engine/render/material.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/skeleton/skeleton_data.h"
#include "resources/loading/bundle_loader.h"
#include "resources/loading/editor_loader.h"
#include "resources/loading/key_conversion.h"
#include "resources/loading/preload_order.h"
#include "resources/loading/res_manager.h"
#include "resources/preload/prefab_pool.h"
#include "resources/preload/preload_collector.h"

namespace rail {

namespace {

// The type comes in as a pointer because a script can pass null. That must be stopped here, since
// the manager takes a reference and the pointer is dereferenced right after the check.
Object* GetRes(ResManager& resources, std::string_view path, const Class* type, const ResKey& gcKey,
               bool useDefaultGCKey) {
    if (type == nullptr) convert::ThrowNullArgument(slotOf<Object>);
    return resources.GetRes(path, *type, gcKey, useDefaultGCKey);
}

using WhenLoaded = std::function<void(PreloadOrder* order, engine::AssetLoad* request)>;

// Adapts the script's callback, which takes pointers, to the manager's, which takes references.
// Unlike in GetRes, a null `type` is passed on, because an order without a type matches any type.
Shared<PreloadOrder> AddPreload(ResManager& resources, std::string_view resPath, const Class* type, ResType resType,
                                const ResKey& gcKey, const WhenLoaded& callback, const Value& callbackArgs,
                                bool andStartLoadQueue) {
    ResManager::WhenLoaded whenLoaded;
    // An empty callback must stay empty. Wrapped in a lambda, it would test as set, so the queue's
    // check before the call would pass and the call would throw std::bad_function_call. The lambda
    // copies `callback`, because the load completes after this function has returned.
    if (callback) whenLoaded = [callback](PreloadOrder& order, engine::AssetLoad& load) { callback(&order, &load); };
    return resources.AddPreload(resPath, type, resType, gcKey, whenLoaded, callbackArgs, andStartLoadQueue);
}

using ProvideAtlasToScript = std::function<void(engine::SpriteAtlas* atlas)>;

using OrderList = std::vector<Shared<PreloadOrder>>;

// Checks the list rather than filtering it: {a, null, b} throws, while {a, b} and an empty list
// come back unchanged. The result is the argument itself, not a copy, so it lives only as long as
// `orders`. The check comes first because the loader dereferences each order without testing it.
const OrderList& WithoutNulls(const OrderList& orders) {
    // The projection compares the raw pointers, so the search finds the first order that holds no
    // object.
    if (std::ranges::find(orders, nullptr, &Shared<PreloadOrder>::Get) != orders.end())
        convert::ThrowNullArgument(slotOf<PreloadOrder>);
    return orders;
}

// Registers the two helpers that gather or pool assets ahead of use. They are kept apart from the
// loaders and the manager, and DescribeLoading calls this once.
void DescribePreloading(ClassRegistry& classes) {
    using C = PreloadCollector;
    // AddId is registered twice under one name, once for a number and once for a FactoryOrder. The
    // casts are needed because the bare name doesn't say which overload's address to take, and the
    // two also differ in their return type.
    classes.Add<C>("PreloadCollector")
        .Constructor<>()
        .Field("context", &C::context)
        .Method("AddId", static_cast<void (C::*)(std::int32_t)>(&C::AddId))
        .Method("AddId", static_cast<bool (C::*)(const FactoryOrder&)>(&C::AddId))
        .Method("AddPrewarm", &C::AddPrewarm)
        .Method("AddPreload", &C::AddPreload)
        .Method("GetPrewarmResPathList", &C::GetPrewarmResPathList)
        .Method("GetPreloadResPathList", &C::GetPreloadResPathList)
        .Method("Clear", &C::Clear)
        .Method("Destroy", &C::Destroy);
    classes.Add<PrefabPool>("PrefabPool")
        .Constructor<std::string_view, int>({0})
        .Method("PreLoad", &PrefabPool::PreLoad)
        .Method("Get", &PrefabPool::Get, {nullptr})
        .Method("Recycle", &PrefabPool::Recycle)
        .Method("Dispose", &PrefabPool::Dispose);
}

}  // namespace

void DescribeLoading(ClassRegistry& classes) {
    classes.Include(DescribeData);
    // The names are spelled out next to the values, so a new ResType value has no name in scripts
    // until it is added here as well.
    classes.AddEnumeration<ResType>("ResManager.ResType", {{"Prefab", ResType::Prefab},
                                                           {"Scene", ResType::Scene},
                                                           {"Other", ResType::Other},
                                                           {"Material", ResType::Material},
                                                           {"AssetBundle", ResType::AssetBundle}});
    // Scripts receive orders in their preload callbacks and can read what was asked for and their
    // own `callbackArgs`. The fields are read-only, and the key, the type and the callback aren't
    // exposed.
    classes.Add<PreloadOrder>("PreloadCollector.PreloadOrder")
        .ReadOnlyField("path", &PreloadOrder::path)
        .ReadOnlyField("resType", &PreloadOrder::resType)
        .ReadOnlyField("callbackArgs", &PreloadOrder::callbackArgs);
    DescribePreloading(classes);
    // Must come before ResLoaderEditor and ResLoaderBundle, which name it as their base.
    // SetWhiteList needs an adapter because the loader takes a span: the vector passed by the
    // script converts to one that is valid during the call.
    classes.Add<IResLoader>("IResLoader")
        .Property("debug_numGetResInFrame", &IResLoader::debug_numGetResInFrame)
        .Method(
            "SetWhiteList", +[](IResLoader& loader, const std::vector<String>& list,
                                std::string_view key) { loader.SetWhiteList(list, key); })
        .Method("BatchRelease", &IResLoader::BatchRelease, {""})
        .Method("ClearWhiteList", &IResLoader::ClearWhiteList);
    // No constructor is registered, so scripts can't build a unit themselves. They get one from a
    // loader, for example through CreateABUnit or FindAssetBundle, and see its state read-only.
    classes.Add<ABUnit>("ResLoaderBundle.ABUnit")
        .ReadOnlyField("bundleName", &ABUnit::bundleName)
        .ReadOnlyField("assetBundle", &ABUnit::assetBundle)
        .ReadOnlyField("softUnload", &ABUnit::softUnload)
        .Property("isRoot", &ABUnit::IsRoot)
        .Property("IsLoaded", &ABUnit::IsLoaded)
        .Property("SizeText", &ABUnit::SizeText)
        .Method("GetSpriteFromCache", &ABUnit::GetSpriteFromCache)
        .Method("CacheSprite", &ABUnit::CacheSprite);
    classes.Add<ResLoaderEditor, IResLoader>("ResLoaderEditor")
        .Static("GetFinalPath", ResLoaderEditor::GetFinalPath)
        .Method(
            "GetResByType", +[](ResLoaderEditor& loader, std::string_view path, const Class& type) {
                return loader.GetRes(path, type, {}, false);  // throws
            });
    // Several key methods come in pairs. Those ending in OnAB take a unit, and those ending in
    // OnABName look the unit up by its bundle name and also handle the keys stored under that
    // name. Use the second kind for a bundle that may not be loaded yet.
    classes.Add<ResLoaderBundle, IResLoader>("ResLoaderBundle")
        .Method("GetBundleName",
                +[](ResLoaderBundle& loader, std::string_view resPath, ResType resType, bool isGuideFile) {
                    return loader.GetBundleName(resPath, resType, isGuideFile);
                },
                {false})
        .Method("GetDepends", &ResLoaderBundle::GetDepends)
        .Method("FindAssetBundle", &ResLoaderBundle::FindAssetBundle, {false})
        // For patches that supply another bundle. It needn't be loaded.
        .Method(
            "CreateABUnit",
            +[](ResLoaderBundle& loader, std::string_view bundleName) {
                return &loader.BundleOf(bundleName, ResType::AssetBundle, false);
            })
        .Method("LoadAssetBundleByType", &ResLoaderBundle::LoadAssetBundleByType, {false})
        .Method("LoadAssetBundle", &ResLoaderBundle::LoadAssetBundle)
        .Method("LoadDependency", &ResLoaderBundle::LoadDependency)
        .Method("ReloadAB", &ResLoaderBundle::ReloadAB)
        .Method("AssignGCKeyOnAB", &ResLoaderBundle::AssignGCKeyOnAB)
        .Method("ReleaseGCKeyOnAB", &ResLoaderBundle::ReleaseGCKeyOnAB)
        .Method("ReleaseABRefsDirectly", &ResLoaderBundle::ReleaseABRefsDirectly)
        .Method("SoftReleaseGCKeyOnABUnit", &ResLoaderBundle::SoftReleaseGCKeyOnABUnit)
        .Method("AssignGCKeyOnABName", &ResLoaderBundle::AssignGCKeyOnABName)
        .Method("ReleaseGCKeyOnABName", &ResLoaderBundle::ReleaseGCKeyOnABName)
        .Method("ReleaseABNameRefsDirectly", &ResLoaderBundle::ReleaseABNameRefsDirectly)
        .Method("ReleaseGCKeyBroadCast", &ResLoaderBundle::ReleaseGCKeyBroadCast)
        .Method("UnloadResRestart", &ResLoaderBundle::UnloadResRestart)
        .Method("GCCollection", &ResLoaderBundle::GCCollection)
        .Method("GCFlush", &ResLoaderBundle::GCFlush)
        .Method("dump", &ResLoaderBundle::dump, {false})
        .Method("dumpToFile", &ResLoaderBundle::dumpToFile, {false, false});
    // A braced list after a member gives the defaults of its last parameters, so its entries must
    // stay in step with the signature. For AddPreload, {nullptr, nullptr, true} stands for
    // `callback`, `callbackArgs` and `andStartLoadQueue`: a script may stop after the key and the
    // queue still starts. IsGuideFile is cast to pick the overload that takes a path and a
    // ResType.
    classes.Add<ResManager, ManagerBase>("ResManager")
        .StaticField("DEFAULT_PRELOAD_THREADS", &ResManager::DEFAULT_PRELOAD_THREADS)
        .Property("resloader", &ResManager::resloader)
        .Method("GetRes", GetRes, {false})
        .Method("GetSkeletonData", &ResManager::GetSkeletonData, {false})
        .Method("UnloadRes", &ResManager::UnloadRes)
        .Method("UnloadResByType", &ResManager::UnloadResByType)
        .Method("BatchUnload", &ResManager::BatchUnload, {""})
        .Method("AssignGCKeyByAssetUrl", &ResManager::AssignGCKeyByAssetUrl)
        .Method("ReleaseGCKey", &ResManager::ReleaseGCKey, {""})
        .Method("OnLogin", &ResManager::OnLogin)
        .Method("AddPreload", AddPreload, {nullptr, nullptr, true})
        .Method(
            "AddPreloadList",
            +[](ResManager& resources, const OrderList& orders, bool andStart, bool needTranslate) {
                // Nulls are rejected before any order reaches the queue, so a bad list adds
                // nothing.
                resources.AddPreloadList(WithoutNulls(orders), andStart, needTranslate);
            })
        .Method(
            "PrewarmSyn", +[](ResManager& resources, const OrderList& orders,
                              bool needTranslate) { resources.PrewarmSyn(WithoutNulls(orders), needTranslate); })
        .Method("LoadScene", &ResManager::LoadScene)
        .Method("UnloadScene", &ResManager::UnloadScene)
        .Method("StartPreloadQueue", &ResManager::StartPreloadQueue, {-1})
        .Method("StopPreload", &ResManager::StopPreload)
        .Static("IsGuideFile", static_cast<bool (*)(std::string_view, ResType)>(ResManager::IsGuideFile))
        .Method("IsResInCurrentLanguage", &ResManager::IsResInCurrentLanguage)
        .Method("GetBundlePathFromAsset", &ResManager::GetBundlePathFromAsset)
        .Method(
            "OnAtlasRequested",
            +[](ResManager& resources, std::string_view atlas, const ProvideAtlasToScript& callback) {
                // The wrapper borrows `callback` by reference, so it is valid only until this call
                // returns.
                resources.OnAtlasRequested(atlas, [&](engine::SpriteAtlas& found) { callback(&found); });
            })
        .Method("AddBuildInMaterial", &ResManager::AddBuildInMaterial)
        .Method("CheckBuildInMaterial", &ResManager::CheckBuildInMaterial)
        .Method("GetBuildInMaterial", &ResManager::GetBuildInMaterial);
}

}  // namespace rail
