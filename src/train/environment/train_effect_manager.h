#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <string_view>

#include "base/object/shared.h"
#include "data/framework/manager_base.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"

namespace rail::train {

// An effect beside the road. Its object exists only while the train is near.
class TrainEffectData final : public Object {
public:
    using Callback = std::function<void(TrainEffectData* data)>;

    std::int32_t id = 0;
    String path;
    engine::Vector3 position;
    float distance = 0;  // the load radius on the ground
    Ref<engine::GameObject> go;
    String fatherName;  // the path of its effect group
    Callback callback;  // after each load
};

// Loads and unloads the effects along the road by their distance from the front coach.
class TrainEffectManager : public ManagerBase {
public:
    static constexpr std::string_view busName = "TrainEffectManager";

    void Clear() override;

    void Start();
    void ShutDown();
    void Update();

    Shared<TrainEffectData> AddEffect(const String& path, const String& fatherName, engine::Vector3 pos, float distance,
                                      TrainEffectData::Callback cb);
    void RemoveEffect(std::int32_t id);
    void RemoveEffect(TrainEffectData& data);
    void ClearAll();
    void LoadEffect(TrainEffectData& data);  // a missing template is logged and its effect removed
    void UnloadEffect(TrainEffectData& data);

    std::size_t Count() const { return TrainEffectDataDic.size(); }

    std::int32_t checkLoadTime = 40;  // steps between checks

private:
    std::map<std::int32_t, Shared<TrainEffectData>> TrainEffectDataDic;
    std::int32_t effectid = 0;
    std::int32_t curLoadTime = 0;
};

}  // namespace rail::train
