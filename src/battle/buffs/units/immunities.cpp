// The lasting buffs that keep buffs, hits or aiming away from their carrier.

#include "battle/buffs/units/immunities.h"

#include "battle/buffs/buff_factory.h"
#include "battle/buffs/buff_kind.h"
#include "battle/buffs/units/buff_damage.h"
#include "battle/buffs/units/unit_buffs.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/units/snapshot.h"
#include "battle/units/unit.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/product_rows.h"
#include "records/buff_cant_be_hit_ca.h"
#include "records/buff_immune_ally_ca.h"
#include "records/buff_immune_by_id_ca.h"
#include "records/buff_immune_damage_add_buff_by_id_ca.h"
#include "records/buff_immune_enemy_ca.h"
#include "records/buff_immune_lethal_damage_ca.h"
#include "records/buff_immune_special_effect_ca.h"
#include "records/unit_ca.h"

namespace rail::battle {

// Against buffs

struct ImmunityChance {
    std::int64_t judgeRate_SN = 0;  // fixed at the start
};

// Shares the chance between three immunities. The start settles the rate, each incoming buff is
// then rolled against it, and the subclass says through `Covers` which buffs it is about.
template <class Record, SpecialEffect key>
class ImmunityByChance : public WithState<ImmunityChance, LastingBuff<Record, key>> {
public:
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER_KINDS(ImmunityByChance, OnStart, target);
        BuffSustain::OnStart(target);
        const Record& record = this->ca();
        const std::int64_t luck_SN = this->snapshot().GetValueSN(Attribute::Luck);
        this->state.judgeRate_SN = this->ParamOr(record.judgeRateTag, record.judgeRate_SN);
        // With a rate of 3000 and a luck of 500, AddLuck gives 3500 and ReduceLuck 2500. Another
        // luck type leaves 3000. The luck is the snapshot's, not one read from the carrier at each
        // roll.
        if (record.luckType == Enum_Buff::LuckType::AddLuck) this->state.judgeRate_SN += luck_SN;
        if (record.luckType == Enum_Buff::LuckType::ReduceLuck) this->state.judgeRate_SN -= luck_SN;
        return branch::all;
    }

    // The roll comes first, so even a buff that is not covered takes one under this record's id.
    // Swapping the two would change the number of rolls and with it later results.
    bool Refuses(BuffBase& incoming) final { return JudgeProbability() && Covers(incoming); }
    bool JudgeProbability() { return Peers().control->PRDRandom(this->state.judgeRate_SN, this->ca().id); }

private:
    virtual bool Covers(BuffBase& incoming) const = 0;
};

class BuffImmuneEffect : public ImmunityByChance<BuffImmuneEffectCA, SpecialEffect::ImmuneEffect> {
    void Init() override {
        BuffSustain::Init();
        // The record names the effect; it is turned into an enum value once, so that `Covers` only
        // has to compare.
        _effect = Named<Enum_Buff::BaseEffect>(ca().immuneEffect);
    }
    bool Covers(BuffBase& incoming) const override { return incoming.ca().baseEffect == _effect; }

    Enum_Buff::BaseEffect _effect{};
};

class BuffImmuneSpecialEffect : public ImmunityByChance<BuffImmuneSpecialEffectCA, SpecialEffect::ImmuneSpecialEffect> {
public:
    // Public because `HasStunImmunity` asks for the effect without rolling.
    SpecialEffect immuneEffect() const { return _effect; }

private:
    void Init() override {
        BuffSustain::Init();
        _effect = Named<SpecialEffect>(ca().immuneEffect);
    }
    bool Covers(BuffBase& incoming) const override { return incoming.AsSustain()->effectType() == _effect; }

    SpecialEffect _effect{};
};

class BuffImmuneById : public ImmunityByChance<BuffImmuneByIdCA, SpecialEffect::ImmuneBuff> {
    // Compares record ids, so another buff with the same effect but its own id is not covered.
    bool Covers(BuffBase& incoming) const override { return incoming.ca().id == ca().buff.id; }
};

bool HasStunImmunity(Unit& unit) {
    for (BuffSustain& buff : unit.buffSystem().GetSpecialLink(SpecialEffect::ImmuneSpecialEffect).WithEnded()) {
        // The list holds plain lasting buffs, so the cast is needed to read which effect each one
        // is against. An immunity to something other than stun is passed over and the walk goes
        // on.
        const auto* immunity = dynamic_cast<const BuffImmuneSpecialEffect*>(&buff);
        if (immunity != nullptr && immunity->immuneEffect() == SpecialEffect::Stun) return true;
    }
    return false;
}

