#pragma once

#include "core/bus/peers.h"

namespace rail {

// Leads the player outside of battles.
class GuideManager : public MainSceneGuide {
public:
    bool ExcuteGuideInMainScene() override { return false; }
    void ClearGuide() {}
};

}  // namespace rail
