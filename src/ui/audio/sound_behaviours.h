#pragma once

#include <string_view>
#include <vector>

#include "base/object/ref.h"
#include "base/object/shared.h"
#include "engine/media/audio.h"
#include "engine/scene/transform.h"

namespace rail::ui {

// On a sound's template: the ranges that each use draws its volume and pitch from.
class SoundRandomValue final : public engine::Behaviour {
public:
    float volumeMax = 0, volumeMin = 0;
    float pitchMax = 0, pitchMin = 0;
};

// Activates the mixer snapshot that suits the device's speakers.
class SoundByDevice final : public engine::Behaviour {
public:
    using Snapshot = Shared<engine::AudioMixerSnapshot>;

    Snapshot editorDefault, pc, android, iPhone, iPad, otherDefault;
    std::vector<Snapshot> otherDevices;  // preferred if the snapshot's name contains the device model

protected:
    void Start() override;

private:
    Snapshot Choose() const;
};

class HomeListener {
public:
    static constexpr std::string_view busName = "HomeManager";

    virtual const engine::Transform* ListenerTransform() const = 0;  // the home camera's; null without one

protected:
    ~HomeListener() = default;
};

// Fades its object's audio source with the distance from the home camera.
class SoundDistanceAttenuation final : public engine::Behaviour {
public:
    Ref<engine::AudioSource> audioSource;
    float minDistance = 1;    // full volume up to here
    float maxDistance = 100;  // silent from here on
    Ref<const engine::Transform> homeCamera;

protected:
    void Start() override;

private:
    void Update() override;
};

}  // namespace rail::ui
