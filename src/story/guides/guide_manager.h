#pragma once

#include "core/bus/peers.h"

namespace rail {

// The tutorial outside battles.
class GuideManager : public MainSceneGuide {
public:
    bool ExcuteGuideInMainScene() override { return false; }
    void ClearGuide() {}
};

}  // namespace rail
