// The buffs that apply others at a fixed rhythm, to their carrier or around it, and those that change them.

#include <algorithm>
#include <vector>

#include "base/registry/class_builder.h"
#include "battle/actions/action_data.h"
#include "battle/buffs/buff_factory.h"
#include "battle/buffs/buff_kind.h"
#include "battle/buffs/control/unit_count.h"
#include "battle/buffs/units/buff_damage.h"
#include "battle/buffs/units/unit_buffs.h"
#include "battle/flow/battle_peers.h"
#include "battle/units/property.h"
#include "battle/units/snapshot.h"
#include "battle/units/snapshot_factory.h"
#include "battle/units/unit.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/product_rows.h"
#include "records/buff_adjust_dot_frame_ca.h"
#include "records/buff_dot_ca.h"
#include "records/buff_dot_effect_fvo.h"
#include "records/buff_halo_ca.h"
#include "records/buff_set_dot_attribute_ca.h"
#include "records/buff_speed_up_dot_ca.h"
#include "records/unit_tag_fvo.h"

namespace rail::battle {

// A marker: the periodic effects that its carrier casts read its record.
class BuffSetDotAttribute : public LastingBuff<BuffSetDotAttributeCA, SpecialEffect::DotSourceUp> {};

class BuffDot : public LastingBuff<BuffDotCA> {
public:
    void InitParams() override {
        HOT_PATCH_UPPER(BuffDot, InitParams);
        BuffSustain::InitParams();
        _frame = 0;
        _intervalFrame = ca().firstFrame >= 0 ? ca().firstFrame : ca().intervalFrame;
    }

    void SetSnapshot(Snapshot* given) override {
        HOT_PATCH_UPPER(BuffDot, SetSnapshot, given);
        BuffSustain::SetSnapshot(given);
        if (owner() == nullptr) return;
        for (BuffSustain& buff : owner()->buffSystem().GetSpecialLink(SpecialEffect::DotSourceUp).WithEnded()) {
            const auto* bonus = dynamic_cast<const BuffSetDotAttributeCA*>(&buff.ca());
            if (bonus == nullptr || bonus->dotBuffId.id != ca().id) continue;
            snapshot().AddAttributeBase(bonus->number_SN, bonus->attributeType, bonus->numberType);
        }
    }

    // A tick that falls due in the update in which the time runs out still happens.
    void Update() override {
        HOT_PATCH_UPPER(BuffDot, Update);
        BuffSustain::Update();
        if (++_frame < _intervalFrame) return;
        if (ca().isRefreshSnapshot && owner() != nullptr) RefreshSnapshot(owner()->property());
        HandleBuff(ca().dotEffectList, nullptr, true);
        _frame = 0;
        _intervalFrame = ca().intervalFrame;
    }

    void OverlayUseNew(BuffSustain& buff) override {
        HOT_PATCH_UPPER(BuffDot, OverlayUseNew, buff);
        BuffSustain::OverlayUseNew(buff);
        _frame = 0;
    }

    void SetIntervalFrame(std::int32_t frames) { _intervalFrame = frames; }  // for the next tick only

    std::int32_t GetTimeLeft() const {  // in ticks
        if (ca().bForever) return 999;
        const std::int64_t interval = _intervalFrame == 0 ? 1 : _intervalFrame;
        return static_cast<std::int32_t>(CurrentFrame / interval + (CurrentFrame % interval > _frame ? 1 : 0));
    }

private:
    void RefreshSnapshot(Property& caster) {
        snapshot().SetParams(caster.propertyDic(), true);
        if (ActionData* use = snapshot().actionData())
            use->SetSkillParamSN(caster.GetSkillParam(Property::generalSkillId));
    }

    std::int32_t _frame = 0;          // updates since the last tick
    std::int32_t _intervalFrame = 0;  // between that tick and the next
};

class BuffAdjustDotFrame : public InstantBuff<BuffAdjustDotFrameCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffAdjustDotFrame, OnStart, target);
        BuffBase::OnStart(target);
        if (auto* dot = dynamic_cast<BuffDot*>(target.buffSystem().GetSpecifiedBuff(ca().buff.id))) {
            dot->SetIntervalFrame(SafeMath::SafeNumberToInt(ParamOr(ca().tag, ca().frameSN)));
        }
        return branch::all;
    }
};

