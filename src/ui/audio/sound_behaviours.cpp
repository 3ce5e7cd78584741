/*
 * Activates a mixer snapshot once, at the start, and sets an audio source's volume every frame
 * from its distance to the home camera. The distance part looks up the source and the camera in
 * `Start`, and leaves the volume alone while either is missing.
 */
#include "ui/audio/sound_behaviours.h"

#include "core/bus/cbus.h"
#include "core/platform/device_helper.h"
#include "core/platform/platform_helper.h"
#include "engine/math/scalar.h"
#include "engine/platform/application.h"
#include "engine/scene/game_object.h"

namespace rail::ui {

void SoundByDevice::Start() {
    if (const Snapshot snapshot = Choose()) snapshot->Activate();
}

// The order matters: a snapshot that names the model wins over the general iPhone, iPad and
// platform choices below it.
SoundByDevice::Snapshot SoundByDevice::Choose() const {
    if (PlatformSetting::IsCurEditor()) return editorDefault;
    for (const Snapshot& snapshot : otherDevices) {
        if (snapshot && snapshot->name.View().find(DeviceHelper::GetDeviceModel()) != std::string_view::npos) {
            return snapshot;
        }
    }
    if (DeviceHelper::IsIPhone()) return iPhone;
    if (DeviceHelper::IsIPad()) return iPad;
    switch (engine::Application::Get().platform) {
        case engine::Platform::Android: return android;
        case engine::Platform::Windows: return pc;
        default: return otherDefault;
    }
}

void SoundDistanceAttenuation::Start() {
    audioSource = GetComponent<engine::AudioSource>();
    if (const auto* home = CBus::Instance().Find<HomeListener>()) homeCamera = home->ListenerTransform();
}

void SoundDistanceAttenuation::Update() {
    if (!audioSource || !homeCamera) return;
    const float distance = Distance(GetTransform().Position(), homeCamera->Position());
    // With limits 1 and 100, a distance of 50.5 gives 0.5. The first branch also avoids 0/0 when
    // both limits are equal.
    const float faded = distance <= minDistance ? 0 : (distance - minDistance) / (maxDistance - minDistance);
    audioSource->volume = engine::Clamp(1 - faded, 0.0f, 1.0f);
}

}  // namespace rail::ui
