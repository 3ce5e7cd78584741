#pragma once

#include <cstdint>
#include <functional>

#include "base/object/ref.h"
#include "engine/scene/behaviour.h"
#include "engine/spline/spline.h"

namespace rail::engine {

enum class SplineDirection : std::int32_t {
    Forward,   // towards the spline's end
    Backward,  // towards its start
};

constexpr SplineDirection Opposite(SplineDirection direction) {
    return direction == SplineDirection::Forward ? SplineDirection::Backward : SplineDirection::Forward;
}

// Moves its object along a spline in each frame. The object faces the spline's end, whichever way it moves.
class SplineFollower final : public Behaviour {
public:
    void Play() { _isPlaying = true; }
    void Stop() { _isPlaying = false; }
    bool IsPlaying() const { return _isPlaying; }
    void Advance(double distance);

    Spline* GetSpline() const { return _spline.Get(); }
    void SetSpline(Spline* spline);  // keeps the position
    // Jumps to a relative position, 0 to 1, of a spline. Inside `onEndReached`, the rest of the move continues there.
    void SwitchTo(Spline& spline, float relativePosition);

    // The distance from the spline's start. It may lie beyond either end.
    float Position() const { return static_cast<float>(_position); }
    void SetPosition(float position);  // throws unless it is finite
    float RelativePosition() const;
    void SetRelativePosition(float relativePosition);

    float speed = 0;                                         // per second; the sign is ignored
    std::function<float()> timeScale = [] { return 1.0f; };  // on top of the game clock's
    SplineDirection direction = SplineDirection::Forward;
    // Called whenever a move reaches the spline's end in that direction, so in every frame while it waits there.
    std::function<void(SplineFollower* sender)> onEndReached;

private:
    void Update() override;
    void Place() const;

    Ref<Spline> _spline;
    double _position = 0;  // in float, rounding would let followers of the same speed drift apart
    bool _isPlaying = false;
    bool _hasSwitched = false;
};

}  // namespace rail::engine
