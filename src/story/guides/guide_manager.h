#pragma once

#include "ui/components/panel_guide.h"

namespace rail {

// The tutorial outside battles.
class GuideManager : public ui::PanelGuide {
public:
    bool ExcuteGuideInMainScene() override { return false; }
    void StopPanelGuide() override {}
    void PanelBtnClick() override {}
    void ClearGuide() {}
};

}  // namespace rail
