#pragma once

#include <cstdint>

#include "home/rooms/home_peers.h"

namespace rail::home {

class HomeCharacter;

// What characters need of their manager. They work without one too.
class CharacterSupervisor : public OccupantRoster {
public:
    static CharacterSupervisor* Find();
    static bool IsSeat(const HomeFurniture& furniture);  // its default skin has the passenger seat tag

    virtual void StopOp(HomeCharacter* owner) = 0;      // its ordered use has lasted long enough
    virtual void CancelOp(HomeCharacter& /*owner*/) {}  // the furniture of its ordered use is gone
    virtual void OnRoomChanged(HomeCharacter& /*character*/, std::int32_t /*oldRoomIdx*/) {}

    // How many passengers may stay seated, set by scripts, and how many are.
    std::int32_t passengerSitNum = 0, curPassengerSitNum = 0;
};

}  // namespace rail::home
