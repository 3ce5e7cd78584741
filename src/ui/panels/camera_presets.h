#pragma once

#include <cstdint>

namespace rail {
class TrainCameraListFVO;
}

namespace rail::ui {

// What the panels need of "TrainManager" to switch the train's camera.
class CameraPresets {
public:
    // Enters or leaves the rush view as the preset says, and returns the preset. Throws for an index outside the list.
    virtual const TrainCameraListFVO& SelectCameraPreset(std::int32_t index) = 0;

protected:
    ~CameraPresets() = default;
};

}  // namespace rail::ui
