#pragma once

#include <cstdint>
#include <string_view>

namespace rail {
class TrainCameraListFVO;
}

namespace rail::ui {

// What the panels need of the train's manager to switch its camera.
class CameraPresets {
public:
    static constexpr std::string_view busName = "TrainManager";

    // Enters or leaves the rush view as the preset says, and returns the preset. Throws for an index outside the list.
    virtual const TrainCameraListFVO& SelectCameraPreset(std::int32_t index) = 0;

protected:
    ~CameraPresets() = default;
};

}  // namespace rail::ui