// Against hits

class BuffImmuneDamage : public LastingBuff<BuffImmuneDamageCA, SpecialEffect::ImmuneDamage> {
public:
    bool TryImmuneDamage(BuffDamage& hit) override {
        HOT_PATCH_UPPER(BuffImmuneDamage, TryImmuneDamage, hit);
        // Without this, a follow-up that is itself damage would be stopped here and would set off
        // the same follow-up again.
        if (hit.ca().id == ca().buff.id) return false;  // its own follow-up gets through
        DoImmuneDamage(hit);
        // A single-use immunity is spent by the first hit it stops, whether or not the subclass
        // gave a follow-up for it.
        if (ca().isImmuneOnlyOne) EndEarly();
        return true;
    }

protected:
    // The follow-up goes to the caster, not to the carrier.
    virtual void DoImmuneDamage(BuffDamage& hit) {
        HOT_PATCH_UPPER(BuffImmuneDamage, DoImmuneDamage, hit);
        // The new buff counts as coming from the hit's source or from this buff's own, as the
        // record chooses; who receives it does not change.
        Peers().buffFactory->Apply(ca().buff.id, ca().isFromSelf ? hit.Origin() : Origin(), owner());
    }
};

// Narrows only the follow-up, not the immunity. If the record names 7, a hit with id 8 is still
// stopped and still uses up a single-use immunity, but no buff is given for it.
class BuffImmuneDamageAddBuffById : public ProductOf<BuffImmuneDamageAddBuffByIdCA, BuffImmuneDamage> {
    void DoImmuneDamage(BuffDamage& hit) override {
        HOT_PATCH_UPPER(BuffImmuneDamageAddBuffById, DoImmuneDamage, hit);
        if (hit.ca().id == ca().specificBuff.id) BuffImmuneDamage::DoImmuneDamage(hit);
    }
};

// Holds no test for a lethal hit; it only supplies what the carrier gets when `AddBuff` is called.
class BuffImmuneLethalDamage : public LastingBuff<BuffImmuneLethalDamageCA, SpecialEffect::ImmuneLethalDamage> {
    void AddBuff() override {
        HOT_PATCH_UPPER(BuffImmuneLethalDamage, AddBuff);
        Apply(ca().buff, target());
    }
};

// Against being aimed at

// Sets a flag of the unit. Its end restores the record's value, even while a second such buff lasts.
template <class Record, bool UnitFields::*flag, bool UnitCA::*resting>
class UnitFlagBuff : public LastingBuff<Record> {
public:
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER_KINDS(UnitFlagBuff, OnStart, target);
        BuffSustain::OnStart(target);
        // The base start may already have ended the buff. Setting the flag then could leave it on
        // with no later end to restore it.
        if (Unit* unit = target.AsUnit(); unit != nullptr && !this->IsEnd()) unit->*flag = true;
        return branch::all;
    }
    void OnEnd() override {
        HOT_PATCH_UPPER_KINDS(UnitFlagBuff, OnEnd);
        BuffSustain::OnEnd();
        // A unit whose record has the flag set therefore keeps it after the buff is gone.
        if (Unit* unit = this->targetUnit()) unit->*flag = unit->ca().*resting;
    }
};

// These three differ only in the flag they set. The unit's field and the record's field must be
// the same pair, or the end would restore the wrong value.
class BuffImmuneAlly : public UnitFlagBuff<BuffImmuneAllyCA, &Unit::isImmuneAlly, &UnitCA::isImmuneAlly> {};
class BuffImmuneEnemy : public UnitFlagBuff<BuffImmuneEnemyCA, &Unit::isImmuneEnemy, &UnitCA::isImmuneEnemy> {};
class BuffCantBeHit : public UnitFlagBuff<BuffCantBeHitCA, &Unit::isCantBeHit, &UnitCA::isCantBeHit> {};

void DescribeImmunities(ClassRegistry& classes) {
    AddProducts<BuffImmuneEffect, BuffImmuneSpecialEffect, BuffImmuneById, BuffImmuneDamage,
                BuffImmuneDamageAddBuffById, BuffImmuneLethalDamage, BuffImmuneAlly, BuffImmuneEnemy, BuffCantBeHit>(
        classes);
}

}  // namespace rail::battle
