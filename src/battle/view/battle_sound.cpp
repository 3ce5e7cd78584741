#include "battle/view/battle_sound.h"

#include "base/text/format.h"
#include "battle/view/product_assets.h"
#include "core/bus/cbus.h"
#include "data/framework/find_record.h"
#include "engine/scene/game_object.h"
#include "records/sound_ca.h"
#include "resources/loading/res_manager.h"
#include "ui/audio/sound_manager.h"

namespace rail::battle {

namespace {

// The manager also returns null for a sound that it holds back, so this looks for the template itself.
void LogIfClipIsMissing(const ui::SoundManager& sounds, std::int32_t id) {
    CBus& bus = CBus::Instance();
    auto* resources = bus.Find<ResManager>("ResManager");
    FactoryBase* factory = resources == nullptr ? nullptr : bus.GetFactory("SoundFactory", true, true);
    const SoundCA* record = factory == nullptr ? nullptr : FindCA<SoundCA>(*factory, id);
    if (record == nullptr || record->resUrl.IsNullOrEmpty()) return;
    if (resources->GetRes<engine::GameObject>(record->resUrl, sounds) == nullptr)
        LogViewMistake(Format("{0} resUrl: \"{1}\" was not found", record->DebugName(), record->resUrl));
}

}  // namespace

Sound* CreateSound(std::int32_t id) {
    auto* sounds = id < 1 ? nullptr : CBus::Instance().Find<ui::SoundManager>("SoundManager");
    if (sounds == nullptr) return nullptr;
    try {
        Sound* sound = sounds->CreateSound(id);
        if (sound == nullptr) LogIfClipIsMissing(*sounds, id);
        return sound;
    } catch (const Exception& error) {
        // It would end the caller's step, which a battle without sound completes.
        LogViewMistake(Format("The sound {0} can't be played: {1}", id, error.what()));
        return nullptr;
    }
}

}  // namespace rail::battle
