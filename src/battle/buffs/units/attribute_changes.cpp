// The buffs that change the numbers of a unit or a team directly.

#include <algorithm>
#include <utility>
#include <vector>

#include "battle/buffs/buff_kind.h"
#include "battle/buffs/transferable.h"
#include "battle/buffs/units/unit_buffs.h"
#include "battle/control/ai_controller.h"
#include "battle/events.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/teams/team_data.h"
#include "battle/units/formula.h"
#include "battle/units/player.h"
#include "battle/units/property.h"
#include "battle/units/snapshot.h"
#include "core/bus/cbus.h"
#include "core/events/event_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/product_rows.h"
#include "records/ai_controller_ca.h"
#include "records/buff_add_attribute_by_buff_id_ca.h"
#include "records/buff_add_attribute_by_buff_id_fvo.h"
#include "records/buff_add_energy_by_revert_speed_ca.h"
#include "records/buff_add_energy_ca.h"
#include "records/buff_add_skill_param_ca.h"
#include "records/buff_add_skill_param_fvo.h"
#include "records/buff_adjust_team_attribute_ca.h"
#include "records/buff_attribute_transfer_ca.h"
#include "records/buff_call_summon_base_fvo.h"
#include "records/buff_change_unit_level_ca.h"
#include "records/buff_copy_attribute_ca.h"
#include "records/buff_effect_amendment_ca.h"
#include "records/buff_set_hp_ca.h"
#include "records/buff_set_max_attribute_ca.h"
#include "records/buff_set_unit_tag_ca.h"
#include "records/team_buff_adjust_attribute_fvo.h"
#include "records/unit_tag_fvo.h"

