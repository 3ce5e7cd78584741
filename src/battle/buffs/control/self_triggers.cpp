/*
 * Lasting buffs that apply another buff when something happens to their carrier or in the battle.
 * One group is called directly through a special-effect key, the other subscribes to an event in
 * `OnStart`. Both filter the occasion first and mostly end in `BuffSelfTriggerBase::AddBuff`,
 * which checks the shared cooldown and applies the record's buff to the target. The set-damage
 * trigger goes its own way: it takes the cooldown itself and applies two buffs with a copied
 * snapshot.
 */
#include "battle/buffs/control/self_triggers.h"

#include <algorithm>

#include "battle/actions/action_data.h"
#include "battle/buffs/buff_factory.h"
#include "battle/buffs/buff_kind.h"
#include "battle/buffs/listening.h"
#include "battle/buffs/units/buff_damage.h"
#include "battle/units/snapshot.h"
#include "battle/units/snapshot_factory.h"
#include "battle/units/unit.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/product_rows.h"
#include "records/buff_sef_trigger_get_damage_ca.h"
#include "records/buff_sef_trigger_set_damage_ca.h"
#include "records/buff_self_trigger_been_over_healed_ca.h"
#include "records/buff_self_trigger_by_idca.h"
#include "records/buff_self_trigger_get_deadly_damage_ca.h"
#include "records/buff_self_trigger_kill_with_skill_ca.h"
#include "records/buff_self_trigger_normal_attack_ca.h"
#include "records/buff_self_trigger_parry_ca.h"
#include "records/buff_self_trigger_unit_killed_ca.h"
#include "records/buff_self_trigger_use_skill_ca.h"
#include "records/buff_self_trigger_weather_change_ca.h"
#include "records/damage_buff_fvo.h"
#include "records/damage_type_fvo.h"
#include "records/unit_ca.h"

