#pragma once

#include <functional>
#include <utility>

#include "engine/scene/behaviour.h"

namespace rail::ui {

struct UIUserAgreementModel {
    std::function<void()> FuncConfirm;  // called when the player accepts
};

// The user agreement. Refusing it asks whether to quit or to read it again.
class UIUserAgreement final : public engine::Behaviour {
public:
    void Init(UIUserAgreementModel model) { _model = std::move(model); }

protected:
    void Awake() override;

private:
    void Accept() const;
    void ShowRefusal(bool isShown) const;

    UIUserAgreementModel _model;
};

}  // namespace rail::ui
