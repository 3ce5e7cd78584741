#pragma once

#include "base/waiting/holders.h"
#include "core/bus/peers.h"

namespace rail::ui {

// What buttons need of the tutorial.
class PanelGuide : public MainSceneGuide {
public:
    virtual void StopPanelGuide() = 0;
    virtual void PanelBtnClick() = 0;  // the awaited button was clicked

    // Allowing clicks ends what anybody forbids: scripts and lessons share one switch.
    virtual void SetForbidBtnClick(bool isForbidden) {
        isForbidden ? clickForbidders.Set(*this, true) : clickForbidders.Clear();
    }
    bool IsBtnClickForbidden() const { return clickForbidders.IsHeld(); }

    Holders clickForbidders;
};

}  // namespace rail::ui
