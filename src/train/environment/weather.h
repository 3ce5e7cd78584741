#pragma once

#include <string_view>

#include "base/object/ref.h"
#include "engine/render/renderer.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "records/train_road_msg_ca.h"

namespace rail::train {

// Draws a road section's random weather and shows its particles.
class TrainEnvirWeatherController final : public Object {
public:
    void CreateWeather(const TrainRoadMsgCA& ca, engine::Transform* parent);  // replaces the last one
    void Clear();

    engine::GameObject* Particles() const { return _particleWeather.Get(); }  // null in fair weather

private:
    Ref<engine::GameObject> _particleWeather;
    String resPath;
};

// Fades a rainbow in as the world camera comes near it and looks across it.
class RainbowController final : public Object {
public:
    static constexpr std::string_view rainbowName = "caihong_RSS";

    static float CalculateDistance(engine::Vector3 a, engine::Vector3 b);  // the larger of those along x and z

    void InitParams(TrainRoadMsgCA& section, engine::Transform* mapEffect);  // null keeps the rainbow it has
    void Clear();

private:
    void SetWorldCamera();
    void SetupRainbowData();

    Ref<TrainRoadMsgCA> ca;
    Ref<engine::Transform> _rainbow, _trainCameraTransform;
    Ref<engine::Renderer> _renderer;
    engine::PropertyBlock _block;
    engine::Quaternion _prevRotation;  // the camera's, when the weight was last computed
    float _weight = 0;                 // from the view angle
};

}  // namespace rail::train