namespace rail::battle {

// Instant changes

// Does nothing on a carrier that is not a unit.
template <class Record>
class InstantUnitChange : public InstantBuff<Record> {
    // Final, so a subclass supplies just Change. The result is the same whether or not the carrier
    // turned out to be a unit.
    std::int32_t OnStart(BuffCarrier& target) final {
        HOT_PATCH_UPPER_KINDS(InstantUnitChange, OnStart, target);
        BuffBase::OnStart(target);
        if (Unit* unit = target.AsUnit()) Change(*unit);
        return branch::all;
    }
    virtual void Change(Unit& unit) = 0;
};

// Kills nobody: only a hit checks for death.
class BuffSetHp : public InstantUnitChange<BuffSetHpCA> {
    // Number takes the value as HP and Percent as a share of HpMax, both capped at the maximum.
    // With HpMax 2000, a Number of 3000 gives 2000, a Percent of 0.25 gives 500 and one of 1.5
    // gives 2000.
    void Change(Unit& unit) override {
        HOT_PATCH_UPPER(BuffSetHp, Change, unit);
        const bool isCustom = ca().source == Enum_Buff::DamageSource::CustomData;
        const std::int64_t value_SN = isCustom ? snapshot().CustomValueSN(ca().customDataTag) : ca().num_SN;
        const std::int64_t hpMax_SN = unit.property().GetValueSN(Attribute::HpMax);
        std::int64_t hp_SN = 0;
        if (ca().type == NumType::Number) hp_SN = std::min(value_SN, hpMax_SN);
        if (ca().type == NumType::Percent) hp_SN = std::min(SafeMath::Multiplication(value_SN, hpMax_SN), hpMax_SN);
        unit.property().SetAttributeBase(hp_SN, Attribute::CurrentHp, NumType::Number);
    }
};

class BuffAddEnergy : public InstantUnitChange<BuffAddEnergyCA> {
    void Change(Unit& unit) override {
        HOT_PATCH_UPPER(BuffAddEnergy, Change, unit);
        unit.ChangeEnergy(SourceValueSN(ca().costSource, ca().customDataTag, ca().energySN, &unit));
    }
};

class BuffAddEnergyByRevertSpeed : public InstantUnitChange<BuffAddEnergyByRevertSpeedCA> {
    // Gives at once what the controller's record restores over a number of frames: 0.2 per frame
    // and a rate of 30 make 6. A unit without a controller has no such record and is left alone.
    void Change(Unit& unit) override {
        HOT_PATCH_UPPER(BuffAddEnergyByRevertSpeed, Change, unit);
        if (unit.controller == nullptr) return;
        unit.ChangeEnergy(SafeMath::Multiplication(unit.controller->ca().energyRestorePerFrameSN, ca().rateSN));
    }
};

// Gives a character the growth of another level. Its level number stays, so a second use starts from the same one.
class BuffChangeUnitLevel : public InstantUnitChange<BuffChangeUnitLevelCA> {
    void Change(Unit& unit) override {
        HOT_PATCH_UPPER(BuffChangeUnitLevel, Change, unit);
        Player* player = unit.AsPlayer();
        if (player == nullptr) return;
        constexpr std::int32_t raise = 1, lower = 2;
        const std::int32_t before = player->lv;
        const std::int32_t value =
            ca().tag.IsNullOrEmpty() ? ca().changeVal : SafeMath::SafeNumberToInt(snapshot().CustomValueSN(ca().tag));
        // From level 50 with a value of 10, raise gives 60, lower gives 40, and another mode takes
        // the value itself, 10.
        const std::int32_t wanted =
            ca().changeMode == raise ? before + value : (ca().changeMode == lower ? before - value : value);
        // The floor is applied last, so the result is at least 1 even with a levelLimit below
        // that. Lowering level 50 by 60 gives -10, which becomes 1.
        const std::int32_t now = std::max(std::min(wanted, ca().levelLimit), 1);
        player->SetAttrGrowth(now, before, ca().isChangeHp, ca().isChangeDef, ca().isChangeAtk);
        if (ca().isChangeGrowthTag) player->SetTagGrowth(now, before);
    }
};

// Sets attributes of the carrier from the caster's.
class BuffCopyAttribute : public InstantBuff<BuffCopyAttributeCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffCopyAttribute, OnStart, target);
        BuffBase::OnStart(target);
        if (owner() == nullptr || ca().propertyList.empty()) return branch::all;
        // The lasting buffs' changes are lifted and then put back on top of the new values.
        std::vector<std::pair<BuffSustain*, std::int32_t>> levels;
        for (const BuffLink<> link : target.buffSystem().BothLinks()) {
            for (BuffSustain& buff : link.WithEnded()) {
                // Without the flag the list stays empty and the two level loops below do nothing.
                // The level is stored because lifting changes the buff's own: a buff at level 3
                // gets -3 first and +3 after the copying.
                if (ca().igonreSustainBuff) levels.emplace_back(&buff, buff.Level);
            }
        }
        // When the caster is also the target, its own buffs are lifted here too, so Copy reads its
        // values without them. The stored pointers must stay valid until the loop that restores
        // the levels.
        for (const auto& [buff, level] : levels) buff->ChangeLevelSilently(-level);
        for (const BuffCallSummonBaseFVO& entry : ca().propertyList) Copy(entry, target);
        for (const auto& [buff, level] : levels) buff->ChangeLevelSilently(level);
        return branch::all;
    }

    // Writes source times rate as the new base of the property, replacing the old base instead of
    // adding to it: a source of 800 at a rate of 0.5 gives 400.
    void Copy(const BuffCallSummonBaseFVO& entry, BuffCarrier& target) {
        Property& caster = owner()->property();
        caster.handleSnapshot();
        const std::int64_t source_SN =
            entry.sourcesProperty == Enum_Buff::DamageSource::CustomData
                ? caster.GetSkillParam(Property::generalSkillId, entry.customDataTag)
                : Formula::GetValueSNBySource(entry.sourcesProperty, entry.customDataTag, SafeMath::safeNumberTime,
                                              caster.snapshot(), &target, owner());
        const std::int64_t rate_SN = ParamOr(entry.skillRateTag, entry.skillRateFactorSN);
        target.property().SetAttributeBase(SafeMath::Multiplication(source_SN, rate_SN), entry.propertyType,
                                           entry.numType);
    }
};

// Lasting changes

struct ReversibleChangeState {
    bool isApplied = false;
};

