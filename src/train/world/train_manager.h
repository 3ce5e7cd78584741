#pragma once

#include "base/object/ref.h"
#include "data/framework/manager_base.h"
#include "train/journey/internal_train_manager.h"

namespace rail {

// The scripts' access to the train.
class TrainManager : public ManagerBase {
public:
    void StartInit() {}
    void SetCameraFar(int) {}
    void SetProfileIsBloom(bool) {}
    void SetProfileAntiAliasing(bool) {}

    Ref<rail::InternalTrainManager> InternalTrainManager;  // none without a train map
};

}  // namespace rail
