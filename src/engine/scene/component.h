#pragma once

#include <cstdint>

#include "base/object/ref.h"
#include "engine/time/routine.h"

namespace rail::engine {

class GameObject;
class Transform;

// A part of a game object, which owns it.
class Component : public RoutineHost {
public:
    Component();
    ~Component() override;

    GameObject& Owner() const { return *_owner; }  // never none while the component lives
    Transform& GetTransform() const;
    template <class T>
    T* GetComponent() const;

    bool CanRunRoutines() const override;

private:
    friend class GameObject;
    friend class ObjectLife;

    GameObject* _owner;  // set before the constructor body of the derived class runs
};

// A component that the engine calls. Override only what is needed: the first call of a default body
// tells the engine not to call that one again, so an empty one costs nothing per frame.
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

protected:
    virtual void Awake() {}
    virtual void OnEnable() {}
    virtual void Start() {}
    virtual void FixedUpdate();
    virtual void Update();
    virtual void LateUpdate();
    virtual void OnDisable() {}
    virtual void OnDestroy() {}
    virtual void OnApplicationFocus(bool) {}
    virtual void OnApplicationPause(bool) {}
    virtual void OnApplicationQuit() {}
    virtual void OnSettingsEdited() {}  // a template or an editor has changed its fields

private:
    friend class ObjectLife;
    friend class StepList;

    enum Step : std::uint8_t { FixedStep, FrameStep, LateStep, StepCount };

    static constexpr std::uint32_t notListed = ~0u;

    std::uint32_t _placeInList[StepCount] = {notListed, notListed, notListed};
    std::uint8_t _unusedSteps = 0;  // a bit for each `Step` whose default body was called
    bool _isEnabled = true;
    bool _isAwake = false;
    bool _isRunning = false;  // between `OnEnable` and `OnDisable`
    bool _hasStarted = false;
};

}  // namespace rail::engine
