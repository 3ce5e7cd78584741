#pragma once

#include <cstdint>

#include "core/bus/peers.h"

namespace rail {

namespace engine {
class Camera;
}

enum class enCameraType : std::int32_t { World, Env, CoachInner, Store, CoachFactory, Max, Passenger };

// The cameras of the train world.
class TrainCameraManager : public TrainCameras {
public:
    engine::Camera* GetCamera(enCameraType) const { return nullptr; }  // null unless its scene is loaded
    engine::Camera* WorldCamera() const override { return GetCamera(enCameraType::World); }
};

}  // namespace rail
