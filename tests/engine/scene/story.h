#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/scene/behaviour.h"
#include "engine/scene/game_object.h"

namespace rail::engine {

// A log of events in order. Declare it before the `HeadlessApp`, whose destructor still writes to it.
using Story = std::vector<std::string>;

// Records each callback as "name.Call", and runs a test action at one of them.
class Witness : public Behaviour {
public:
    explicit Witness(Story& story, std::string givenName = {}) : _story(story), _name(std::move(givenName)) {}

    std::function<void(std::string_view call, Witness& self)> react;

protected:
    void Awake() override { Hear("Awake"); }
    void OnEnable() override { Hear("OnEnable"); }
    void Start() override { Hear("Start"); }
    void OnDisable() override { Hear("OnDisable"); }
    void OnDestroy() override { Hear("OnDestroy"); }
    void OnApplicationQuit() override { Hear("OnApplicationQuit"); }

    void Hear(std::string_view call) {
        _story.push_back((_name.empty() ? Owner().name.Str() : _name) + "." + std::string(call));
        if (react) react(call, *this);
    }

private:
    Story& _story;
    std::string _name;
};

// Also records the update callbacks.
class SteppingWitness : public Witness {
public:
    using Witness::Witness;

private:
    void FixedUpdate() override { Hear("FixedUpdate"); }
    void Update() override { Hear("Update"); }
    void LateUpdate() override { Hear("LateUpdate"); }
};

inline Witness& AddWitness(GameObject& object, Story& story, std::string name = {}) {
    return static_cast<Witness&>(object.AddComponent(std::make_unique<Witness>(story, std::move(name))));
}

inline Witness& AddSteppingWitness(GameObject& object, Story& story, std::string name = {}) {
    return static_cast<Witness&>(object.AddComponent(std::make_unique<SteppingWitness>(story, std::move(name))));
}

// Returns and clears the recorded events.
inline Story TakeEvents(Story& story) { return std::exchange(story, {}); }

}  // namespace rail::engine
