#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/scene/behaviour.h"
#include "engine/scene/game_object.h"

namespace rail::engine {

// What happened, in the order it did. Declared before the `HeadlessApp`, whose end still writes to it.
using Story = std::vector<std::string>;

// Writes down each call that it gets as "name.Call", and does what the test wants at one of them.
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

// The same for the steps.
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

// What was told since the last call.
inline Story Told(Story& story) { return std::exchange(story, {}); }

}  // namespace rail::engine
