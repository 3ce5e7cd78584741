#pragma once

#include <cstdint>

#include "battle/buffs/buff_base.h"
#include "records/buff_damage_ca.h"

namespace rail::battle {

struct Hit;
struct HitResult;

// One hit on a unit. Its value is positive for damage and negative for healing.
class BuffDamage : public ProductOf<BuffDamageCA, BuffBase> {
public:
    void InitParams() override;
    void SetSnapshot(Snapshot* snapshot) override;
    void CountSkillParam() override;
    // Returns `branch::stop` when the hit was evaded or negated.
    std::int32_t OnStart(BuffCarrier& target) override;

    void SetLevel(std::int32_t level) { _level = level; }  // multiplies the formula's result
    void SetInjureToShare(std::int32_t count) { _injureToShareCount = count; }

    // The hit's value before sharing, guardians and shields; 0 without a target. It runs the attribute adjusters and
    // rolls for block and critical hit, also for a buff that is never started. See damage_calculation.cpp.
    std::int64_t CalculateDamage(Unit* target);
    bool IsIgnoreDamageReduce(Unit* target) const;

    bool IsHealing() const;
    bool isCrit() const { return _isCrit; }
    bool isBlock() const { return _isBlock; }
    BuffDamage* AsDamage() final { return this; }

    bool isDotUpdate = false;  // a tick of a periodic buff

private:
    void RunAttributeAdjusters(Unit& target);
    std::int64_t ReadAttackSN(Unit& target);
    std::int64_t RollBlockSN(Unit& target);
    void RollCrit();
    std::int64_t LevelConstantSN() const;
    std::int64_t ApplyNormalAttackOffsets(std::int64_t value_SN) const;
    std::int64_t ApplyCorrectionsAndCaps(std::int64_t value_SN, Unit& target) const;

    void SelectSkillRate();
    bool Share(Unit& target);
    void FireSetDamageTriggers(Unit& target, std::int64_t value_SN);
    std::int64_t PassToGuardians(Unit& target, std::int64_t value_SN);
    Hit MakeHit(std::int64_t value_SN, bool isBlocked);
    std::int32_t Land(Unit& target, std::int64_t value_SN);
    void Shake(Unit& target);
    void AddHitBuffs(Unit& target);
    void Reflect(Unit& target, std::int64_t value_SN);

    // See damage_records.cpp.
    void Record(Unit& target, std::int64_t value_SN, const HitResult& result);
    void RecordForTeam(std::int64_t value_SN);
    void RecordDamage(Unit& target, std::int64_t value_SN);
    void RecordForCard(std::int64_t value_SN);

    std::int64_t _skillRate_SN = 0;
    std::int32_t _level = 1;
    std::int32_t _injureToShareCount = 0;  // above 0 in the copies that share a hit
    bool _isCrit = false;
    bool _isBlock = false;
};

}  // namespace rail::battle
