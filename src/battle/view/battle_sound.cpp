#include "battle/view/battle_sound.h"

#include "base/text/format.h"
#include "battle/flow/battle_peers.h"
#include "battle/view/battle_screen.h"
#include "battle/view/product_assets.h"
#include "battle/view/widget_parts.h"
#include "core/bus/cbus.h"
#include "data/framework/find_record.h"
#include "engine/scene/game_object.h"
#include "records/sound_ca.h"
#include "ui/audio/sound_manager.h"

namespace rail::battle {

namespace {

// Null for an unknown id, and empty for a sound that only picks one of a list.
String ClipPathOf(std::int32_t id) {
    FactoryBase* factory = CBus::Instance().FindFactory("SoundFactory");
    const SoundCA* record = factory == nullptr ? nullptr : FindCA<SoundCA>(*factory, id);
    return record == nullptr ? String() : record->resUrl;
}

}  // namespace

Sound* CreateSound(std::int32_t id) {
    auto* sounds = id < 1 ? nullptr : CBus::Instance().Find<ui::SoundManager>();
    if (sounds == nullptr) return nullptr;
    const bool isAnyMissing = Peers().screen != nullptr && !Peers().screen->missingAssets.empty();
    if (isAnyMissing && IsKnownMissing(ClipPathOf(id), ClassIn(slotOf<engine::GameObject>))) return nullptr;
    try {
        Sound* sound = sounds->CreateSound(id);
        // The manager also returns null for a sound that it holds back, so look for the clip itself.
        if (sound == nullptr) LoadForWidget(*sounds, ClipPathOf(id), ClassIn(slotOf<engine::GameObject>));
        return sound;
    } catch (const Exception& error) {
        // Rethrown, it would end the battle's step, and the battle would differ from one without sound.
        LogViewMistake(Format("The sound {0} can't be played: {1}", id, error.what()));
        return nullptr;
    }
}

}  // namespace rail::battle
