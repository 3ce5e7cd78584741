#pragma once

#include "engine/time/routine_host.h"

namespace rail::engine {

class GameObject;
class Transform;

// A part of a game object, which owns it.
class Component : public RoutineHost {
public:
    // None in the constructor: the object takes the component once that has run, and fields stored in
    // files are set after it too. So what needs either belongs into `Awake`.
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
    bool _isDoomed = false;  // destroyed, but the frame isn't over yet
};

}  // namespace rail::engine
