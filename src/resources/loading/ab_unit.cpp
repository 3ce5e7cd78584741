#include "resources/loading/ab_unit.h"

#include <utility>

#include "core/settings/game_setting.h"
#include "engine/assets/asset_bundle.h"

namespace rail {

ABUnit::ABUnit(std::string_view name)
    : bundleName(name), softUnload(GameSetting::Instance().softUnloadABDic.contains(bundleName)) {}

void ABUnit::Destroy(Unload unloadType) {
    spriteCache.Clear();
    engine::AssetBundle* open = std::exchange(assetBundle, nullptr);
    if (open != nullptr)
        open->Unload(unloadType == Unload::WithAssets || (unloadType == Unload::AsMarked && !softUnload));
}

Object* ABUnit::GetSpriteFromCache(std::string_view spriteId) const {
    const Ref<Object>* sprite = spriteCache.Find(spriteId);
    return sprite == nullptr ? nullptr : sprite->Get();
}

}  // namespace rail
