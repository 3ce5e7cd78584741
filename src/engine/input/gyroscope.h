#pragma once

#include "engine/math/quaternion.h"
#include "engine/time/service.h"

namespace rail::engine {

// The orientation of the device, in its own right-handed axes.
class Gyroscope : public Service<Gyroscope> {
public:
    Quaternion Attitude() const { return _attitude; }

    // Device input. Ignored while disabled.
    void Report(const Quaternion& attitude) {
        if (isEnabled) _attitude = attitude;
    }

    bool isEnabled = false;
    float updateInterval = 1.0f / 60;  // the sampling period to ask of the device, in seconds

private:
    Quaternion _attitude;
};

}  // namespace rail::engine
