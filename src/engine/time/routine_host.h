#pragma once

#include <cstdint>

#include "base/object/object.h"

namespace rail::engine {

// The base of objects that run routines, such as behaviours and managers. Routines stop when their host is destroyed.
class RoutineHost : public Object {
public:
    ~RoutineHost() override;

    // Checked when a routine starts.
    virtual bool CanRunRoutines() const { return !HasEnded(); }

private:
    friend class RoutineScheduler;
    friend struct RunningRoutine;

    std::uint32_t _routineCount = 0;  // currently running
};

}  // namespace rail::engine