// Applies a change at its start and takes it back, once, at its end.
template <class Record>
class ReversibleChange : public WithState<ReversibleChangeState, LastingBuff<Record>> {
protected:
    // Unlike `ParamOr`, a tag that holds 0, or that was never set, counts.
    static std::int64_t TagOr(const BuffBase& source, const String& tag, std::int64_t fallback_SN) {
        // A negative result selects the fallback, so a tag cannot supply a negative amount: -1
        // with a fallback of 5 gives 5, while 0 gives 0. The buff is a parameter because
        // BuffAdjustTeamAttribute also reads the tags of a buff merged into it.
        const std::int64_t param_SN = source.snapshot().GetSkillParamSN(tag);
        return param_SN < 0 ? fallback_SN : param_SN;
    }

private:
    std::int32_t OnStart(BuffCarrier& target) final {
        HOT_PATCH_UPPER_KINDS(ReversibleChange, OnStart, target);
        BuffSustain::OnStart(target);
        // The base start may already have ended the buff, and a change applied after that would
        // have no end left to take it back. The flag is set before Change, so an end that comes
        // during Change still finds it set.
        this->state.isApplied = !this->IsEnd();
        if (this->state.isApplied) Change(target, true);
        return branch::all;
    }
    void OnEnd() final {
        HOT_PATCH_UPPER_KINDS(ReversibleChange, OnEnd);
        // The flag is cleared before Change runs, so a second or nested end takes nothing back
        // again. While the bus is clearing, the flag is still cleared but the change is left in
        // place.
        if (std::exchange(this->state.isApplied, false) && !this->_cbus->IsClearing) Change(*this->target(), false);
        BuffSustain::OnEnd();
    }
    // Called with true to apply and with false to take back, so an override has to undo with false
    // what it did with true. The carrier need not be a unit; an override that needs one must
    // check.
    virtual void Change(BuffCarrier& carrier, bool isApplying) = 0;
};

// Its end restores the default limit, even while a second such buff lasts.
class BuffSetMaxAttribute : public ReversibleChange<BuffSetMaxAttributeCA> {
    void Change(BuffCarrier& carrier, bool isApplying) override {
        HOT_PATCH_UPPER(BuffSetMaxAttribute, Change, carrier, isApplying);
        if (carrier.AsUnit() == nullptr) return;
        const AttributeName attribute = ca().type;
        const String& tag = ca().customDataTag;
        // A tag, when the record names one, replaces num_SN even if it holds 0. At the end this
        // limit goes unused, and the default of the bound chosen by isMin is set instead.
        const std::int64_t limit_SN = tag.IsNullOrEmpty() ? ca().num_SN : snapshot().CustomValueSN(tag);
        Property& property = carrier.property();
        if (ca().isMin) {
            property.SetPropertyMinValueSN(isApplying ? limit_SN : PropertyUnit::GetDefaultMinValueSN(attribute),
                                           attribute);
        } else {
            property.SetPropertyMaxValueSN(isApplying ? limit_SN : PropertyUnit::GetDefaultMaxValueSN(attribute),
                                           attribute);
        }
    }
};

class BuffSetUnitTag : public ReversibleChange<BuffSetUnitTagCA> {
    void Change(BuffCarrier& carrier, bool isApplying) override {
        HOT_PATCH_UPPER(BuffSetUnitTag, Change, carrier, isApplying);
        Unit* unit = carrier.AsUnit();
        if (unit == nullptr) return;
        ca().isAdd ? unit->SetExtraTagList(ca().tagList, isApplying) : unit->WithholdTags(ca().tagList, isApplying);
    }
};

// The amounts are read again at the end, so a tag that has changed takes back another amount. Replays rely on that.
class BuffAddSkillParam : public ReversibleChange<BuffAddSkillParamCA> {
    void Change(BuffCarrier& carrier, bool isApplying) override {
        HOT_PATCH_UPPER(BuffAddSkillParam, Change, carrier, isApplying);
        for (const BuffAddSkillParamFVO& entry : ca().skillParamList) {
            const std::int64_t amount_SN = TagOr(*this, entry.valueTag, entry.valueSN);
            // The sign follows from the two flags. For an amount of 30, an increasing entry adds
            // 30 at the start and -30 at the end, and a decreasing one adds -30 and then 30.
            carrier.property().AddSkillParamSN(entry.skillId.id, entry.tag,
                                               entry.isDercase == isApplying ? -amount_SN : amount_SN);
        }
    }
};

class BuffAdjustTeamAttribute : public ReversibleChange<BuffAdjustTeamAttributeCA> {
    void Change(BuffCarrier&, bool isApplying) override { AdjustAttribute(isApplying, *this); }

    // The end takes back one set of changes, however many were merged. Replays rely on that.
    void OverlayAddSource(BuffSustain& buff) override {
        HOT_PATCH_UPPER(BuffAdjustTeamAttribute, OverlayAddSource, buff);
        BuffSustain::OverlayAddSource(buff);
        AdjustAttribute(true, buff);
    }

