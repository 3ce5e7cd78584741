// Garbage collection of unused bundles.

#include <algorithm>
#include <unordered_map>

#include "base/text/format.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/log/log.h"
#include "engine/platform/files.h"
#include "engine/time/clock.h"
#include "resources/loading/bundle_loader.h"

namespace rail {

namespace {

float Now() { return static_cast<float>(engine::Clock::Get().RealtimeSinceStartup()); }

// The prewarm key only holds a bundle until its first real key arrives.
void DropExpiredKeys(std::vector<GCKeyStruct>& keys) {
    // Expired keys go first, so the size tested below counts live keys.
    std::erase_if(keys, [](const GCKeyStruct& key) { return key.IsGone(); });
    // Keys stay in insertion order, so it is enough to look at the front: prewarm and A leave A,
    // while prewarm alone stays and keeps the bundle a root.
    if (keys.size() > 1 && keys.front().name == ResLoaderBundle::SP_GC_KEY_PREWARM) keys.erase(keys.begin());
}

}  // namespace

void ResLoaderBundle::Update() {
    if (Now() - lastGCCollectionTimeStamp > gcInterval) CollectIfChanged();
}

void ResLoaderBundle::GCCollection(bool flushNow, bool forced) {
    HOT_PATCH(ResLoaderBundle, GCCollection, flushNow, forced);
    // Stamped before the early return, so a call that finds nothing changed also restarts the
    // interval in Update.
    lastGCCollectionTimeStamp = Now();
    if (!assetChangedFlag_oneoff && !forced) return;
    assetChangedFlag_oneoff = false;
    // A unit whose token is one ahead survives a normal collection but not a forced one. With the
    // counter at 7 and a token of 8, a normal run moves to 8 and keeps it, while a forced run
    // moves to 9 and drops it unless a root marks it.
    gcExepmtToken_inc += forced ? 2 : 1;
    for (ABUnit* unit : _loaded) {
        DropExpiredKeys(unit->keys);
        if (!unit->IsRoot()) continue;
        unit->gcToken = gcExepmtToken_inc;
        // The list includes indirect dependencies, so one pass marks the whole tree without
        // recursion.
        for (ABUnit* dependency : unit->dependencies) dependency->gcToken = gcExepmtToken_inc;
    }
    // Without a flush the marks remain, and a later GCFlush acts on them.
    if (flushNow) GCFlush();
}

void ResLoaderBundle::GCFlush() {
    HOT_PATCH(ResLoaderBundle, GCFlush);
    const auto isInUse = [this](const ABUnit* unit) { return unit->gcToken >= gcExepmtToken_inc; };
    // A stable partition keeps the remaining bundles in their existing order.
    const auto unused = std::stable_partition(_loaded.begin(), _loaded.end(), isInUse);
    // Copied out before the erase, which would otherwise lose the pointers still needed for the
    // log and for Destroy.
    const std::vector<ABUnit*> unloading(unused, _loaded.end());
    _loaded.erase(unused, _loaded.end());
    if (echoOn()) {
        std::string text =
            Format("====AssetGC卸载({0}/{1}，保留{2}Roots, {3}AB)====\n", unloading.size(),
                   unloading.size() + _loaded.size(), std::ranges::count_if(_loaded, &ABUnit::IsRoot), _loaded.size());
        for (const ABUnit* unit : unloading) text += unit->bundleName.Str() + ", ";
        engine::Log::Info(text + "\n");
    }
    for (ABUnit* unit : unloading) unit->Destroy(ABUnit::Unload::AsMarked);
}

std::string ResLoaderBundle::dump(bool gcFirst, bool detail) {
    HOT_PATCH(ResLoaderBundle, dump, gcFirst, detail);
    if (gcFirst) CollectNow();
    std::vector<ABUnit*> roots;
    std::ranges::copy_if(_loaded, std::back_inserter(roots), &ABUnit::IsRoot);
    std::ranges::sort(roots, {}, &ABUnit::bundleName);

    std::string text = Format("========GC根({0}/{1})========\n", roots.size(), _loaded.size());
    std::unordered_map<const ABUnit*, std::string> dependents;
    for (const ABUnit* root : roots) {
        text += Format("{0}B\t{1}\n", root->SizeText(), root->bundleName);
        for (const GCKeyStruct& key : root->keys) {
            // A key used three times is listed three times.
            for (std::int32_t use = 0; use < key.uses; ++use) text += "\t\t" + key.ToString() + "\n";
        }
        for (const ABUnit* dependency : root->dependencies) {
            // Collects the roots that hold each dependency, for the second list.
            std::string& names = dependents[dependency];
            names += (names.empty() ? "> " : "\r\n\t> ") + root->bundleName.Str();
        }
    }
    text += Format("========已加载素材({0})========\n", _loaded.size());
    for (const ABUnit* unit : _loaded) {
        const auto names = dependents.find(unit);
        // The root label wins, even when other roots depend on the bundle too.
        const std::string use = unit->IsRoot()              ? "[GCRoot]"
                                : names != dependents.end() ? names->second
                                                            : "[无根，在白名单或准备回收]";
        text += Format("{0}B\t{1}\t{2}\n", unit->SizeText(), unit->bundleName, use);
    }
    return text;
}

void ResLoaderBundle::dumpToFile(const String& filePath, bool gcFirst, bool detail, bool andOpen) {
    HOT_PATCH(ResLoaderBundle, dumpToFile, filePath, gcFirst, detail, andOpen);
    // A null path selects log.txt on the desktop.
    const std::string path = filePath.IsNull() ? engine::Files::DesktopFolder() + "/log.txt" : filePath.Str();
    engine::Files::Write(path, dump(gcFirst, detail));
    if (andOpen) engine::Files::OpenWithDefaultProgram(path);
}

}  // namespace rail
