/*
 * Stores the action level as a number, and throws with the written text if it isn't a member.
 */
#include "base/error/exception.h"
#include "base/text/format.h"
#include "records/unit_action_ca.h"

namespace rail {

void UnitActionCA::Init() {
    CABase::Init();
    if (!actionLevel.IsMember()) {
        throw ArgumentException(Format("{0}: {1} is not an action level", DebugName(), actionLevel.Text()));
    }
    actionLevelInt = actionLevel.Number();
}

}  // namespace rail