    // The entries come from this buff's record, but tagged amounts come from the snapshot of
    // source, which is the merged buff when OverlayAddSource calls. Without a target or a team
    // nothing changes.
    void AdjustAttribute(bool isAdding, const BuffSustain& source) {
        HOT_PATCH_UPPER(BuffAdjustTeamAttribute, AdjustAttribute, isAdding, source);
        TeamData* team = target() == nullptr ? nullptr : Peers().control->GetTeamData(target()->GetTeamNO());
        if (team == nullptr) return;
        for (const TeamBuffAdjustAttributeFVO& entry : ca().adjustTeamAttribute) {
            if (!entry.attributeType.IsMember()) continue;
            const Enum_Unit::TeamAttritebuteType attribute = entry.attributeType;
            const std::int64_t amount_SN = TagOr(source, entry.rateTag, entry.value_SN);
            // The direction is carried by the count, not by the amount: an adding entry passes 1
            // at the start and -1 at the end, a subtracting one -1 and then 1.
            team->property().ChangeAttribute({.amount_SN = amount_SN, .type = attribute, .numType = entry.numberType},
                                             entry.isAddAttribute == isAdding ? 1 : -1, *this);
            if (attribute == Enum_Unit::TeamAttritebuteType::CostRestore) {
                Peers().events->Broadcast(Events::OnCostRestoreChange);
            }
        }
    }
};

struct AttributeTransferState {
    std::int64_t given_SN = 0;
};

// Adds a share of one attribute to another, and of what lasting buffs add to it later.
class BuffAttributeTransfer
    : public WithState<AttributeTransferState, LastingBuff<BuffAttributeTransferCA, SpecialEffect::AttributeTransfer>> {
    // The first transfer uses the full current value of the source, and later calls to Transfer
    // bring what was added since. With a share of 0.2, a source of 500 gives 100, and a later
    // addition of 50 gives 10 more.
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffAttributeTransfer, OnStart, target);
        BuffSustain::OnStart(target);
        if (IsTransferable(ca().source)) {
            Transfer(target.property().GetValueSN(ca().source), ca().source);
        } else {
            EndEarly();
        }
        return branch::all;
    }

    // An ended buff is still listed, but could no longer take back what it gave.
    void Transfer(std::int64_t sourceSN, AttributeName sourceType) override {
        HOT_PATCH_UPPER(BuffAttributeTransfer, Transfer, sourceSN, sourceType);
        if (!IsEnd() && sourceType == AttributeName(ca().source))
            Give(SafeMath::Multiplication(sourceSN, ca().percent_SN), 1);
    }

    void OnEnd() override {
        HOT_PATCH_UPPER(BuffAttributeTransfer, OnEnd);
        BuffSustain::OnEnd();
        // Calls Give directly, since Transfer refuses an ended buff. The sum is passed by value
        // and Give lowers the stored one by it, so 110 given becomes 0 and a repeated end would
        // take nothing more.
        if (IsTransferable(ca().source) && !_cbus->IsClearing) Give(state.given_SN, -1);
    }

    // Pass 1 as times to give and -1 to take back. A new way of giving has to go through here as
    // well, or the end would take back the wrong sum.
    void Give(std::int64_t amount_SN, std::int32_t times) {
        Unit* unit = targetUnit();
        if (unit == nullptr) return;
        state.given_SN += amount_SN * times;
        Property& property = unit->property();
        const PropertyUnit* multiplier =
            Property::IsMultiplier(ca().target) ? property.propertyDic().Find(ca().target) : nullptr;
        if (multiplier != nullptr) {  // a share isn't meant as a factor
            // Moves the base by the amount itself: a base of 1 with 0.2 given becomes 1.2, and
            // taking it back returns 1.
            property.SetAttributeBase(multiplier->baseNumber_SN() + amount_SN * times, ca().target, NumType::Number);
        } else {
            property.ChangeAttribute({.amount_SN = amount_SN, .type = ca().target, .numType = NumType::Number}, times,
                                     *this);
        }
        Peers().events->Broadcast(Events::Attribute_Change, unit);
    }
};

struct DependentAttributeState {
    bool isApplied = false;
    // Taking back picks the entries by this stored level, because the named buff may by then be
    // gone or at another level.
    std::int32_t level = 0;  // of the named buff, when the changes were applied
};

