/*
 * Rolls the weather of a section and drives the transparency of its rainbow. The weather is drawn
 * once per CreateWeather and stays until the next call or Clear. The rainbow is set up by
 * InitParams, which registers SetupRainbowData to run from then on. Its alpha is the product of a
 * distance part, computed on each run, and an angle weight that is kept between runs.
 */
#include "train/environment/weather.h"

#include <utility>

#include "battle/flow/safe_math.h"
#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "records/level_weather_fvo.h"
#include "records/weather_train_map_ca.h"
#include "resources/loading/held_assets.h"
#include "train/cameras/train_camera_manager.h"

namespace rail::train {

void TrainEnvirWeatherController::CreateWeather(const TrainRoadMsgCA& ca, engine::Transform* parent) {
    Clear();
    const double chance = static_cast<double>(ca.weatherRateSN) / SafeMath::safeNumberTime;
    // The stored rate is a scaled whole number. A rate of half safeNumberTime gives a chance of
    // 0.5, and a draw of 0.5 or more means fair weather.
    if (ca.weatherList.empty() || SafeMath::RandomUnsafe() >= chance) return;
    const FactoryOrder& weather = ca.weatherList[SafeMath::RandomIndex(ca.weatherList.size())].weatherId;
    // An entry without a valid id is a drawn fair weather.
    if (weather.id < 1) return;
    resPath = weather.RequireCA<WeatherTrainMapCA>().resUrl;
    _particleWeather = Spawn(resPath, *this, parent);
}

void TrainEnvirWeatherController::Clear() {
    ReleaseTemplate(std::exchange(resPath, {}), *this);
    engine::GameObject::Destroy(std::exchange(_particleWeather, nullptr).Get());
}

float RainbowController::CalculateDistance(engine::Vector3 a, engine::Vector3 b) {
    // Height doesn't count: from (0, 0, 0) to (3, 50, -4) the result is 4.
    return std::max(std::abs(b.x - a.x), std::abs(b.z - a.z));
}

void RainbowController::InitParams(TrainRoadMsgCA& section, engine::Transform* mapEffect) {
    if (mapEffect != nullptr) _rainbow = mapEffect->Find(rainbowName);
    if (!_rainbow) return;
    _renderer = _rainbow->GetComponent<engine::Renderer>();
    ca = section;
    // With SetWorldCamera storing the current rotation, the rainbow stays transparent until the
    // camera has turned by more than MinDiffAngle.
    _weight = 0;
    _rainbow->Owner().SetActive(section.enableRainbow);
    if (!section.enableRainbow) return;
    SetWorldCamera();
    OEF::Instance().Add(*this, {"RainbowController.SetupRainbowData", [this] { SetupRainbowData(); }});
}

void RainbowController::Clear() {
    OEF::Instance().Remove(*this);
    ca = nullptr;
    _rainbow = _trainCameraTransform = nullptr;
}

void RainbowController::SetWorldCamera() {
    const auto* camera = CBus::Instance().Get<TrainCameraManager>().GetCameraObj(enCameraType::World);
    if (camera == nullptr) return;
    _trainCameraTransform = camera->GetTransform();
    _prevRotation = _trainCameraTransform->Rotation();
}

void RainbowController::SetupRainbowData() {
    // The update stays registered when a later section has no rainbow, so the flag is tested here
    // too.
    if (!_rainbow || !_trainCameraTransform || !ca || !ca->enableRainbow) return;
    const float distance = CalculateDistance(_trainCameraTransform->Position(), _rainbow->Position());
    const auto range = static_cast<float>(ca->rainbowDistance);
    _rainbow->Owner().SetActive(distance < range);
    if (distance >= range) {
        _weight = 0;
        return;
    }
    constexpr float MinDiffAngle = 2.5f;
    if (Angle(_trainCameraTransform->Rotation(), _prevRotation) > MinDiffAngle) {
        _prevRotation = _trainCameraTransform->Rotation();
        const float offSquare = std::abs(90 - Angle(_trainCameraTransform->Forward(), _rainbow->Forward()));
        const auto limit = static_cast<float>(ca->rainbowAngle);
        // With a limit of 30 and 80 degrees between the two directions, offSquare is 10 and the
        // weight about 0.67.
        if (offSquare < limit) _weight = 1 - offSquare / limit;
    }
    static const engine::ShaderProperty color("_Color0");
    // The return above ensures that range is greater than zero here. At distance 50 of 200 and
    // weight 0.67, alpha is about 0.5.
    _block.SetColor(color, {1, 1, 1, (1 - distance / range) * _weight});
    if (_renderer) _renderer->SetPropertyBlock(_block);
}

}  // namespace rail::train