namespace rail::battle {

struct SelfTriggerState {
    std::int32_t cooldown = 0;  // frames left
};

// Holds the cooldown and the default reaction for all triggers here. `AddBuff` is virtual, so a
// kind can put a filter in front of it, and callers need not know which kind they have.
class BuffSelfTriggerBase : public WithState<SelfTriggerState, ProductOf<BuffSelfTriggerBaseCA, SelfTriggerRole>> {
public:
    void Update() override {
        HOT_PATCH_UPPER(BuffSelfTriggerBase, Update);
        BuffSustain::Update();
        // Stops at 0, which is the state in which the trigger may fire.
        if (state.cooldown > 0) --state.cooldown;
    }
    void AddBuff() override {
        HOT_PATCH_UPPER(BuffSelfTriggerBase, AddBuff);
        if (StartCooldown()) Apply(ca().buffId, target());
    }

protected:
    // False while one runs. It starts before the buff is applied, so that buff can't fire the trigger again.
    bool StartCooldown() {
        if (state.cooldown > 0) return false;
        // With a `cooldownFrame` of 3, the trigger opens again after three calls of `Update`. With
        // 0 it never closes.
        state.cooldown = ca().cooldownFrame;
        return true;
    }
};

// Those that the unit or the damage pipeline calls

template <class Record, SpecialEffect key>
using CalledTrigger = LastingBuff<Record, key, BuffSelfTriggerBase>;

// clang-format off
class BuffSelfTriggerGetDeadlyDamage : public CalledTrigger<BuffSelfTriggerGetDeadlyDamageCA, SpecialEffect::DeadlyDamage> {};
// This kind and the two after it add no code: the inherited `AddBuff` is their whole reaction, and
// they differ only in record and key.
class BuffSelfTriggerNormalAttack : public CalledTrigger<BuffSelfTriggerNormalAttackCA, SpecialEffect::NormalAttack> {};
class BuffSelfTriggerUseSkill : public CalledTrigger<BuffSelfTriggerUseSkillCA, SpecialEffect::UseSkillTrigger> {};
class BuffSelfTriggerParry : public CalledTrigger<BuffSelfTriggerParryCA, SpecialEffect::ParryTrigger> {};
// clang-format on

class BuffSelfTriggerBeenHealed : public CalledTrigger<BuffSelfTriggerBeenHealedCA, SpecialEffect::GetHealed> {
    // `ignoreRecover` leaves out only healing of the type `Recover`; other healing still fires the
    // trigger.
    void OnGetHealed(DamageType type) override {
        if (type != DamageType::Recover || !ca().ignoreRecover) AddBuff();
    }
};

class BuffSelfTriggerBeenOverHealed
    : public CalledTrigger<BuffSelfTriggerBeenOverHealedCA, SpecialEffect::GetOverHeal> {
    void OnGetOverHeal(DamageType type, std::int64_t excess_SN) override {
        if (type != DamageType::Recover || !ca().ignoreRecover) Excute(excess_SN);
    }
    // The excess is recorded before `AddBuff`, so the applied buff can read it under the tag.
    // Excesses of 30 and then 50 show as 30 and 50, or as 30 and 80 if the record is cumulative.
    // Recording doesn't depend on the cooldown, so a cumulative value also grows while the trigger
    // is closed.
    void Excute(std::int64_t valueSN) {
        HOT_PATCH_UPPER(BuffSelfTriggerBeenOverHealed, Excute, valueSN);
        if (ca().isRecord) snapshot().AddCustomValueSN(valueSN, ca().tag);
        AddBuff();
        // Cleared only after the buff was applied, so that the next excess starts from 0.
        if (ca().isRecord && !ca().isCumulative) snapshot().SetCustomValueSN(0, ca().tag);
    }
};

class BuffSefTriggerGetDamage : public CalledTrigger<BuffSefTriggerGetDamageCA, SpecialEffect::GetDamage> {
    void OnGetDamage(BuffDamage& hit, DamageType type, bool isSkillHit) override {
        const auto isHit = [&hit](const DamageBuffFVO& row) { return row.buffId.id == hit.ca().id; };
        // Damage buffs on the ignore list are dropped before the snapshot is changed.
        if (std::ranges::any_of(ca().ignoreBuffList, isHit)) return;
        // The type has to be set before `AddBuff`, which takes no arguments and reads it back from
        // the snapshot for its filter.
        snapshot().damageType = type;
        isSkill = isSkillHit;
        AddBuff();
    }
    void AddBuff() override {
        HOT_PATCH_UPPER(BuffSefTriggerGetDamage, AddBuff);
        const auto isType = [this](const DamageTypeFVO& row) { return row.type == snapshot().damageType; };
        // An empty list accepts every type. A type that isn't listed returns before the base call,
        // so it doesn't start the cooldown.
        if (ca().typeList.empty() || std::ranges::any_of(ca().typeList, isType)) BuffSelfTriggerBase::AddBuff();
    }
};

class BuffSefTriggerSetDamage : public CalledTrigger<BuffSefTriggerSetDamageCA, SpecialEffect::SetDamage> {
    void Add2Buff(Unit& damageTarget, std::int64_t finalDamageSN, Snapshot& ofHit) override {
        HOT_PATCH_UPPER(BuffSefTriggerSetDamage, Add2Buff, damageTarget, finalDamageSN, ofHit);
        // This kind doesn't pass through `AddBuff`, so it must take the cooldown itself, before
        // either buff is applied.
        if (!StartCooldown()) return;
        // Works on a copy because the final damage is written into it below. Neither the trigger's
        // own snapshot nor that of the hit may change.
        Snapshot& copy = Peers().snapshotFactory->NewSnapshot();
        copy.Clone(ca().useDamageSnapshot ? ofHit : snapshot());
        if (ca().useMakeDamage) {
            copy.SetAttributeBase(finalDamageSN, Enum_Buff::DamageSource::MakeDamage, NumType::Number);
        }
        // The new buffs keep this buff's origin in all but the snapshot.
        BuffOrigin origin = Origin();
        origin.snapshot = &copy;
        // The first buff goes to this buff's target, the second to the unit that was damaged. Both
        // read the same copy.
        Peers().buffFactory->Apply(ca().buffId.id, origin, target());
        Peers().buffFactory->Apply(ca().targetBuffId.id, origin, &damageTarget);
        // `origin` points to the copy, so it can be given back only after both calls.
        copy.Recycle();
    }
};

// Those that listen to an event

template <class Record>
using ListeningTrigger = Listening<ProductOf<Record, BuffSelfTriggerBase>>;

class BuffSelfTriggerWeatherChange : public ListeningTrigger<BuffSelfTriggerWeatherChangeCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffSelfTriggerWeatherChange, OnStart, target);
        BuffSustain::OnStart(target);
        // The event needs no filter, so it is bound straight to `AddBuff`, and the cooldown still
        // applies.
        Listen(Events::WeatherChange, &BuffSelfTriggerBase::AddBuff);
        return branch::all;
    }
};