// Changes attributes while a named buff is there. The end of any lasting buff takes the changes back, and the start of
// any brings them again. Replays rely on that.
class BuffAddAttributeByBuffId
    : public WithState<DependentAttributeState,
                       LastingBuff<BuffAddAttributeByBuffIdCA, SpecialEffect::AddAttributeByBuffId>> {
    void AddAttribute(bool isAddAttribute) override {
        HOT_PATCH_UPPER(BuffAddAttributeByBuffId, AddAttribute, isAddAttribute);
        BuffCarrier* carrier = target();
        if (isAddAttribute == state.isApplied || carrier == nullptr) return;
        if (isAddAttribute) {
            // One that has ended is still listed, but nothing would take the changes back after its end.
            const BuffSustain* named = IsEnd() ? nullptr : FindNamed(carrier->buffSystem());
            if (named == nullptr) return;
            state.level = named->Level;
        }
        state.isApplied = isAddAttribute;
        for (const BuffAddAttributeByBuffIdFVO& entry : ca().attributeList) {
            // An entry counts at exactly its level, not from it upward: with entries for levels 1,
            // 2 and 3 and the named buff at 2, just the second is used.
            if (entry.level != state.level) continue;
            carrier->property().ChangeAttribute(
                {.amount_SN = entry.value_SN, .type = entry.attributeType, .numType = entry.numberType},
                isAddAttribute ? 1 : -1, *this);
            Peers().events->Broadcast(Events::Attribute_Change, carrier->AsUnit());
        }
    }

    // Returns the first match in link order, or null. A buff waiting to be recycled is passed over
    // even if it is still among the live ones.
    const BuffSustain* FindNamed(const BuffSystem& buffs) const {
        for (const BuffLink<> link : buffs.BothLinks()) {
            for (const BuffSustain& buff : link.Live()) {
                if (buff.ca().id == ca().buff.id && !buff.IsAwaitingRecycle()) return &buff;
            }
        }
        return nullptr;
    }
};

struct AmendmentState {
    bool isAmending = false;  // amendments may name each other, or themselves
};

// Its attribute changes follow the level of another lasting buff.
class BuffEffectAmendment
    : public WithState<AmendmentState, LastingBuff<BuffEffectAmendmentCA, SpecialEffect::BuffFixer>> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffEffectAmendment, OnStart, target);
        BuffSustain::OnStart(target);
        AdjustAttribute();
        return branch::all;
    }

    void AddLevel(std::int32_t levelNum) override {
        HOT_PATCH_UPPER(BuffEffectAmendment, AddLevel, levelNum);
        // The number added is ignored and the level set to 1, as the changes follow the level of
        // the other buff and not this one's stacking.
        SetLevel(1);
    }

    void AdjustAttribute() {
        if (owner() == nullptr) return;
        // The followed buff is looked up on the caster, not on the carrier. Without it nothing is
        // changed at this point.
        const BuffSustain* followed = owner()->buffSystem().GetSpecifiedBuff(ca().targetBuffId.id);
        if (followed != nullptr) AmendmetAttribute(followed->Level);
    }

    // An ended buff is still listed, but has taken its changes back.
    void AmendmetAttribute(std::int32_t currentLevel) override {
        HOT_PATCH_UPPER(BuffEffectAmendment, AmendmetAttribute, currentLevel);
        // An ended buff returns before the flag is touched. A nested call finds the flag true and
        // returns, leaving the reset to the outer call; without this, two amendments that name
        // each other could call back and forth without end.
        if (IsEnd() || std::exchange(state.isAmending, true)) return;
        OnLevelChangeAtt(currentLevel, Level, false);
        state.isAmending = false;
    }
};

void DescribeAttributeChanges(ClassRegistry& classes) {
    // The header declares just this function, so a buff class added above also has to be listed
    // here to be registered.
    AddProducts<BuffSetHp, BuffAddEnergy, BuffAddEnergyByRevertSpeed, BuffChangeUnitLevel, BuffCopyAttribute,
                BuffSetMaxAttribute, BuffSetUnitTag, BuffAddSkillParam, BuffAdjustTeamAttribute, BuffAttributeTransfer,
                BuffAddAttributeByBuffId, BuffEffectAmendment>(classes);
}

}  // namespace rail::battle
