/*
 * Queues interface sounds and plays them once the battle has reached their frame. The PlaySound
 * methods pass different configuration lists to Add, which queues the entries one by one in a
 * shared wait list. Nothing is heard until ExcuteSound runs, so it must be called again as battle
 * frames pass.
 */
#include "battle/view/screen/screen_sounds.h"

#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/view/battle_sound.h"
#include "records/battle_config_ca.h"
#include "records/battle_ui_sound_fvo.h"

namespace rail::battle {

void ScreenSounds::AddBattleUISound(const BattleUISoundFVO& sound) {
    // Stored as an absolute frame: a delay of 5 queued at frame 100 falls due at 105.
    _soundWaitList.push_back({sound.soundId.id, Peers().control->GetBattleFrame() + sound.delayFrame});
}

void ScreenSounds::ExcuteSound() {
    // Going backwards keeps the indices still to be visited valid after an erase.
    for (auto i = std::ssize(_soundWaitList); i-- > 0;) {
        const WaitingSound waiting = _soundWaitList[static_cast<std::size_t>(i)];
        if (waiting.dueFrame > Peers().control->GetBattleFrame()) continue;
        // Removed before the sound is created, so an id that yields no sound is not tried again on
        // the next call.
        _soundWaitList.erase(_soundWaitList.begin() + i);
        if (Sound* sound = CreateSound(waiting.soundId)) sound->Play();
    }
}

void ScreenSounds::PlaySoundCardChosen() { Add(Peers().config->cardChoosenSoundList); }
void ScreenSounds::PlaySoundCardUse() { Add(Peers().config->cardUseStartSoundList); }
void ScreenSounds::PlaySoundCardLeaveDeck() { Add(Peers().config->cardGetStartSoundList); }
void ScreenSounds::PlaySoundCardToHand() { Add(Peers().config->cardGetEndSoundList); }
void ScreenSounds::PlaySoundCardToGrave() { Add(Peers().config->cardUseEndSoundList); }
void ScreenSounds::PlaySoundCardRefresh() { Add(Peers().config->cardRefreshSoundList); }
void ScreenSounds::PlaySoundCardDropButton() { Add(Peers().config->cardDropButtonSoundList); }

void ScreenSounds::Add(const RecordList<BattleUISoundFVO>& sounds) {
    for (const BattleUISoundFVO& sound : sounds) AddBattleUISound(sound);
}

}  // namespace rail::battle
