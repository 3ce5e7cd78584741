/*
 * Steps three camera effects towards their rush values and back again, one small amount per call,
 * for a caller that calls the two ramp methods repeatedly. StartRampIn and StartRampOut just set
 * flags; the values move in SetPostProcessVolume and ResertPostProcessVolume, which share one
 * clock and one set of current values. SetDefalutValue has to come before a ramp, because both
 * ramps read `_config` and divide by `_viewTime`. The first step in records the rest values, and
 * the ramp out and End return to them.
 */
#include "train/journey/rush_view.h"

#include <algorithm>
#include <utility>

#include "core/settings/game_setting.h"
#include "engine/render/camera.h"
#include "records/train_config_ca.h"
#include "resources/effects/vj_uber.h"

namespace rail::train {

void RushView::SetDefalutValue(const TrainConfigCA& config) {
    _config = config;
    _viewTime = static_cast<float>(GameSetting::Instance().currentVisualTrainFPSNum);
}

void RushView::StartRampIn() {
    isSpeed = true;
    isReduce = false;
    // Makes the next step take the rest values afresh, so the ramp starts from rest even if a ramp
    // out was under way.
    _hasRestValues = false;
}

void RushView::StartRampOut() {
    isSpeed = false;
    isReduce = _viewFieldBase != 0;  // before the first rush there is no view to go back to
    _changeTime = 0;
}

void RushView::SetPostProcessVolume() {
    if (!isSpeed || !PostProcessVol) return;
    const TrainConfigCA& config = *_config;
    // True just for the first step of a ramp in. Later steps must not take the rest values again,
    // or the effects would start over.
    if (!std::exchange(_hasRestValues, true)) TakeRestValues();
    const double time = AdvanceClock();
    if (config.isOpenChromatism) {
        PostProcessVol->isEnableLD = true;
        // The limit is tested before adding, so one step can pass it and the next one settles on
        // it. With steps of 0.1 and an intensity of 1, 0.95 goes to 1.05 and then to 1.
        _cIntensityValue = _cIntensityValue < config.chromatismIntensity
                               ? _cIntensityValue + config.chromatismTime / _viewTime
                               : config.chromatismIntensity;
        PostProcessVol->ca_intensity = static_cast<float>(_cIntensityValue);
    }
    if (config.isOpenLens) {
        _lIntensityValue = LensDuringRush(time);
        PostProcessVol->ld_intensity = static_cast<float>(_lIntensityValue);
    }
    if (config.isOpenViewField) ShowFieldOfView(FieldOfViewDuringRush(time));

    // The clock must have run through the aberration's time and both lens phases, and the three
    // values must have arrived. Until then `isSpeed` stays set and the next call goes on.
    const bool isComplete = time >= config.chromatismTime && time >= config.chromatismTime1 + config.chromatismTime2 &&
                            _cIntensityValue >= config.chromatismIntensity &&
                            _lIntensityValue <= config.lensIntensity2 && _viewFielValue >= config.viewField2;
    if (isComplete) isSpeed = _hasRestValues = false;
}

void RushView::ResertPostProcessVolume() {
    if (!isReduce || !PostProcessVol) return;
    const TrainConfigCA& config = *_config;
    const double time = AdvanceClock();
    if (config.isOpenChromatism) {
        _cIntensityValue = _cIntensityValue > _chromatismIntensityBase
                               ? _cIntensityValue - config.chromatismTime / _viewTime
                               : _chromatismIntensityBase;
        PostProcessVol->ca_intensity = static_cast<float>(_cIntensityValue);
    }
    if (config.isOpenLens) {
        // The ramp in ends at or below `lensIntensity2`, and a negative one makes this step
        // negative, so subtracting it raises the value towards 0. With -60, a `_viewTime` of 30
        // and a time of 2, the step is -1 and -60 becomes -59.
        const double step = config.lensIntensity2 / _viewTime / config.chromatismTime;
        _lIntensityValue = time <= config.chromatismTime ? std::min(0.0, _lIntensityValue - step) : 0;
        PostProcessVol->ld_intensity = static_cast<float>(_lIntensityValue);
    }
    if (config.isOpenViewField) {
        ShowFieldOfView(_isRushView ? MovedFieldOfView(config.viewField2, _viewFieldBase, config.chromatismTime)
                                    : _viewFieldBase);
    }

    // The field of view isn't tested, because End sets it to its rest value anyway.
    if (time >= config.chromatismTime && _cIntensityValue <= _chromatismIntensityBase && _lIntensityValue <= 0) End();
}

void RushView::End() {
    // After a finished ramp in neither flag is set, so the full rush picture stays until
    // StartRampOut.
    if (!isSpeed && !isReduce) return;
    isSpeed = isReduce = false;
    _changeTime = 0;
    // A base of 0 means that no rest values were taken yet. Writing them would give the camera a
    // field of view of 0.
    if (_viewFieldBase == 0 || !PostProcessVol) return;
    PostProcessVol->ca_intensity = static_cast<float>(_chromatismIntensityBase);
    PostProcessVol->ld_intensity = 0;
    PostProcessVol->isEnableLD = false;
    ShowFieldOfView(_viewFieldBase);
}

void RushView::SwitchCamera(bool isRushView) {
    const bool wasRushView = std::exchange(_isRushView, isRushView);
    // Acts just on the change into the rush view. The camera is set directly and `_viewFielValue`
    // is kept, so a later step of the field of view goes on from its own value.
    if (!isRushView || wasRushView || !MainCamera) return;
    if (isSpeed) MainCamera->fieldOfView = static_cast<float>(_config->viewField2);
    if (isReduce) MainCamera->fieldOfView = static_cast<float>(_viewFieldBase);
}

void RushView::TakeRestValues() {
    // The aberration starts from the record, the lens from what the volume shows now, and the
    // field of view from `_fieldViewBase`.
    _cIntensityValue = _chromatismIntensityBase = _config->chromatismInit;
    _lIntensityValue = PostProcessVol->ld_intensity;
    _viewFielValue = _viewFieldBase = _fieldViewBase;
    if (_config->isOpenLens) PostProcessVol->isEnableLD = true;
}

// The configured times are tuned to a clock whose rate is the aberration's intensity.
double RushView::AdvanceClock() {
    // With an intensity of 0.5 and a `_viewTime` of 30, it takes 60 calls to advance the clock by
    // 1.
    _changeTime = static_cast<float>(_changeTime + _config->chromatismIntensity / _viewTime);
    return _changeTime;
}

double RushView::LensDuringRush(double time) const {
    const double first = _config->lensIntensity1, second = _config->lensIntensity2;
    const double firstTime = _config->chromatismTime1, secondTime = _config->chromatismTime2;
    // Rises to the first intensity, then moves down to the second, each clamped at its end. From
    // 30 to -60 in a time of 3 at a `_viewTime` of 30, the second phase takes off 1 per step.
    if (time <= firstTime) return std::min(first, _lIntensityValue + first / _viewTime / firstTime);
    if (time > firstTime + secondTime) return second;
    return std::max(second, _lIntensityValue - (first - second) / _viewTime / secondTime);
}

double RushView::FieldOfViewDuringRush(double time) const {
    const TrainConfigCA& config = *_config;
    if (!_isRushView) return _viewFieldBase;
    if (time <= config.viewFieldTime1)
        return MovedFieldOfView(_viewFieldBase, config.viewField1, config.viewFieldTime1);
    if (time > config.viewFieldTime1 + config.viewFieldTime2) return config.viewField2;
    return MovedFieldOfView(config.viewField1, config.viewField2, config.viewFieldTime2);
}

double RushView::MovedFieldOfView(double from, double to, double seconds) const {
    // Equal ends give no direction to clamp in, so the view stays where it is.
    if (from == to) return _viewFielValue;
    const double moved = _viewFielValue + (to - from) / _viewTime / seconds;
    // Clamps on the side it moves to. From 60 to 75 in a time of 1 at a `_viewTime` of 30, a step
    // is 0.5, and 74.8 becomes 75.
    return from < to ? std::min(to, moved) : std::max(to, moved);
}

void RushView::ShowFieldOfView(double degrees) {
    // Kept even without a camera, since the ramps compute the next step and their end from it.
    _viewFielValue = degrees;
    if (MainCamera) MainCamera->fieldOfView = static_cast<float>(degrees);
}

}  // namespace rail::train
