#pragma once

#include <cstdint>

#include "engine/scene/component.h"

namespace rail::engine {

// A component with life cycle callbacks. Override only those you need.
//
// `Awake` runs once, when the object is first active, followed by `OnEnable`. An activation calls `Awake` on the whole
// subtree, parents first, before any `OnEnable`. `Start` runs once before the first fixed step or frame. Behaviours
// update in the order they were enabled; one enabled during a pass joins the next pass.
class Behaviour : public Component {
public:
    bool IsEnabled() const { return _isEnabled; }
    void SetEnabled(bool enabled);
    bool IsActiveAndEnabled() const;
    bool CanRunRoutines() const override { return IsActiveAndEnabled(); }

protected:
    Behaviour() : Component(Steps::Yes) {}

    virtual void Awake() {}
    virtual void OnEnable() {}
    virtual void Start() {}
    virtual void OnDisable() {}
    virtual void OnDestroy() {}
    virtual void OnApplicationFocus(bool) {}
    virtual void OnApplicationPause(bool) {}
    virtual void OnApplicationQuit() {}

private:
    // Each default body unsubscribes from its step on the first call, so a class that doesn't override it costs nothing
    // per frame. They are private so that overrides can't call them.
    virtual void FixedUpdate();
    virtual void Update();
    virtual void Animate();  // for animators, particles and media
    virtual void LateUpdate();
    virtual void PrepareDrawing();  // for widgets, before the cameras render

    friend class ObjectLife;
    friend class StepList;

    enum Step : std::uint8_t { StartStep, FixedStep, FrameStep, AnimationStep, LateStep, DrawingStep, StepCount };
    enum class AwakeState : std::uint8_t { NotAwake, Awakening, Awake, Destroyed };

    static constexpr std::uint32_t notListed = ~0u;

    std::uint32_t _places[StepCount] = {notListed, notListed, notListed, notListed, notListed, notListed};
    std::uint8_t _unusedSteps = 0;  // one bit per `Step` that isn't overridden
    AwakeState _awakeState = AwakeState::NotAwake;
    bool _isEnabled = true;
    bool _isRunning = false;  // between `OnEnable` and `OnDisable`
    bool _hasStarted = false;
};

}  // namespace rail::engine
