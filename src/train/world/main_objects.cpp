/*
 * Reads the default config record through the bus and switches the audio listener on the bus's
 * main object. If that object or its listener is absent, the switch does nothing.
 */
#include "train/world/main_objects.h"

#include "core/bus/cbus.h"
#include "data/framework/factory_base.h"
#include "engine/media/audio.h"
#include "engine/scene/game_object.h"

namespace rail::train {

const DefaultConfigCA& DefaultConfigRecord() {
    return CBus::Instance().GetFactory("ConfigFactory")->GetCA<DefaultConfigCA>(DefaultConfigCA::recordId);
}

void EnableMainListener(bool isEnabled) {
    const Ref<engine::GameObject>& main = CBus::Instance().mainGO;
    if (auto* listener = main ? main->GetComponent<engine::AudioListener>() : nullptr) listener->SetEnabled(isEnabled);
}

}  // namespace rail::train
