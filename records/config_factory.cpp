/*
 * Hands the battle config's preload assets to the collector after those of the base class. Entries
 * without a path are skipped.
 */
#include "records/battle_config_ca.h"
#include "records/preload_fvo.h"
#include "resources/preload/preload_collector.h"

namespace rail {

void BattleConfigCA::GetBattleResPath(PreloadCollector& preload) {
    ConfigCA::GetBattleResPath(preload);
    for (const PreloadFVO& asset : preloadAssets) {
        if (asset.preloadPath.IsNullOrEmpty()) continue;
        preload.AddPreload(asset.preloadPath, asset.isPrefab ? ResType::Prefab : ResType::Other, "#battlePreload");
    }
}

}  // namespace rail
