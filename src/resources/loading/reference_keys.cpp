// Assigning and releasing GC keys.

#include <algorithm>

#include "base/error/exception.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/log/log.h"
#include "resources/loading/bundle_loader.h"
#include "resources/loading/split_package_controller.h"

namespace rail {

namespace {

// Finds the first record that `key` fits: string keys match by name, object keys by identity.
std::vector<GCKeyStruct>::iterator FindKey(std::vector<GCKeyStruct>& keys, const ResKey& key) {
    return std::ranges::find_if(keys, [&](const GCKeyStruct& held) { return key.Fits(held); });
}

// Gives back one use and drops the record at zero: a record with 3 uses stays with 2. A key that
// isn't held is ignored.
void RemoveOne(std::vector<GCKeyStruct>& keys, const ResKey& key) {
    const auto held = FindKey(keys, key);
    if (held != keys.end() && --held->uses == 0) keys.erase(held);
}

}  // namespace

// Makes `gcKey` hold the bundle. An empty key is no request and is ignored silently, while a
// missing bundle is logged.
void ResLoaderBundle::AssignGCKeyOnAB(ABUnit* ab, const ResKey& gcKey) {
    HOT_PATCH(ResLoaderBundle, AssignGCKeyOnAB, ab, gcKey);
    if (gcKey.IsNone()) return;
    if (ab == nullptr) {
        engine::Log::Error("【错误】添加GC键[" + gcKey.ToRecord().ToString() + "]时找不到AB包，这通常是素材缺失导致");
        return;
    }
    const auto held = FindKey(ab->keys, gcKey);
    if (held == ab->keys.end()) {
        ab->keys.push_back(gcKey.ToRecord());
        ab->gcToken = gcExepmtToken_inc;
    } else if (gcKey.CountsUses()) {
        // A string such as "ui" assigned twice has 2 uses and needs two releases. "#ui" and object
        // keys stay at 1, so one release removes them however often they were assigned.
        ++held->uses;
    }
}

void ResLoaderBundle::ReleaseGCKeyOnAB(ABUnit* aBUnit, const ResKey& gcKey) {
    HOT_PATCH(ResLoaderBundle, ReleaseGCKeyOnAB, aBUnit, gcKey);
    // A key with neither text nor a living object no longer identifies a holder, so nothing is
    // released.
    if (aBUnit != nullptr && !gcKey.IsGone()) RemoveOne(aBUnit->keys, gcKey);
}

// Returns whether the bundle was loaded and so got the key now. With `presistent`, the key is also
// stored under the bundle's name, loaded or not. Each such call adds an entry, even for the same
// key.
bool ResLoaderBundle::AssignGCKeyOnABName(std::string_view abName, const ResKey& gcKey, bool presistent) {
    HOT_PATCH(ResLoaderBundle, AssignGCKeyOnABName, abName, gcKey, presistent);
    ABUnit& unit = UnitOf(abName);
    if (presistent) unit.nameKeys.push_back(gcKey.ToSoftRecord());
    if (!unit.IsLoaded()) return false;
    AssignGCKeyOnAB(&unit, gcKey);
    return true;
}

// Looks the name up without creating a unit, then gives back one use from the bundle's keys and
// one from its name keys.
void ResLoaderBundle::ReleaseGCKeyOnABName(std::string_view abName, const ResKey& gcKey) {
    HOT_PATCH(ResLoaderBundle, ReleaseGCKeyOnABName, abName, gcKey);
    const auto* unit = _units.Find(abName);
    if (unit == nullptr || gcKey.IsGone()) return;
    RemoveOne((*unit)->keys, gcKey);
    RemoveOne((*unit)->nameKeys, gcKey);
}

// Drops hard keys too, whatever their use counts. Keys stored under the bundle's name stay.
void ResLoaderBundle::ReleaseABRefsDirectly(ABUnit& ab) {
    assetChangedFlag_oneoff = true;
    ab.keys.clear();
}

void ResLoaderBundle::ReleaseABNameRefsDirectly(std::string_view abName) {
    HOT_PATCH(ResLoaderBundle, ReleaseABNameRefsDirectly, abName);
    const auto* unit = _units.Find(abName);
    if (unit == nullptr) return;
    ReleaseABRefsDirectly(**unit);
    (*unit)->nameKeys.clear();
}

// Releases a key from all known units, whether or not their bundles are loaded.
void ResLoaderBundle::ReleaseGCKeyBroadCast(const ResKey& gcKey, bool clearABRef, bool clearNameRef) {
    HOT_PATCH(ResLoaderBundle, ReleaseGCKeyBroadCast, gcKey, clearABRef, clearNameRef);
    if (gcKey.IsGone()) return;
    for (auto& [name, unit] : _units) {
        if (clearABRef) RemoveOne(unit->keys, gcKey);
        // Unlike the line above, which takes off a single use, this removes every matching entry.
        // A key "ui" with 2 uses keeps 1 in `keys`, but two "ui" entries in `nameKeys` both go.
        if (clearNameRef) std::erase_if(unit->nameKeys, [&](const GCKeyStruct& held) { return gcKey.Fits(held); });
    }
}

void ResLoaderBundle::SoftReleaseGCKeyOnABUnit(ABUnit& ab) {
    assetChangedFlag_oneoff = true;
    std::erase_if(ab.keys, [](const GCKeyStruct& key) { return !key.isHardGCKey(); });
}

// An empty prefix matches every loaded bundle. This only drops keys, and hard ones survive if
// `weakGCKeysOnly` is set. The collection waits until the loop is done, so that it sees the final
// state of all the bundles.
void ResLoaderBundle::BatchRelease(bool gcNow, bool weakGCKeysOnly, std::string_view prefix) {
    HOT_PATCH(ResLoaderBundle, BatchRelease, gcNow, weakGCKeysOnly, prefix);
    for (ABUnit* unit : _loaded) {
        if (!unit->bundleName.View().starts_with(prefix)) continue;
        if (weakGCKeysOnly) {
            SoftReleaseGCKeyOnABUnit(*unit);
        } else {
            ReleaseABRefsDirectly(*unit);
        }
    }
    if (gcNow) CollectNow();
}

// Gives back one use of the key rather than unloading anything itself. If no bundle is found,
// ReleaseGCKeyOnAB ignores the null.
void ResLoaderBundle::UnloadRes(std::string_view path, ResType resType, const ResKey& andReleaseGCKey,
                                bool isGuideFile) {
    HOT_PATCH(ResLoaderBundle, UnloadRes, path, resType, andReleaseGCKey, isGuideFile);
    if (path.empty()) return;
    assetChangedFlag_oneoff = true;
    ReleaseGCKeyOnAB(FindAssetBundle(path, resType, isGuideFile), andReleaseGCKey);
}

// Clears hard and soft keys alike on the loaded bundles, but leaves the name keys.
void ResLoaderBundle::UnloadResRestart(bool gcNow) {
    for (ABUnit* unit : _loaded) unit->keys.clear();
    if (gcNow) CollectIfChanged();
}

void ResLoaderBundle::SetWhiteList(std::span<const String> list, std::string_view key) {
    HOT_PATCH(ResLoaderBundle, SetWhiteList, list, key);
    // Keys that start with "#" aren't use-counted, so setting the same list repeatedly doesn't
    // pile up uses that a single release couldn't undo.
    if (!key.starts_with('#')) throw ArgumentException("ResLoaderBundle::作为白名单键的变量必须以井号开头");
    // The record is hard, so a BatchRelease limited to weak keys leaves these bundles held.
    const GCKeyStruct& hardKey = whiteListGCKeyCache.Set(key, GCKeyStruct::Hard(key));
    const std::string_view prefix = SplitPackageController::Prefix();
    for (const String& name : list) {
        // With a prefix "p_", the name "ui" assigns the key to both "p_ui" and "ui".
        if (!prefix.empty()) AssignPersistentKey(String(prefix, name), hardKey);
        AssignPersistentKey(name, hardKey);
    }
}

void ResLoaderBundle::ClearWhiteList(std::string_view key) {
    HOT_PATCH(ResLoaderBundle, ClearWhiteList, key);
    // The cache tells whether this key was ever set as a white list, which spares an unknown key
    // the pass over all units.
    if (whiteListGCKeyCache.Erase(key)) ReleaseGCKeyBroadCast(key);
}

}  // namespace rail
