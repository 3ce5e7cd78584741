// Triggers on what happens to units and their buffs.

#include "battle/actions/unit_action.h"
#include "battle/buffs/control/judges.h"
#include "battle/buffs/control/triggers.h"
#include "battle/cards/compare_tool.h"
#include "battle/units/unit.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/product_rows.h"
#include "records/buff_trigger_attribute_num_ca.h"
#include "records/buff_trigger_buff_level_by_type_ca.h"
#include "records/buff_trigger_by_buff_tag_ca.h"
#include "records/buff_trigger_dead_by_camp_ca.h"
#include "records/buff_trigger_dead_ca.h"
#include "records/buff_trigger_get_shield_ca.h"
#include "records/buff_trigger_hp_below_ca.h"
#include "records/buff_trigger_job_killed_ca.h"
#include "records/buff_trigger_special_effect_ca.h"
#include "records/card_tag_fvo.h"

namespace rail::battle {

// Gives a trigger's buff when a battle event passes the tests of its record. Each kind hooks one
// handler to one event in AddListener; the handler returns early on a mismatch and otherwise calls
// AddBuff. The shield, health and attribute triggers share UnitTrigger, which hooks the event and
// leaves the condition to Check. They and the buff level triggers judge sides through
// CheckTargetType, relative to the unit that carries the trigger. Only the death counter keeps
// state between events, so the others fire again on every event that still meets their condition.
class BuffTriggerByTargetTypeBase : public ProductOf<BuffTriggerByTargetTypeBaseCA, BuffTriggerBase> {
protected:
    // Whether the unit is on that side, as the carrier sees it. False when the carrier is no unit.
    bool CheckTargetType(const Unit* unit, Enum_Unit::TargetType side) const {
        using enum Enum_Unit::TargetType;
        const Unit* carrier = targetUnit();
        // Every side needs a carrier that is a unit, even Every and the OnlyTeam sides, which do
        // not compare against it.
        if (carrier == nullptr || unit == nullptr) return false;
        const bool isAlly = unit->Side() == carrier->Side();
        switch (side) {
            case Ally: return isAlly;
            case AllyExceptSelf: return isAlly && unit != carrier;
            case Self: return unit == carrier;
            case Enemy: return !isAlly;
            case EnemyExceptSelf:
                // The unit left out here is the target of the carrier's current action, not the
                // carrier itself. A carrier without a current action has nothing to leave out, so
                // each enemy passes.
                return !isAlly && (carrier->currentAction == nullptr || carrier->currentAction->Target() != unit);
            case Every: return true;
            case OnlyTeam1: return unit->Side() == Enum_Unit::Side::Team1;
            case OnlyTeam2: return unit->Side() == Enum_Unit::Side::Team2;
            case OnlyTeam3: return unit->Side() == Enum_Unit::Side::Team3;
            case ExceptSelf: return unit != carrier;
            // A side that is not listed matches no unit, so a trigger with such a record stays
            // silent.
            default: return false;
        }
    }
};

// The base of the triggers whose event names a unit.
template <class Record, const EventOf<Unit*>& event>
class UnitTrigger : public ProductOf<Record, BuffTriggerByTargetTypeBase> {
protected:
    // The last step of each Check: the kind's own condition comes first, then the side from the
    // record. A null unit is turned down by CheckTargetType.
    void FireIfOnSide(const Unit* unit) {
        if (this->CheckTargetType(unit, this->ca().side)) this->AddBuff();
    }

private:
    // Check is virtual, so the pointer taken here reaches the override of the concrete kind. A new
    // kind needs only its event, its record and a Check.
    void AddListener() override { this->Listen(event, &UnitTrigger::Check); }
    virtual void Check(Unit* unit) = 0;
};

// The event names only the unit, so the amount of shield lost cannot be tested; the side is the
// sole condition.
class BuffTriggerLoseShield : public UnitTrigger<BuffTriggerLoseShieldCA, Events::LoseShield> {
    void Check(Unit* unit) override {
        HOT_PATCH_UPPER(BuffTriggerLoseShield, Check, unit);
        FireIfOnSide(unit);
    }
};

class BuffTriggerGetShield : public UnitTrigger<BuffTriggerGetShieldCA, Events::GetShield> {
    void Check(Unit* unit) override {
        HOT_PATCH_UPPER(BuffTriggerGetShield, Check, unit);
        FireIfOnSide(unit);
    }
};

class BuffTriggerHpBelow : public UnitTrigger<BuffTriggerHpBelowCA, Events::GuildanceCondition_HP> {
    void Check(Unit* unit) override {
        HOT_PATCH_UPPER(BuffTriggerHpBelow, Check, unit);
        // The comparison is strict and remembers nothing. With a threshold of 30 percent, an event
        // at 30 does not fire, and events at 29 and then 20 both do.
        if (unit != nullptr && unit->property().GetHpPercentSN() < ca().percent_SN) FireIfOnSide(unit);
    }
};

class BuffTriggerAttributeNum : public UnitTrigger<BuffTriggerAttributeNumCA, Events::Attribute_Change> {
    void Check(Unit* unit) override {
        HOT_PATCH_UPPER(BuffTriggerAttributeNum, Check, unit);
        if (unit != nullptr && IsAttributeMeet(*unit)) FireIfOnSide(unit);
    }

