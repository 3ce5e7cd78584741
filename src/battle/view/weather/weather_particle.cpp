/*
 * Runs a weather whose particle layers all live in one instantiated template. Init makes the
 * instance, after which a derived kind names its layers through AddLayer; InitParams restores
 * their speeds and links Update. StopWeather only ends the supply of the falling layers: Update
 * then waits until their last particles are gone and recycles the weather. RecyclePrivate clears
 * it for the next use, and `curLvIndex` holds the row now shown, or -1 for none.
 */
#include "battle/view/weather/weather_particle.h"

#include <algorithm>

#include "base/text/format.h"
#include "battle/view/product_assets.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "records/weather_base_ca.h"
#include "resources/loading/held_assets.h"

namespace rail::battle {

using engine::ParticleSystem;
using engine::WithChildren;

void WeatherParticle::Init() {
    HOT_PATCH(WeatherParticle, Init);
    WeatherBase::Init();
    // Derived kinds must call this Init before they add layers, since it empties the list and
    // creates the instance that AddLayer searches.
    _layers.clear();
    _weather = InstantiateTemplate(*this, "resUrl", ca().resUrl, nullptr);
}

void WeatherParticle::InitParams() {
    HOT_PATCH(WeatherParticle, InitParams);
    WeatherBase::InitParams();
    for (const RoledLayer& layer : _layers) {
        // A use before this one may have changed the speed, so the one recorded by AddLayer is put
        // back.
        if (layer.system) layer.system->simulationSpeed = layer.speed;
    }
    OEF::Instance().Add(*this, {.name = "WeatherParticle.Update", .run = [this] { Update(); }});
}

void WeatherParticle::RecyclePrivate() {
    HOT_PATCH(WeatherParticle, RecyclePrivate);
    // A pause must be lifted first, or it would carry over into the next use.
    Pause(false);
    // Clearing removes the particles still in the air, which would otherwise show up when the
    // weather is used again.
    EachLayer([](ParticleSystem& layer, LayerRole) { layer.Stop(WithChildren::Yes, engine::ParticleStop::Clear); });
    SetActive(false);
    // No row has this index, so the first level of the next use is always applied.
    curLvIndex = -1;
    stoppingWeather = false;
    WeatherBase::RecyclePrivate();
}

void WeatherParticle::Destroy() {
    HOT_PATCH(WeatherParticle, Destroy);
    ReleaseTemplate(ca().resUrl, *this);
    // The instance may sit under any parent by now, so it is destroyed explicitly, apart from the
    // release of its template.
    engine::GameObject::DestroyImmediate(_weather.Get());
    WeatherBase::Destroy();
}

void WeatherParticle::Update() {
    HOT_PATCH(WeatherParticle, Update);
    if (!stoppingWeather) return;
    bool isFalling = false;
    EachLayer([&](ParticleSystem& layer, LayerRole role) {
        // Layers that only follow are passed over, and don't delay the end.
        if (role != LayerRole::Falls || layer.IsStopped()) return;
        isFalling = true;
        // An empty layer is stopped but still counts as falling in this update, so the recycling
        // comes at a later one.
        if (layer.ParticleCount() == 0) layer.Stop();
    });
    if (!isFalling) Recycle();
}

void WeatherParticle::Play() {
    SetActive(true);
    PlayWeather();
}

void WeatherParticle::Pause(bool isPause) {
    HOT_PATCH(WeatherParticle, Pause, isPause);
    // A setting can turn pausing off altogether, and then resuming as well.
    if (!GameSetting::Instance().tmpIsParticlePause || !_weather) return;
    // Visits each system below the instance, inactive ones and those that are no layer included.
    // Their children are visited in turn, hence WithChildren::No.
    for (ParticleSystem* system : _weather->GetComponentsInChildren<ParticleSystem>(engine::Inactive::Include)) {
        isPause ? system->Pause(WithChildren::No) : system->Resume(WithChildren::No);
    }
}

void WeatherParticle::SetPostion(engine::Vector3 pos) {
    if (_weather) _weather->GetTransform().SetPosition(pos);
}

void WeatherParticle::SetLocalPostion(engine::Vector3 localPos) {
    if (_weather) _weather->GetTransform().SetLocalPosition(localPos);
}

void WeatherParticle::SetParent(engine::Transform* parent) {
    if (_weather) _weather->GetTransform().SetParent(parent);
}

void WeatherParticle::SetActive(bool isActive) {
    if (_weather) _weather->SetActive(isActive);
}

WeatherParticle::Layer WeatherParticle::AddLayer(std::string_view path, LayerRole role) {
    if (!_weather) return nullptr;
    if (engine::Transform* child = _weather->GetTransform().Find(path)) return AddLayer(*child, role);
    LogMissingAsset(*this, "layer", path);
    return nullptr;
}

WeatherParticle::Layer WeatherParticle::AddLayer(engine::Transform& child, LayerRole role) {
    auto* system = child.GetComponent<ParticleSystem>();
    // The template's speed is recorded before anything changes it. A child without a particle
    // system is entered as null and returned as such.
    return _layers.emplace_back(RoledLayer{system, role, system == nullptr ? 1 : system->simulationSpeed}).system;
}

engine::Transform* WeatherParticle::Child(int index) const {
    if (!_weather) return nullptr;
    if (index < _weather->GetTransform().ChildCount()) return &_weather->GetTransform().GetChild(index);
    LogMissingAsset(*this, "layer", Format("child {0}", index));
    return nullptr;
}

std::optional<std::int32_t> WeatherParticle::RowFor(std::int32_t level, std::size_t rowCount) const {
    // Must come first, as the clamp below needs an upper bound of at least 1.
    if (rowCount == 0) return std::nullopt;
    // Levels count from 1 and rows from 0. With three rows, level 0 gives row 0, level 2 row 1 and
    // level 9 row 2.
    const std::int32_t row = std::clamp(level, 1, static_cast<std::int32_t>(rowCount)) - 1;
    return row == curLvIndex ? std::nullopt : std::optional(row);
}

void WeatherParticle::PlayWeather() {
    HOT_PATCH(WeatherParticle, PlayWeather);
    EachLayer([](ParticleSystem& layer, LayerRole) { layer.Play(); });
}

void WeatherParticle::StopWeather() {
    HOT_PATCH(WeatherParticle, StopWeather);
    EachLayer([](ParticleSystem& layer, LayerRole role) {
        // Particles already in the air fall on, so the weather fades out instead of vanishing.
        if (role == LayerRole::Falls) layer.rateOverTime = 0;
    });
    stoppingWeather = true;
}

void WeatherParticle::AccelarateDuration() {
    HOT_PATCH(WeatherParticle, AccelarateDuration);
    SetActive(true);
    // Runs each layer through one full duration at once, so the weather appears as if it had been
    // going on for a while.
    EachLayer([](ParticleSystem& layer, LayerRole) { layer.Simulate(layer.duration, WithChildren::No); });
    PlayWeather();
}

}  // namespace rail::battle
