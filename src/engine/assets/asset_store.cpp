/*
 * Keeps track of what is loaded: the open bundles, the assets left over from closed ones and the
 * assets of the resources folder. Bundles enter through `Open` and leave through `Close`, which
 * either expires their assets or moves them to `_taken`, where `UnloadUnused` can collect them.
 * Asynchronous loads are queued by `FinishLater`, decoded by a job and completed by `FinishLoads`,
 * which the constructor joins to the main loop. Apart from the decoding job, which touches only
 * data it shares ownership of, the maps and lists are used without locks and belong to the main
 * thread.
 */
#include "engine/assets/asset_store.h"

#include <sys/resource.h>

#include <algorithm>
#include <atomic>
#include <filesystem>
#include <optional>

#include "base/registry/class_registry.h"
#include "engine/assets/asset_formats.h"
#include "engine/log/log.h"
#include "engine/platform/application.h"
#include "engine/platform/files.h"
#include "engine/scene/scene_manager.h"
#include "engine/time/jobs.h"
#include "engine/time/loop.h"
#include "engine/time/notify.h"

namespace rail::engine {

// An asset that a worker thread decodes and the main thread finishes.
struct AssetStore::Loading {
    // Shared by the job and the queue, so it survives whichever ends first.
    struct Decoded {
        std::optional<AssetFile> file;
        // Set after `file`. The main thread must not read `file` until this is true.
        std::atomic<bool> isReady{false};
    };

