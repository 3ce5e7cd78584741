/*
 * Opens no bundle itself, but closes one, reports its file size and looks up its cached sprites.
 */
#include "resources/loading/ab_unit.h"

#include <filesystem>
#include <utility>

#include "core/settings/game_setting.h"
#include "script/library/object_utils.h"

namespace rail {

ABUnit::ABUnit(std::string_view name)
    : bundleName(name), softUnload(GameSetting::Instance().softUnloadABDic.contains(bundleName)) {}

void ABUnit::Destroy(Unload unloadType) {
    spriteCache.Clear();
    // The reference is cleared first, so a second Destroy doesn't unload again.
    if (engine::AssetBundle* open = std::exchange(assetBundle, nullptr).Get()) {
        // True unloads the assets too: AsMarked gives false for a soft bundle and true for others.
        open->Unload(unloadType == Unload::WithAssets || (unloadType == Unload::AsMarked && !softUnload));
    }
}

std::string ABUnit::SizeText() const {
    std::error_code error;
    const auto size = IsLoaded() ? std::filesystem::file_size(assetBundle->File().Path(), error) : 0;
    // A failed size query returns a huge number, so errors show as 0.
    return as3r::ObjectUtils::getSizeString(error ? 0 : static_cast<double>(size)).Str();
}

Object* ABUnit::GetSpriteFromCache(std::string_view spriteId) const {
    const Ref<Object>* sprite = spriteCache.Find(spriteId);
    return sprite == nullptr ? nullptr : sprite->Get();
}

}  // namespace rail
