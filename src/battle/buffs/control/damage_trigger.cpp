/*
 * Applies a configured buff when a damage or healing event passes the record's filters. `OnStart`
 * subscribes to one event of the pipeline, and each of the three callbacks ends in `AddBuff`.
 * There the filters, the cooldown and an optional running sum decide in that order, and
 * `ExcuteBuff` then writes the numbers to the snapshot and applies the buff. The cooldown clock
 * and the sum live in `state`, and `Update` keeps the clock running.
 */
#include "battle/buffs/control/triggers.h"
#include "battle/buffs/units/buff_damage.h"
#include "battle/cards/compare_tool.h"
#include "battle/flow/safe_math.h"
#include "battle/units/snapshot.h"
#include "battle/units/unit.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/product_rows.h"
#include "records/buff_trigger_damage_ca.h"
#include "records/card_tag_fvo.h"

namespace rail::battle {

struct DamageTriggerState {
    TriggerClock clock;
    TriggerSum damage;
};

// Watches all damage and healing at one point of the pipeline, and adds its buff to the unit hit or to the attacker.
class BuffTriggerDamage : public Listening<WithState<DamageTriggerState, LastingBuff<BuffTriggerDamageCA>>> {
    // The numbers that the record's `excuteBeforeDamage` and `snapshotSource` hold.
    enum Timing { BeforeCalculation = 0, BeforeHit = 1, AfterHit = 2 };
    // A number outside these three selects the owner, see `GetSnapshotSource`.
    enum Source { Carrier = 2, Attacker = 3, Victim = 4 };

    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffTriggerDamage, OnStart, target);
        BuffSustain::OnStart(target);
        using Self = BuffTriggerDamage;
        const std::int32_t timing = ca().excuteBeforeDamage;
        // The three timings exclude each other, and with any other number the buff listens to
        // nothing.
        if (timing == BeforeCalculation) Listen(Events::BeforeDamageCalculate, &Self::TriggerBeforeCalculateDamage);
        if (timing == BeforeHit) Listen(Events::BeforeDamage, &Self::TriggerBeforeDamage);
        if (timing == AfterHit) Listen(Events::AfterDamage, &Self::AddBuff);
        return branch::all;
    }
    void Update() override {
        HOT_PATCH_UPPER(BuffTriggerDamage, Update);
        BuffSustain::Update();
        state.clock.Update();
    }

    // No damage is known at this point, so both numbers are 0.
    void TriggerBeforeCalculateDamage(BuffDamage* hit) { AddBuff(hit, 0, 0); }
    void TriggerBeforeDamage(BuffDamage* hit, std::int64_t damage_SN) { AddBuff(hit, damage_SN, 0); }
    void AddBuff(BuffDamage* hit, std::int64_t damage_SN, std::int64_t overflow_SN) {
        HOT_PATCH_UPPER(BuffTriggerDamage, AddBuff, hit, damage_SN, overflow_SN);
        // `StartCooldown` comes last because it changes the clock: a hit that fails the filters
        // must not use up the cooldown. A hit that is only counted does start it.
        if (target() == nullptr || !Compare(*hit) || !state.clock.StartCooldown(ca().cooldownFrame)) return;
        // Before the calculation the damage is 0 and a sum could not grow, so each accepted hit
        // fires directly.
        const bool isCounting = ca().isCumulativeTrigger && ca().excuteBeforeDamage != BeforeCalculation;
        if (!isCounting ||
            state.damage.Reaches(CountedSN(*hit, damage_SN), snapshot(), ca().targetTag, ca().targetSN)) {
            ExcuteBuff(*hit, damage_SN, overflow_SN);
        }
    }

    // All flags that are set must hold together. The hit's owner is the attacker.
    bool Compare(const BuffDamage& hit) const {
        if (ca().onlyFromSelf && hit.owner() != owner()) return false;
        if (ca().onlyFromTarget && hit.owner() != target()) return false;
        if (ca().onlyToSelf && hit.target() != owner()) return false;
        if (ca().onlyToTarget && hit.target() != target()) return false;
        // A tag list takes precedence over `targetBuffId`, which is read only when the list is
        // empty. An id below 1 then accepts any damage buff.
        if (ca().targetTagList.empty()) return ca().targetBuffId.id < 1 || ca().targetBuffId.id == hit.ca().id;
        return CompareTool::CardTagCompare(hit.ca().typeTagList, ca().targetTagList, ca().judgeType);
    }
    // For a percent record the damage counts as a share of the chosen unit's maximum HP: 50 damage
    // with 200 HP adds 0.25. Without a unit it adds 0.
    std::int64_t CountedSN(const BuffDamage& hit, std::int64_t damage_SN) const {
        if (!ca().isPercent) return damage_SN;
        Unit* unit = GetSnapshotSource(hit);
        return unit == nullptr ? 0 : SafeMath::Division(damage_SN, unit->property().GetValueSN(Attribute::HpMax));
    }
    Unit* GetSnapshotSource(const BuffDamage& hit) const {
        switch (ca().snapshotSource) {
            case Carrier: return targetUnit();
            case Attacker: return hit.owner();
            case Victim: return hit.targetUnit();
            default: return owner();
        }
    }

    void ExcuteBuff(const BuffDamage& hit, std::int64_t damage_SN, std::int64_t overflow_SN) {
        if (ca().buffId.id < 1) return;
        // The refresh comes before the two numbers are stored, so they land on the refreshed
        // snapshot, and both are in place when the buff is applied.
        if (ca().isRefreshSnapshot) state.clock.RefreshSnapshot(snapshot(), GetSnapshotSource(hit));
        Store(ca().tag, damage_SN);
        Store(ca().overflowTag, overflow_SN);
        Apply(ca().buffId, ca().toDamageSource ? hit.owner() : hit.target());
    }
    void Store(const String& tag, std::int64_t value_SN) {
        if (!tag.IsNullOrEmpty()) snapshot().SetCustomValueSN(value_SN, tag);
    }
};

void DescribeDamageTrigger(ClassRegistry& classes) { AddProducts<BuffTriggerDamage>(classes); }

}  // namespace rail::battle