    // The event does not say which attribute changed. The value is read afresh, so a change of
    // some other attribute also fires the trigger while the watched one meets the condition.
    bool IsAttributeMeet(const Unit& unit) const {
        using enum Enum_Buff::JudgeType2;
        const std::int64_t value_SN = unit.property().GetValueSN(ca().attributeType);
        switch (ca().judgeType) {
            case Greater: return value_SN > ca().value_SN;
            case GreaterAndEqual: return value_SN >= ca().value_SN;
            case Less: return value_SN < ca().value_SN;
            case LessAndEqual: return value_SN <= ca().value_SN;
            case Equal: return value_SN == ca().value_SN;
            default: return false;
        }
    }
};

// Deaths

struct DeathCount {
    // Grows only by deaths that pass the side and summon tests.
    std::int32_t deaths = 0;  // since the last firing
};

class BuffTriggerDead : public WithState<DeathCount, ProductOf<BuffTriggerDeadCA, BuffTriggerBase>> {
    void AddListener() override { Listen(Events::UnregUnit, &BuffTriggerDead::AdjustCost); }
    void AdjustCost(Unit* unit) {
        HOT_PATCH_UPPER(BuffTriggerDead, AdjustCost, unit);
        // Summons count only if the record includes them; the side is an exact match, not relative
        // to the carrier.
        if (unit->Side() != ca().sideEnum || (unit->AsSummon() != nullptr && !ca().isIncludeSummon)) return;
        // With a deadCount of 3, deaths one and two only raise the counter. The third sets it back
        // to 0 and fires, so the next firing comes at the sixth.
        if (++state.deaths != ca().deadCount) return;
        state.deaths = 0;
        AddBuff();
    }
};

class BuffTriggerDeadByCamp : public ProductOf<BuffTriggerDeadByCampCA, BuffTriggerBase> {
    void AddListener() override { Listen(Events::UnregUnit, &BuffTriggerDeadByCamp::AdjustCost); }
    void AdjustCost(Unit* unit) {
        HOT_PATCH_UPPER(BuffTriggerDeadByCamp, AdjustCost, unit);
        using enum Enum_Buff::TargetType;
        // The dead unit is classed as Self if it is the carrier and as ExceptSelf otherwise, and
        // that class must equal the record's camp. Everyone skips the comparison, and other camp
        // values never match.
        if (ca().camp == Everyone || ca().camp == (unit == targetUnit() ? Self : ExceptSelf)) AddBuff();
    }
};

class BuffTriggerJobKilled : public ProductOf<BuffTriggerJobKilledCA, BuffTriggerBase> {
    void AddListener() override { Listen(Events::JobKilled, &BuffTriggerJobKilled::Fall); }
    void Fall(std::int32_t jobId) {
        HOT_PATCH_UPPER(BuffTriggerJobKilled, Fall, jobId);
        // The event carries a job id and no unit, so neither side nor carrier plays a part.
        if (jobId == ca().jobId.id) AddBuff();
    }
};

// Other buffs

class BuffTriggerBuffLevel : public ProductOf<BuffTriggerBuffLevelCA, BuffTriggerByTargetTypeBase> {
    void AddListener() override { Listen(Events::BuffLevelChange, &BuffTriggerBuffLevel::Check); }
    // The size of the change is not used; the level that the buff has now is compared. If the
    // record asks for at least 3, a step from 3 to 4 fires again, because no earlier level is
    // remembered.
    void Check(BuffSustain* buff, std::int32_t buffLvDiff) {
        HOT_PATCH_UPPER(BuffTriggerBuffLevel, Check, buff, buffLvDiff);
        if (IdOf(*buff) != ca().judgeBuffId.id || !CheckTargetType(buff->targetUnit(), ca().side)) return;
        if (Compares(LevelOf(*buff), ca().judgeType, ca().judgeLevel)) AddBuff();
    }
    // These two are the points where a derived kind changes what is matched and which level is
    // compared, while Check stays the same.
    virtual std::int32_t IdOf(const BuffSustain& buff) const { return buff.ca().id; }
    virtual std::int32_t LevelOf(const BuffSustain& buff) const { return buff.Level; }
};

class BuffTriggerBuffLevelByType : public ProductOf<BuffTriggerBuffLevelByTypeCA, BuffTriggerBuffLevel> {
    // Matches on the type in the buff's record instead of its id, so one trigger covers several
    // buffs of that type.
    std::int32_t IdOf(const BuffSustain& buff) const override { return buff.ca().buffTypeFO.id; }
    std::int32_t LevelOf(const BuffSustain& buff) const override {
        return buff.target()->buffSystem().GetBuffLevel(buff.ca().id);
    }
};

class BuffTriggerByBuffTag : public ProductOf<BuffTriggerByBuffTagCA, BuffTriggerBase> {
    void AddListener() override { Listen(Events::OnBuffTrigger, &BuffTriggerByBuffTag::ListenerCallback); }
    void ListenerCallback(BuffBase* buff) {
        HOT_PATCH_UPPER(BuffTriggerByBuffTag, ListenerCallback, buff);
        // The tags are tested first; the four flags below can only narrow the result further.
        if (!CompareTool::CardTagCompare(buff->ca().typeTagList, ca().targetTagIds, ca().judgeType)) return;
        // Each flag that is set must hold, and unset ones are ignored. The first of each pair
        // looks at who owns the triggering buff, the second at who carries it. Self means this
        // trigger's owner and Target its carrier.
        if ((ca().isSelf && buff->owner() != owner()) || (ca().isToSelf && buff->target() != owner())) return;
        if ((ca().isTarget && buff->owner() != target()) || (ca().isToTarget && buff->target() != target())) return;
        AddBuff();
    }
};

// Gives its buff when any unit gains the effect, and takes one level of it back when any unit loses the effect.
class BuffTriggerSpecialEffect : public ProductOf<BuffTriggerSpecialEffectCA, BuffTriggerBase> {
    void AddListener() override { Listen(Events::SetSpecialEffect, &BuffTriggerSpecialEffect::SetBuff); }
    void SetBuff(SpecialEffect effect, bool isAddBuff) {
        HOT_PATCH_UPPER(BuffTriggerSpecialEffect, SetBuff, effect, isAddBuff);
        // The carrier must be a unit in both directions, gain and loss.
        if (effect != ca().specialEffect || targetUnit() == nullptr) return;
        if (isAddBuff) {
            AddBuff();
        } else if (BuffSustain* given = target()->buffSystem().GetSpecifiedBuff(ca().buffId.id)) {
            // Two gains and one loss take back one level, not the whole buff. If the buff is
            // already gone, the loss does nothing.
            given->Dispel(1);
        }
    }
};

void DescribeUnitTriggers(ClassRegistry& classes) {
    // UnitTrigger is not listed, since it is a template without a record of its own. A new
    // concrete kind has to be added here as well.
    AddProducts<BuffTriggerByTargetTypeBase, BuffTriggerLoseShield, BuffTriggerGetShield, BuffTriggerHpBelow,
                BuffTriggerAttributeNum, BuffTriggerDead, BuffTriggerDeadByCamp, BuffTriggerJobKilled,
                BuffTriggerBuffLevel, BuffTriggerBuffLevelByType, BuffTriggerByBuffTag, BuffTriggerSpecialEffect>(
        classes);
}

}  // namespace rail::battle
