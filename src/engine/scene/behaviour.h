#pragma once

#include <cstdint>

#include "engine/scene/component.h"

namespace rail::engine {

// A component that the engine calls. Override only what is needed.
//
// On an active object, or when it becomes active for the first time: `Awake` once in a life, then
// `OnEnable`; one activation wakes its whole subtree, parents first, before it enables the first.
// `Start` comes once before the first fixed step or frame. Components step in the order they were
// enabled; one that appears during a walk joins the next.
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
    virtual void OnSettingsEdited() {}  // a template or an editor has changed its fields

private:
    // The first call of one of these bodies tells the engine not to call that step again, so a class
    // that doesn't override it costs nothing per frame. Private, so that no override can call them.
    virtual void FixedUpdate();
    virtual void Update();
    virtual void Animate();  // for what moves by itself: animators, particles, media
    virtual void LateUpdate();
    virtual void PrepareDrawing();  // for widgets, before the cameras draw

    friend class ObjectLife;
    friend class StepList;

    enum Step : std::uint8_t { Joining, FixedStep, FrameStep, AnimationStep, LateStep, DrawingStep, StepCount };
    enum class Sleep : std::uint8_t { Asleep, Waking, Awake, Over };

    static constexpr std::uint32_t notListed = ~0u;

    std::uint32_t _places[StepCount] = {notListed, notListed, notListed, notListed, notListed, notListed};
    std::uint8_t _unusedSteps = 0;  // a bit for each `Step` whose default body was called
    Sleep _sleep = Sleep::Asleep;
    bool _isEnabled = true;
    bool _isRunning = false;  // between `OnEnable` and `OnDisable`
    bool _hasStarted = false;
};

}  // namespace rail::engine
