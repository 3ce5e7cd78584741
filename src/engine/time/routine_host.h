#pragma once

#include <cstdint>

#include "base/object/object.h"

namespace rail::engine {

// Which objects can run routines: the scene's behaviours, the game's managers. Routines end with
// their host.
class RoutineHost : public Object {
public:
    ~RoutineHost() override;

    // Asked when a routine starts.
    virtual bool CanRunRoutines() const { return !HasEnded(); }

private:
    friend class RoutineScheduler;
    friend struct RunningRoutine;

    std::uint32_t _routineCount = 0;  // those that run now
};

}  // namespace rail::engine
