/*
 * Chooses how a spine effect's file is fetched for battle, and scales a ghost effect's mask colour
 * from 0-255 to 0-1.
 */
#include "records/ghost_effect_ca.h"
#include "records/spine_effect_ca.h"
#include "resources/preload/preload_collector.h"

namespace rail {

// Effects that the battle shows immediately are preloaded. The rest are only prewarmed.
void SpineEffectCA::GetBattleResPath(PreloadCollector& preload) {
    const std::string_view path = resUrl;
    // A hit effect counts only while the collector's context is the player. Its folder is matched
    // with either kind of slash.
    const bool isHitOfPlayer = preload.context == "player" &&
                               (path.starts_with("CommonEffect/Hit/") || path.starts_with("CommonEffect\\Hit\\"));
    if (path.starts_with("Role") || isHitOfPlayer) {
        preload.AddPreload(resUrl, ResType::Other, "#battlePreload");
    } else if (!path.empty()) {
        // An empty path adds nothing.
        preload.AddPrewarm(resUrl, ResType::Other);
    }
    EffectCA::GetBattleResPath(preload);
}

void GhostEffectCA::Init() {
    EffectCA::Init();
    colorR = static_cast<float>(maskColorR) / 255;
    colorG = static_cast<float>(maskColorG) / 255;
    colorB = static_cast<float>(maskColorB) / 255;
}

}  // namespace rail
