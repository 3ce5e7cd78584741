#pragma once

#include <functional>

#include "core/util/better_behaviour.h"

namespace rail::ui {

struct UIUserAgreementModel {
    std::function<void()> FuncConfirm;  // called when the player accepts
};

// The panel with the user agreement.
class UIUserAgreement : public BetterBehaviour {
public:
    UIUserAgreementModel model;
};

}  // namespace rail::ui