struct RhythmState {
    std::int32_t frame = 0;  // updates since the buff last acted
};

// Ends the periodic effects of one record and plays their remaining ticks at its own rhythm.
class BuffSpeedUpDot : public WithState<RhythmState, LastingBuff<BuffSpeedUpDotCA>> {
    struct CopyBuffParam {
        std::int32_t dotTimeLeft;
        const BuffDotCA* dotCA;
        Snapshot* dotSnapshot;  // owned
    };

    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffSpeedUpDot, OnStart, target);
        BuffSustain::OnStart(target);
        std::vector<BuffSustain*> found;
        target.buffSystem().GetAllSpecifiedBuff(ca().buffFO.id, found);
        for (BuffSustain* buff : found) {
            auto* dot = dynamic_cast<BuffDot*>(buff);
            if (dot == nullptr || isRecycled) continue;
            Snapshot& copy = Peers().snapshotFactory->NewSnapshot();
            copy.Clone(dot->snapshot());
            _copies.push_back({dot->GetTimeLeft(), &dot->ca(), &copy});
            dot->Dispel(dot->Level);
        }
        return branch::yes;
    }

    // The walk stops at the first exhausted copy, so later ones lose their remaining ticks. Replays rely on that.
    void Update() override {
        HOT_PATCH_UPPER(BuffSpeedUpDot, Update);
        BuffSustain::Update();
        if (++state.frame < ca().intarval) return;
        state.frame = 0;
        std::size_t played = 0;
        for (; played < _copies.size() && --_copies[played].dotTimeLeft >= 0; ++played) {
            HandleBuff(_copies[played].dotCA->dotEffectList, _copies[played].dotSnapshot);
        }
        if (played == 0) EndEarly();
    }

    void RecyclePrivate() override {
        HOT_PATCH_UPPER(BuffSpeedUpDot, RecyclePrivate);
        for (const CopyBuffParam& copy : _copies) copy.dotSnapshot->Recycle();
        _copies.clear();
        BuffSustain::RecyclePrivate();
    }

    std::vector<CopyBuffParam> _copies;
};

// Gives a buff to the units around its carrier, again and again. It takes nothing back from those that leave.
class BuffHalo : public WithState<RhythmState, LastingBuff<BuffHaloCA>> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffHalo, OnStart, target);
        BuffSustain::OnStart(target);
        if (ca().firstFrame >= 1) state.frame = std::max(ca().intervalFrame - ca().firstFrame, 0);
        return branch::all;
    }

    void Update() override {
        HOT_PATCH_UPPER(BuffHalo, Update);
        BuffSustain::Update();
        if (++state.frame <= ca().intervalFrame) return;
        state.frame = 0;
        Unit* carrier = targetUnit();
        if (carrier == nullptr || ca().buffId.id < 1) return;
        UpdateTargetList(*carrier);
        BuffOrigin origin = Origin();
        origin.owner = carrier;
        for (Unit* unit : _targetList) {
            BuffBase* buff = Peers().buffFactory->Produce(ca().buffId.id, origin, unit);
            if (BuffDamage* damage = buff == nullptr ? nullptr : buff->AsDamage()) damage->isDotUpdate = true;
            unit->AddBuff(buff);
        }
    }

    // Sides are as the caster sees them; without one, as the carrier does.
    void UpdateTargetList(Unit& carrier) {
        using Enum_Buff::Condition, Enum_Buff::JudgeType;
        TargetFilter filter = UnlimitedFilterOf(ca());
        filter.targetCount = ca().targetCount;
        if (ca().buffSortType == JudgeType::Greater) filter.buffCondition = Condition::Greater;
        if (ca().buffSortType == JudgeType::Less) filter.buffCondition = Condition::Less;
        FindUnitsAround(carrier, owner() == nullptr ? carrier : *owner(), ca().targetType, ca().radius_SN, filter,
                        _targetList);
    }

    UnitList _targetList;
};

void DescribePeriodicEffects(ClassRegistry& classes) {
    classes.Add<BuffDot, BuffSustain>("BuffDot")
        .Method("SetIntervalFrame", &BuffDot::SetIntervalFrame)
        .Method("GetTimeLeft", &BuffDot::GetTimeLeft);
    AddProducts<BuffSetDotAttribute, BuffAdjustDotFrame, BuffSpeedUpDot, BuffHalo>(classes);
}

}  // namespace rail::battle
