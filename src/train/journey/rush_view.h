#pragma once

#include "base/object/ref.h"

namespace rail {
class TrainConfigCA;
class VJUBer;
}  // namespace rail

namespace rail::engine {
class Camera;
}

namespace rail::train {

// Distorts the camera's picture during a rush: chromatic aberration, lens distortion and field of view ramp in while it
// lasts and out after it. Each call of a ramp advances it by one step.
class RushView : public Object {
public:
    void SetDefalutValue(const TrainConfigCA& config);

    void StartRampIn();
    void StartRampOut();
    void SetPostProcessVolume();     // the ramp in
    void ResertPostProcessVolume();  // the ramp out
    void End();                      // skips the rest of a ramp
    void SwitchCamera(bool isRushView);

    Ref<VJUBer> PostProcessVol;  // without it the ramps do nothing
    Ref<engine::Camera> MainCamera;
    bool isSpeed = false;      // ramping in
    bool isReduce = false;     // ramping out
    bool _isRushView = false;  // whether the field of view takes part
    float _fieldViewBase = 0;  // the field of view at rest, for the next ramp

private:
    void TakeRestValues();
    double AdvanceClock();
    double LensDuringRush(double time) const;
    double FieldOfViewDuringRush(double time) const;
    double MovedFieldOfView(double from, double to, double seconds) const;
    void ShowFieldOfView(double degrees);

    Ref<const TrainConfigCA> _config;
    float _viewTime = 0;  // steps per unit of the clock
    float _changeTime = 0;
    bool _hasRestValues = false;
    double _chromatismIntensityBase = 0, _viewFieldBase = 0;
    double _cIntensityValue = 0, _lIntensityValue = 0, _viewFielValue = 0;
};

}  // namespace rail::train
