/*
 * Relays the engine's trigger and collision callbacks to std::function members, so that outside
 * code can react to contacts without a behaviour class of its own. Each override hands its
 * argument straight to engine::Notify together with the matching member, and no contact is kept in
 * these classes. The trigger relays pass the other collider as a pointer, the collision relays
 * pass the Collision by reference.
 */
#pragma once

#include <functional>

#include "base/value/value.h"
#include "engine/physics/collider.h"
#include "engine/scene/game_object.h"
#include "engine/time/notify.h"

// Components that pass their object's contacts on to callbacks.

namespace rail::train {

class ColliderTrigger final : public engine::Behaviour, public engine::ContactListener {
public:
    void OnTriggerEnter(engine::Collider& other) override { engine::Notify(TriggerEnterCallback, &other); }

    std::function<void(engine::Collider*)> TriggerEnterCallback;
};

// Reports only colliders tagged "Enemy".
class TriggerBox final : public engine::Behaviour, public engine::ContactListener {
public:
    // The tag is read from the object that owns the collider; a contact with any other tag ends
    // here without a callback.
    void OnTriggerEnter(engine::Collider& other) override {
        if (other.Owner().tag == "Enemy") engine::Notify(OnTrigger, &other);
    }

    std::function<void(engine::Collider*)> OnTrigger;
};

class CollisionHandler final : public engine::Behaviour, public engine::ContactListener {
public:
    void OnCollisionEnter(const engine::Collision& collision) override { engine::Notify(onCollisionEnter, collision); }
    void OnCollisionStay(const engine::Collision& collision) override { engine::Notify(onCollisionStay, collision); }
    void OnCollisionExit(const engine::Collision& collision) override { engine::Notify(onCollisionExit, collision); }

    Value data;  // for the owner's use
    std::function<void(const engine::Collision&)> onCollisionEnter, onCollisionStay, onCollisionExit;
};

}  // namespace rail::train
