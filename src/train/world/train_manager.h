#pragma once

#include <vector>

#include "core/bus/peers.h"
#include "train/journey/internal_train_manager.h"
#include "ui/panels/camera_presets.h"

namespace rail::train {

class TrainEffectData;

// The scripts' access to the train. Most of what they call on it goes straight to the journey; those operations are
// rows in train_manager_class.cpp.
class TrainManager : public TrainView, public ui::CameraPresets {
public:
    using TrainView::busName;

    TrainManager();
    ~TrainManager() override;

    void Init() override;
    void StartInit();  // once the configuration is loaded; later calls do nothing
    void Destroy() override;

    void SetCameraFar(int far) override { InternalTrainManager->SetCameraFar(far); }
    void SetProfileIsBloom(bool isBloom) override { InternalTrainManager->SetProfileIsBloom(isBloom); }
    void SetProfileAntiAliasing(bool isAA) override { InternalTrainManager->SetProfileAntiAliasing(isAA); }
    const engine::Transform* CameraRig() const override;
    const TrainCameraListFVO& SelectCameraPreset(std::int32_t index) override;

    void SetHuoInternalCheLeight(bool isOpen);  // the head light of the train in the home scene

    // Pollution along the road. `root` names the effects' group.
    void GetHomeLinePollutePathObj(const String& path, const String& root, float posX, float posY, float posZ,
                                   float distance);
    void CleanPolluteEffect();
    void OnPolluteLoad(TrainEffectData& data);
    void SetHomeLinePolluteEffect(std::string_view root, std::string_view path);  // shows one that the scene has

    bool IsTestDisplay() const;

    Ref<train::InternalTrainManager> InternalTrainManager;
    std::vector<Shared<TrainEffectData>> PolluteList;
};

}  // namespace rail::train