    Shared<AssetLoad> load;
    // Weak, so that a waiting load doesn't keep a closed bundle alive.
    Ref<AssetBundle> bundle;
    const BundleFile::Entry* entry;  // null if the bundle has no such asset
    Shared<Asset> known;             // one that was loaded before, so that `UnloadUnused` leaves it
    std::shared_ptr<Decoded> decoded;
};

AssetStore::AssetStore() {
    // Raise the descriptor limit: each open bundle holds one, and there can be thousands.
    rlimit files{};
    ::getrlimit(RLIMIT_NOFILE, &files);
    // A process may raise its soft limit up to the hard one without special rights.
    files.rlim_cur = files.rlim_max;
    ::setrlimit(RLIMIT_NOFILE, &files);
    Loop::Get().Join(Phase::FinishedLoads, [this] { FinishLoads(); });
}

// Defined here because the header only declares `Loading`, and destroying the vector needs the
// complete type.
AssetStore::~AssetStore() = default;

AssetBundle* AssetStore::Open(const std::string& path, BundleFile::Spare spare) {
    std::error_code ignored;  // an invalid file name just counts as missing
    if (!std::filesystem::exists(path, ignored)) return nullptr;
    try {
        auto file = std::make_shared<const BundleFile>(path, std::move(spare));
        const std::string_view name = file->Name();
        // Checked before the bundle is constructed, because its constructor already offers its
        // scenes.
        if (_bundles.contains(name)) {
            Log::Error(path + " can't be opened: a bundle with that name is already open");
            return nullptr;
        }
        // The constructor is private, so `make_unique` can't reach it.
        std::unique_ptr<AssetBundle> bundle(new AssetBundle(std::move(file)));
        // The key is a view into the file's table. It stays valid because the bundle stored beside
        // it holds the file.
        return _bundles.emplace(name, std::move(bundle)).first->second.get();
    } catch (const std::exception& error) {
        Log::Error(error.what());
        return nullptr;
    }
}

void AssetStore::Close(AssetBundle& bundle, bool withAssets) {
    // Withdraws the scenes first, since their loaders point to the bundle.
    bundle.End();
    for (auto& [type, asset] : bundle._places) {
        if (asset == nullptr) continue;
        if (withAssets) {
            asset->End();
        } else {
            // Ownership moves here, so the asset outlives the bundle until nothing uses it.
            _taken.push_back(std::move(asset));
        }
    }
    // Extracting takes the bundle out of the map at once, so the name can be opened again, but
    // doesn't destroy it yet.
    auto closed = _bundles.extract(bundle.File().Name());
    Callback::FreeLater(std::move(closed.mapped()));  // it may be the caller
}

// Starts from the front each time because `Close` removes the bundle from the map, which would
// invalidate a kept iterator.
void AssetStore::CloseAll(bool withAssets) {
    while (!_bundles.empty()) Close(*_bundles.begin()->second, withAssets);
}

AssetBundle* AssetStore::FindBundle(std::string_view name) const {
    const auto found = _bundles.find(name);
    return found == _bundles.end() ? nullptr : found->second.get();
}

void AssetStore::UnloadUnused() {
    // Repeat, since unloading an asset may leave its dependencies unused.
    bool hasFound = true;
    const auto endUnused = [&](Shared<Asset>& asset) {
        // One owner is the store or bundle itself, so a count above 1 means someone else holds the
        // asset. A template is also in use while its game object is linked, which is why the
        // content is checked too.
        if (asset == nullptr || asset->OwnerCount() > 1 || asset->IsLinked() || asset->Content().IsLinked()) return;
        asset->End();
        asset = nullptr;
        hasFound = true;
    };
    // Ends after a pass that unloads nothing. If a material held the last other reference to a
    // texture that was already passed over, the texture goes in the next pass.
    while (std::exchange(hasFound, false)) {
        for (const auto& [name, bundle] : _bundles) {
            // The places stay in the list, as they are parallel to the file's entries. A later
            // request loads the asset anew.
            std::ranges::for_each(bundle->_places, endUnused, &AssetBundle::Place::asset);
        }
        std::ranges::for_each(_taken, endUnused);
        for (auto& [key, asset] : _resources) endUnused(asset);
    }
    // Removed only now, because erasing during the passes would disturb the iteration.
    std::erase(_taken, nullptr);
    std::erase_if(_resources, [](const auto& resource) { return resource.second == nullptr; });
}

// The path has no extension: "ui/icon" finds "resources/ui/icon.png". Of several files with that
// name, the first that loads as `type` is returned.
Object* AssetStore::LoadResource(std::string_view path, const Class* type) {
    const std::filesystem::path wanted(path);
    const std::filesystem::path folder =
        std::filesystem::path(Application::Get().dataPath) / "resources" / wanted.parent_path();
    std::vector<std::string> files;
    std::error_code error;
    // A missing folder only sets `error` and yields no files, so the result is null.
    for (const auto& file : std::filesystem::directory_iterator(folder, error)) {
        const std::string name = file.path().filename().string();
        if (file.is_regular_file() && AssetNameOf(name) == wanted.filename().string()) files.push_back(name);
    }
    // The order of a directory listing is unspecified. Sorting makes the choice the same on every
    // system.
    std::ranges::sort(files);
    for (const std::string& name : files) {
        if (Object* found = LoadResourceFile((wanted.parent_path() / name).string(), type)) return found;
    }
    return nullptr;
}

void AssetStore::OfferPackagedScenes() {
    const std::filesystem::path folder = std::filesystem::path(Application::Get().dataPath) / "scenes";
    std::vector<std::string> files;
    std::error_code error;
    for (const auto& file : std::filesystem::directory_iterator(folder, error)) files.push_back(file.path().string());
    // The position in this order is passed on as the scene's number, so it must not depend on the
    // directory listing.
    std::ranges::sort(files);
    for (std::size_t i = 0; i < files.size(); ++i) {
        SceneManager::Get().AddScene(
            AssetNameOf(files[i]),
            [this, path = files[i]](Scene& scene) {
                scene.path = path;
                AssetFile(path, "Engine.Scene", Files::Read(path))
                    .MakeScene(scene, [this](std::string_view linked, const Class& type) {
                        // Links in a packaged scene are looked up in the resources folder.
                        return LoadResourceFile(std::string(linked), &type);
                    });
            },
            static_cast<int>(i));
    }
}

// Returns a loaded asset of that path if one suits, and otherwise loads the first suitable class
// the file yields. A missing file gives null without a log entry, while a malformed one is logged.
Object* AssetStore::LoadResourceFile(const std::string& path, const Class* type) {
    const auto suits = [&](const std::string& className) {
        const Class* own = ClassRegistry::Get().Find(className);
        return type == nullptr || (own != nullptr && own->IsA(*type));
    };
    // The empty class name sorts before all others, so this starts at the first asset of the path.
    // There can be several, one for each class loaded so far.
    for (auto loaded = _resources.lower_bound({path, ""}); loaded != _resources.end(); ++loaded) {
        const auto& [loadedPath, className] = loaded->first;
        if (loadedPath != path) break;
        if (suits(className)) return &loaded->second->Content();
    }
    try {
        const auto bytes = Files::Find(Application::Get().dataPath + "/resources/" + path);
        if (!bytes) return nullptr;
        const std::vector<std::string> classNames = AssetFormats::Get().ClassesOf(path, *bytes);
        const auto className = std::ranges::find_if(classNames, suits);
        if (className == classNames.end()) return nullptr;

        Object* made = nullptr;
        AssetFile(path, *className, *bytes)
            .Make([this](std::string_view linked,
                         const Class& linkedType) { return LoadResourceFile(std::string(linked), &linkedType); },
                  [&](const Shared<Asset>& asset) {
                      // Registered before the links are resolved, so that a file linking back to
                      // this one finds it in the loop above instead of loading it endlessly.
                      _resources.insert_or_assign({path, *className}, asset);
                      made = &asset->Content();
                  });
        return made;
    } catch (const std::exception& error) {
        Log::Error("resources/" + path + ": " + error.what());
        return nullptr;
    }
}

SpriteAtlas* AssetStore::RequestAtlas(const std::string& name) {
    SpriteAtlas* given = nullptr;
    // If several listeners supply an atlas, a later answer replaces an earlier one.
    atlasRequested.Notify(name, [&](SpriteAtlas& atlas) { given = &atlas; });
    return given;
}

// Missing and already loaded assets need no job but take the same queue, so the caller sees
// completion only through `FinishLoads`.
void AssetStore::FinishLater(Shared<AssetLoad> load, AssetBundle& bundle, const BundleFile::Entry* entry) {
    auto decoded = std::make_shared<Loading::Decoded>();
    const Shared<Asset> known = entry == nullptr ? nullptr : bundle.PlaceOf(*entry).asset;
    if (entry == nullptr || known != nullptr) {
        decoded->isReady = true;
    } else {
        // The job shares the file and not the bundle, which may be closed meanwhile. `entry`
        // points into the file, so the file must stay alive until the decoding ends.
        Jobs::Get().Run([decoded, entry, file = bundle._file] {
            decoded->file = AssetBundle::Decode(*file, *entry);
            decoded->isReady = true;
        });
    }
    _loading.push_back(
        {.load = std::move(load), .bundle = bundle, .entry = entry, .known = known, .decoded = std::move(decoded)});
}

// Includes loads that are decoded but not yet picked up by `FinishLoads`.
bool AssetStore::IsLoading() const { return !_loading.empty(); }

void AssetStore::FinishLoads() {
    std::vector<Loading> ready;
    // Finished loads are moved out first, because the callbacks below may request more loads and
    // so change `_loading`. A load can finish before one that was requested earlier.
    std::erase_if(_loading, [&](Loading& loading) {
        if (!loading.decoded->isReady) return false;
        ready.push_back(std::move(loading));
        return true;
    });
    for (const Loading& loading : ready) {
        AssetLoad& load = *loading.load;
        AssetBundle* bundle = loading.bundle.Get();
        // If the bundle was closed in the meantime, the load still completes, with a null asset.
        if (bundle != nullptr && loading.entry != nullptr) {
            Callback::Run([&] { load.asset = bundle->Take(*loading.entry, loading.decoded->file); });
        }
        // Set after the asset and before the callback, so that whoever sees it true can use the
        // result.
        load.isDone = true;
        Notify(load.completed, &load);
    }
}

}  // namespace rail::engine
