#pragma once

#include <cstdint>
#include <vector>

namespace rail {
class BattleUISoundFVO;
template <class T>
class RecordList;
}  // namespace rail

namespace rail::battle {

// Plays the screen's sounds after their delays, which count battle frames and so stand still with the battle.
class ScreenSounds {
public:
    void AddBattleUISound(const BattleUISoundFVO& sound);
    void ExcuteSound();  // of those that are due, the newest first

    // Each queues one list of the battle configuration.
    void PlaySoundCardChosen();
    void PlaySoundCardUse();
    void PlaySoundCardLeaveDeck();
    void PlaySoundCardToHand();
    void PlaySoundCardToGrave();
    void PlaySoundCardRefresh();
    void PlaySoundCardDropButton();

private:
    struct WaitingSound {
        std::int32_t soundId;
        std::int32_t dueFrame;
    };

    void Add(const RecordList<BattleUISoundFVO>& sounds);

    std::vector<WaitingSound> _soundWaitList;
};

}  // namespace rail::battle
