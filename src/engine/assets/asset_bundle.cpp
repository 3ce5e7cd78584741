/*
 * Finds, decodes and keeps the assets of one open bundle. A synchronous load goes from `FindEntry`
 * or `FindAt` through `Load` to `Decode` and `Take`. For an asynchronous load the store runs
 * `Decode` on a worker thread and `Take` later. Both ways share `_places`, which holds the
 * resolved class and the loaded asset of an entry, so a second request gets the same asset. Scenes
 * aren't kept there: the constructor offers them to the scene manager, and `End` must withdraw
 * them before the bundle is destroyed.
 */
#include "engine/assets/asset_bundle.h"

#include "base/registry/class_registry.h"
#include "engine/assets/asset_store.h"
#include "engine/log/log.h"
#include "engine/scene/game_object.h"
#include "engine/scene/scene_manager.h"

namespace rail::engine {

namespace {

constexpr std::string_view sceneClass = "Engine.Scene";

}  // namespace

AssetBundle* AssetBundle::LoadFromFile(const std::string& path, BundleFile::Spare spare) {
    return AssetStore::Get().Open(path, std::move(spare));
}

void AssetBundle::UnloadAll(bool withAssets) { AssetStore::Get().CloseAll(withAssets); }

void AssetBundle::Unload(bool withAssets) { AssetStore::Get().Close(*this, withAssets); }

AssetBundle::AssetBundle(std::shared_ptr<const BundleFile> file)
    : _file(std::move(file)), _places(_file->Entries().size()) {
    OfferScenes();
}

void AssetBundle::OfferScenes() {
    for (const BundleFile::Entry& entry : _file->Entries()) {
        if (entry.className != sceneClass) continue;
        // The loader keeps `this` and a reference to the entry. Both stay valid because the file's
        // entries don't change after construction and `End` removes the scene.
        SceneManager::Get().AddScene(entry.name, [this, &entry](Scene& scene) {
            scene.path = entry.path;
            AssetFile(std::string(entry.path), std::string(entry.className), _file->Read(entry))
                .MakeScene(scene, [this](std::string_view path, const Class& type) { return FindLinked(path, type); });
        });
    }
}

void AssetBundle::End() {
    for (const BundleFile::Entry& entry : _file->Entries()) {
        if (entry.className == sceneClass) SceneManager::Get().RemoveScene(entry.name);
    }
    EndLife();
}

Object* AssetBundle::LoadAsset(std::string_view name, const Class* type) {
    const BundleFile::Entry* entry = FindEntry(name, type);
    return entry == nullptr ? nullptr : Load(*entry);
}

Shared<AssetLoad> AssetBundle::LoadAssetAsync(std::string_view name, const Class* type) {
    auto load = MakeShared<AssetLoad>();
    AssetStore::Get().FinishLater(load, *this, FindEntry(name, type));
    return load;
}

// Several entries can share a name, such as a texture and a sprite from one image. The first in
// file order that fits `type` wins.
const BundleFile::Entry* AssetBundle::FindEntry(std::string_view name, const Class* type) {
    for (const BundleFile::Entry& entry : _file->Find(name)) {
        if (type == nullptr || IsA(entry, *type)) return &entry;
    }
    return nullptr;
}

// Caches the class in the entry's place. An entry whose class isn't registered fits no type, and
// its lookup is repeated on the next call.
bool AssetBundle::IsA(const BundleFile::Entry& entry, const Class& type) {
    const Class*& own = PlaceOf(entry).type;
    if (own == nullptr) own = ClassRegistry::Get().Find(entry.className);
    return own != nullptr && own->IsA(type);
}

// The bundle's own assets take precedence, then the dependencies in their listed order.
// Dependencies that aren't open are skipped, and their own dependencies aren't searched.
Object* AssetBundle::FindLinked(std::string_view path, const Class& type) {
    if (Object* own = FindAt(path, type)) return own;
    for (const std::string_view name : _file->Dependencies()) {
        AssetBundle* bundle = AssetStore::Get().FindBundle(name);
        Object* found = bundle == nullptr ? nullptr : bundle->FindAt(path, type);
        if (found != nullptr) return found;
    }
    return nullptr;
}

Object* AssetBundle::FindAt(std::string_view path, const Class& type) {
    for (const BundleFile::Entry& entry : _file->Find(AssetNameOf(path))) {
        // `Find` ignores case and folders, so the full path must be compared as well.
        if (entry.path == path && IsA(entry, type)) return Load(entry);
    }
    return nullptr;
}

Object* AssetBundle::Load(const BundleFile::Entry& entry) {
    const Shared<Asset>& known = PlaceOf(entry).asset;
    // A failed load leaves the place null, so the next request reads the file again.
    return known == nullptr ? Take(entry, Decode(*_file, entry)) : &known->Content();
}

std::optional<AssetFile> AssetBundle::Decode(const BundleFile& bundle, const BundleFile::Entry& entry) {
    try {
        return AssetFile(std::string(entry.path), std::string(entry.className), bundle.Read(entry));
    } catch (const std::exception& error) {
        Log::Error(std::string(entry.path) + ": " + error.what());
        return std::nullopt;
    }
}

Object* AssetBundle::Take(const BundleFile::Entry& entry, const std::optional<AssetFile>& file) {
    Shared<Asset>& place = PlaceOf(entry).asset;
    // Checked again because another load may have filled the place while a worker decoded this
    // one. The second result is then dropped and the first asset stays the only one.
    if (place == nullptr && file) {
        try {
            file->Make([this](std::string_view path, const Class& type) { return FindLinked(path, type); },
                       [&](const Shared<Asset>& asset) { place = asset; });
        } catch (const std::exception& error) {
            Log::Error(std::string(entry.path) + ": " + error.what());
        }
    }
    return place == nullptr ? nullptr : &place->Content();
}

AssetBundle::Place& AssetBundle::PlaceOf(const BundleFile::Entry& entry) {
    // The index comes from the entry's address, so `entry` must be an element of this file's own
    // list and not a copy. The third element gives index 2.
    return _places[static_cast<std::size_t>(&entry - _file->Entries().data())];
}

}  // namespace rail::engine
