#pragma once

#include "data/framework/manager_base.h"

namespace rail {

// Leads the player outside of battles.
class GuideManager : public ManagerBase {
public:
    bool ExcuteGuideInMainScene() { return false; }  // whether a guide took over the main scene
    void ClearGuide() {}
};

}  // namespace rail
