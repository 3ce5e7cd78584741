#pragma once

#include <utility>

#include "battle/buffs/buff_kind.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"

namespace rail::battle {

// A lasting kind that does something to a unit when it starts, and something else when it ends. `Leave` runs exactly
// once for each `Enter`, except while the scene is being cleared. Other carriers only list the buff.
template <class Base>
class UnitStateBuff : public Base {
public:
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER_KINDS(UnitStateBuff, OnStart, target);
        BuffSustain::OnStart(target);
        _isEntered = target.AsUnit() != nullptr && !this->IsEnd();
        if (_isEntered) Enter(*target.AsUnit());
        return branch::all;
    }

    void OnEnd() override {
        HOT_PATCH_UPPER_KINDS(UnitStateBuff, OnEnd);
        if (std::exchange(_isEntered, false) && !CBus::Instance().IsClearing) Leave(*this->targetUnit());
        Base::OnEnd();
    }

private:
    virtual void Enter(Unit& unit) = 0;
    virtual void Leave(Unit& unit) = 0;

    bool _isEntered = false;
};

}  // namespace rail::battle
