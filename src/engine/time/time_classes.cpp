/*
 * Registers the clock's values and the routine handle as script classes. The clock's properties go
 * through the service helpers, so each access reaches the clock of the engine running at that
 * moment. Only `timeScale` is given a setter.
 */
#include "engine/time/time_classes.h"

#include "base/error/exception.h"
#include "base/registry/class_builder.h"
#include "engine/time/clock.h"
#include "engine/time/routine.h"
#include "engine/time/service_members.h"

namespace rail::engine {

void DescribeTime(ClassRegistry& classes) {
    classes.Add<Clock>("Engine.Time")
        .StaticProperty("time", callService<&Clock::Time>)
        .StaticProperty("deltaTime", callService<&Clock::DeltaTime>)
        .StaticProperty("fixedTime", callService<&Clock::FixedTime>)
        .StaticProperty("fixedDeltaTime", readService<&Clock::fixedDeltaTime>)
        .StaticProperty("realtimeSinceStartup", callService<&Clock::RealtimeSinceStartup>)
        .StaticProperty("frameCount", callService<&Clock::FrameCount>)
        .StaticProperty(
            "timeScale", readService<&Clock::timeScale>, +[](float scale) {
                // A frame runs one fixed step for each 1/60 s of scaled time, so with a huge one it would never end.
                if (!(scale >= 0 && scale <= 100)) throw OutOfRangeException("timeScale must be between 0 and 100");
                // The range test is negated so that NaN, for which both comparisons are false,
                // throws as well. 0 and 100 are accepted.
                Clock::Get().timeScale = scale;
            });
    // The handle holds just an id, so this looks the routine up each time and gives false once it
    // has ended.
    classes.Add<RoutineHandle>("Engine.RoutineHandle")
        .Property(
            "isRunning", +[](const RoutineHandle& routine) { return RoutineScheduler::Get().IsRunning(routine); });
}

}  // namespace rail::engine
