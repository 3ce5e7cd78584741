#pragma once

// Buffs that call new units into the field.

#include <cstdint>

#include "battle/buffs/buff_kind.h"
#include "records/buff_call_summon_by_random_ca.h"
#include "records/buff_call_summon_ca.h"
#include "records/buff_summon_extra_ca.h"

namespace rail::battle {

// Creates a unit on the caster's side, with the caster's level. Without a caster nothing is summoned.
class BuffCallSummonBase : public InstantBuff<BuffCallSummonBaseCA> {
public:
    void Call(std::int32_t summonId, std::int32_t skinId);  // skin -1: the record's own view
    void SetProperty(Unit& unit);                           // applies `propertyList`

protected:
    bool IsCasterWearing(const FactoryOrder& skin) const;

private:
    Unit& CreateSummon(std::int32_t summonId, std::int32_t skinId);
    PointSN DrawSpawnPoint() const;
    void Enlist(Unit& unit) const;
    void PassOnBonuses(Unit& unit) const;
    void AddExtraBuffs(Unit& unit) const;
};

// A fixed unit, or a copy of the unit that the buff is added to.
class BuffCallSummon : public ProductOf<BuffCallSummonCA, BuffCallSummonBase> {
public:
    std::int32_t OnStart(BuffCarrier& target) override;
};

// One unit drawn from a list.
class BuffCallSummonByRandom : public ProductOf<BuffCallSummonByRandomCA, BuffCallSummonBase> {
public:
    std::int32_t OnStart(BuffCarrier& target) override;
};

// While it lasts, the units that its carrier summons get its record's buff.
class BuffSummonExtra : public LastingBuff<BuffSummonExtraCA, SpecialEffect::SummonExtra> {};

}  // namespace rail::battle
