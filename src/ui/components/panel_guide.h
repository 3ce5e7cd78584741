#pragma once

#include "core/bus/peers.h"

namespace rail::ui {

// What buttons need of the tutorial.
class PanelGuide : public MainSceneGuide {
public:
    virtual void StopPanelGuide() = 0;
    virtual void PanelBtnClick() = 0;  // the awaited button was clicked

    void SetForbidBtnClick(bool isForbidden) { _isBtnClickForbidden = isForbidden; }
    bool IsBtnClickForbidden() const { return _isBtnClickForbidden; }

private:
    bool _isBtnClickForbidden = false;
};

}  // namespace rail::ui
