#pragma once

#include <string_view>

#include "base/object/ref.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"

namespace rail::train {

// A part of the journey that its owner creates, initializes once and updates in a fixed order.
class Ctrl : public Object {
public:
    virtual void Init() {}
    virtual void OnUpdate() {}
    virtual void Dispose() {}  // ends one journey; the controller is used again for the next
    virtual void Destroy() { Dispose(); }

    Ref<engine::GameObject> Go;  // the parent of what it shows; null for a controller that shows nothing
};

template <class T>
class CtrlBase : public Ctrl {
public:
    explicit CtrlBase(T& owner) : Owner(owner) {}
    CtrlBase(T& owner, std::string_view goName, engine::Transform& parent) : Owner(owner) {
        Go = engine::GameObject::Create(goName, parent);
    }

    T& Owner;  // outlives the controller
};

}  // namespace rail::train
