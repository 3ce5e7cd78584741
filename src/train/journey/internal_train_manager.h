#pragma once

#include "base/object/ref.h"
#include "engine/scene/behaviour.h"
#include "engine/scene/transform.h"

namespace rail {

// The journey on the train map.
class InternalTrainManager : public engine::Behaviour {
public:
    Ref<engine::Transform> TranCamera;  // the camera's rig
    bool IsInTrainMap = false;
};

}  // namespace rail
