#pragma once

#include "base/waiting/holders.h"
#include "core/bus/peers.h"

namespace rail::ui {

// What buttons need of the tutorial.
class PanelGuide : public MainSceneGuide {
public:
    virtual void StopPanelGuide() = 0;
    virtual void PanelBtnClick() = 0;  // the awaited button was clicked

    // Scripts and lessons share this switch, so allowing clicks releases all holders.
    virtual void SetForbidBtnClick(bool isForbidden) {
        isForbidden ? clickForbidders.Set(*this, true) : clickForbidders.Clear();
    }
    bool IsBtnClickForbidden() const { return clickForbidders.IsHeld(); }

    Holders clickForbidders;
};

}  // namespace rail::ui
