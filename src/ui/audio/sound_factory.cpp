/*
 * Fills in one built-in sound record after the base registration, and answers its id before the
 * tables are asked, so it hides a table record with that id.
 */
#include "ui/audio/sound_factory.h"

namespace rail::ui {

void SoundFactory::RegMods() {
    FactoryBase::RegMods();
    _originPackSound.id = originPackSoundId;
    _originPackSound.mod = "初始包音效";
    _originPackSound.modVO = GetMod(_originPackSound.mod);
    _originPackSound.factory = this;
}

CABase* SoundFactory::GetCA(std::int32_t id, bool isRefresh) {
    return id == originPackSoundId ? &_originPackSound : FactoryBase::GetCA(id, isRefresh);
}

}  // namespace rail::ui
