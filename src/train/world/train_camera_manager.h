#pragma once

#include <cstdint>

#include "data/framework/manager_base.h"

namespace rail {

namespace engine {
class Camera;
}

enum class enCameraType : std::int32_t { World, Env, CoachInner, Store, CoachFactory, Max, Passenger };

// The cameras of the train world.
class TrainCameraManager : public ManagerBase {
public:
    engine::Camera* GetCamera(enCameraType) const { return nullptr; }  // null while its scene isn't there
};

}  // namespace rail
