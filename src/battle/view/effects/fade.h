#pragma once

#include <algorithm>
#include <cstdint>

namespace rail::battle {

// An opacity that rises to a peak, holds, and falls again, one step at a time.
class Fade {
public:
    Fade() = default;
    // From a record's `fadeInFrame`, `duration` and `fadeOutFrame`. Without a rise it starts at the peak.
    template <class Record>
    Fade(const Record& record, float peak)
        : _rise(record.fadeInFrame),
          _hold(record.duration),
          _fall(record.fadeOutFrame),
          _peak(std::max(peak, 0.0f)),
          _value(_rise > 0 ? 0 : _peak),
          _perStep(_rise > 0   ? _peak / static_cast<float>(_rise)
                   : _fall > 0 ? FallRate(_peak)
                               : 0) {}

    // Returns false in the step after the fall.
    bool Step() {
        if (_rise > 0) {
            const float before = _value;
            Add(_perStep);
            if (--_rise == 0) _perStep = FallRate(fallsFromLastButOne ? before : _peak);
        } else if (_hold > 0) {
            --_hold;
        } else {
            Add(-_perStep);
            return --_fall >= 0;
        }
        return true;
    }

    float value() const { return _value; }

    bool fallsFromLastButOne = false;  // the fall's rate comes from the value before the last step of the rise

private:
    float FallRate(float from) const { return from / static_cast<float>(std::max(_fall, 1)); }
    void Add(float change) { _value = std::clamp(_value + change, 0.0f, _peak); }

    std::int32_t _rise = 0, _hold = 0, _fall = 0;  // steps left
    float _peak = 0, _value = 0, _perStep = 0;
};

}  // namespace rail::battle
