#pragma once

#include "base/object/ref.h"
#include "core/bus/peers.h"
#include "train/journey/internal_train_manager.h"

namespace rail {

// The scripts' access to the train.
class TrainManager : public TrainView {
public:
    void StartInit() {}
    void SetCameraFar(int) override {}
    void SetProfileIsBloom(bool) override {}
    void SetProfileAntiAliasing(bool) override {}
    const engine::Transform* CameraRig() const override {
        return InternalTrainManager ? InternalTrainManager->TranCamera.Get() : nullptr;
    }

    Ref<rail::InternalTrainManager> InternalTrainManager;  // null without a train map
};

}  // namespace rail
