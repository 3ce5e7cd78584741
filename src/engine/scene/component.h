#pragma once

#include "engine/time/routine_host.h"

namespace rail::engine {

class GameObject;
class Transform;

// A part of a game object, which owns it.
class Component : public RoutineHost {
public:
    // Not available in the constructor: the component is attached, and its stored fields are set, afterwards. Code that
    // needs either belongs in `Awake`.
    GameObject& Owner() const { return *_owner; }
    Transform& GetTransform() const;
    template <class T>
    T* GetComponent() const;

    bool CanRunRoutines() const override;

protected:
    enum class Steps : bool { No, Yes };
    explicit Component(Steps steps = Steps::No) : _isBehaviour(steps == Steps::Yes) {}
    bool IsAdded() const { return _owner != nullptr; }

private:
    friend class GameObject;
    friend class ObjectLife;

    GameObject* _owner = nullptr;
    const bool _isBehaviour;
    bool _isPendingDestroy = false;  // `Destroy` was called; takes effect at the end of the frame
};

}  // namespace rail::engine