class BuffSelfTriggerUnitKilled : public ListeningTrigger<BuffSelfTriggerUnitKilledCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffSelfTriggerUnitKilled, OnStart, target);
        BuffSustain::OnStart(target);
        Listen(Events::UnitKilled, &BuffSelfTriggerUnitKilled::OnUnitKilled);
        return branch::all;
    }
    void OnUnitKilled(Unit* unit) {
        // The event reports any unit's death, so the trigger has to pick out that of its own
        // carrier.
        if (unit == targetUnit()) AddBuff();
    }
};

class BuffSelfTriggerByID : public ListeningTrigger<BuffSelfTriggerByIDCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffSelfTriggerByID, OnStart, target);
        BuffSustain::OnStart(target);
        Listen(Events::OnBuffTrigger, &BuffSelfTriggerByID::OnBuffStarted);
        return branch::all;
    }
    void OnBuffStarted(BuffBase* buff) {
        if (buff->ca().id != ca().buff.id) return;
        // The flags look at who owns the started buff, not at who received it. If both are set,
        // that owner must be this buff's owner and its target at once; if neither is set, any
        // owner will do.
        if ((ca().isSelf && buff->owner() != owner()) || (ca().isTarget && buff->owner() != target())) return;
        AddBuff();
    }
};

class BuffSelfTriggerKillWithSkill : public ListeningTrigger<BuffSelfTriggerKillWithSkillCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffSelfTriggerKillWithSkill, OnStart, target);
        BuffSustain::OnStart(target);
        Listen(Events::Kill, &BuffSelfTriggerKillWithSkill::OnKill);
        return branch::all;
    }
    void OnKill(Unit* killer, Unit* victim, bool isSkillKill, Snapshot* ofKill) {
        using Enum_Unit::Side;
        const Unit* carrier = targetUnit();
        if (carrier == nullptr || (ca().isSkill && !isSkillKill)) return;
        // Hands the card of the kill to this buff's action data, before `AddBuff` applies
        // anything. A kill without a snapshot or action data sets the card to null, so no card of
        // an earlier kill remains.
        if (ActionData* own = snapshot().actionData()) {
            const ActionData* killing = ofKill == nullptr ? nullptr : ofKill->actionData();
            own->SetCard(killing == nullptr ? nullptr : killing->sourceCard());
        }
        // By record, so a twin's kill counts too. Replays rely on that.
        if (killer == nullptr || killer->ca().id != carrier->ca().id) return;
        // Only killers of the two teams can fire the trigger, which also makes the choice of the
        // opposing side below unambiguous.
        if (killer->Side() != Side::Team1 && killer->Side() != Side::Team2) return;
        const Side opposing = killer->Side() == Side::Team1 ? Side::Team2 : Side::Team1;
        // With `isEnemyOnly`, a `Team1` killer needs a `Team2` victim. Without it the victim's
        // side doesn't matter.
        if (!ca().isEnemyOnly || victim->Side() == opposing) AddBuff();
    }
};

// The base is registered along with the kinds, since it is complete by itself: its `AddBuff` can
// be called without a subclass.
void DescribeSelfTriggers(ClassRegistry& classes) {
    AddProducts<BuffSelfTriggerBase, BuffSelfTriggerGetDeadlyDamage, BuffSelfTriggerNormalAttack,
                BuffSelfTriggerUseSkill, BuffSelfTriggerParry, BuffSelfTriggerBeenHealed, BuffSelfTriggerBeenOverHealed,
                BuffSefTriggerGetDamage, BuffSefTriggerSetDamage, BuffSelfTriggerWeatherChange,
                BuffSelfTriggerUnitKilled, BuffSelfTriggerByID, BuffSelfTriggerKillWithSkill>(classes);
}

}  // namespace rail::battle
