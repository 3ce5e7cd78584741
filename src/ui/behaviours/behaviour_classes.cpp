/*
 * Registers three UI behaviours by name, so that their listed fields and methods can be reached
 * without knowing the C++ types. The names are plain strings, so renaming a C++ member leaves its
 * registered name as it was.
 */
#include "ui/behaviours/behaviour_classes.h"

#include "base/registry/class_builder.h"
#include "engine/describe.h"
#include "ui/behaviours/auto_motion.h"
#include "ui/behaviours/fixed_joystick.h"

namespace rail::ui {

void DescribeBehaviours(ClassRegistry& classes) {
    // Passes the function itself, unlike a direct call, so the registry decides when to run it.
    classes.Include(engine::DescribeEngine);
    classes.Add<FixedJoystick, engine::Joystick>("FixedJoystick");
    classes.Add<AutoCandidate, engine::Behaviour>("AutoCandidate")
        .Field("per", &AutoCandidate::per)
        .Field("next", &AutoCandidate::next)
        .Field("Index", &AutoCandidate::Index)
        .Field("moveTime", &AutoCandidate::moveTime)
        .Field("moveType", &AutoCandidate::moveType)
        .Method("DoMove", &AutoCandidate::DoMove)
        .Method("GetPre", &AutoCandidate::GetPre);
    classes.Add<AutoRotation, engine::Behaviour>("AutoRotation").Field("rot", &AutoRotation::rot);
}

}  // namespace rail::ui
