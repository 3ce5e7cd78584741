/*
 * Registers the asset classes by name, with the members that can be reached through the registry.
 * Loading, casting and type checks elsewhere look classes up by these names, so they must match
 * the ones in the format table and in bundle files.
 */
#include "engine/assets/assets_classes.h"

#include "base/registry/class_builder.h"
#include "engine/assets/asset_bundle.h"
#include "engine/assets/bundle_manifest.h"
#include "engine/assets/resources.h"
#include "engine/assets/sprite_atlas.h"
#include "engine/assets/text_asset.h"

namespace rail::engine {

void DescribeAssets(ClassRegistry& classes) {
    classes.Add<Asset>("Engine.Asset").Field("name", &Asset::name);
    // The second template argument names the base class, which lets a request for `Asset` accept a
    // text asset.
    classes.Add<TextAsset, Asset>("Engine.TextAsset")
        .Property("text", &TextAsset::Text)
        .ReadOnlyField("bytes", &TextAsset::bytes);
    classes.Add<SpriteAtlas, Asset>("Engine.SpriteAtlas")
        .Field("sprites", &SpriteAtlas::sprites)
        .Method("GetSprite", &SpriteAtlas::GetSprite);
    classes.Add<BundleManifest, Asset>("Engine.BundleManifest")
        .Field("bundles", &BundleManifest::bundles)
        .Method("GetAllBundles", &BundleManifest::AllBundles)
        .Method("GetDirectDependencies", &BundleManifest::DirectDependencies)
        .Method("GetAllDependencies", &BundleManifest::AllDependencies);

    // The state is read-only because `FinishLoads` sets it. Only the callback is meant to be
    // assigned.
    classes.Add<AssetLoad>("Engine.AssetLoad")
        .ReadOnlyField("isDone", &AssetLoad::isDone)
        .ReadOnlyField("asset", &AssetLoad::asset)
        .Field("completed", &AssetLoad::completed);
    // The lambdas give each entry one plain signature: `LoadFromFile` without its spare, and
    // `LoadAsset` without its template overload. The unary plus turns a lambda into a function
    // pointer.
    classes.Add<AssetBundle>("Engine.AssetBundle")
        .Static(
            "LoadFromFile", +[](const std::string& path) { return AssetBundle::LoadFromFile(path); })
        .Static("UnloadAll", &AssetBundle::UnloadAll)
        .Method(
            "LoadAsset",
            +[](AssetBundle& bundle, std::string_view name, const Class* type) { return bundle.LoadAsset(name, type); },
            {Value()})
        .Method("LoadAssetAsync", &AssetBundle::LoadAssetAsync, {Value()})
        .Method("Unload", &AssetBundle::Unload);
    // `Load` leaves its type optional, as the bundle's load methods do.
    classes.Add<Resources>("Engine.Resources")
        .Static("Load", +[](std::string_view path, const Class* type) { return Resources::Load(path, type); },
                {Value()})
        .Static("UnloadUnusedAssets", &Resources::UnloadUnusedAssets);
}

}  // namespace rail::engine
