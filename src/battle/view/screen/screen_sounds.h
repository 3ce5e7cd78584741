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
    void Add(const RecordList<BattleUISoundFVO>& sounds);
    void ExcuteSound();  // of those that are due, the newest first

private:
    struct WaitingSound {
        std::int32_t soundId;
        std::int32_t dueFrame;
    };

    std::vector<WaitingSound> _soundWaitList;
};

}  // namespace rail::battle
