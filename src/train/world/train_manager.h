#pragma once

#include "data/framework/manager_base.h"

namespace rail {

// The scripts' access to the train.
class TrainManager : public ManagerBase {
public:
    void StartInit() {}
    void SetCameraFar(int) {}
    void SetProfileIsBloom(bool) {}
    void SetProfileAntiAliasing(bool) {}
};

}  // namespace rail
