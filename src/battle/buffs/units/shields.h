#pragma once

// The lasting buffs that stand between a unit and the damage it takes.

#include <cstdint>

#include "battle/buffs/buff_kind.h"

namespace rail {
class BuffEnergyBarCA;
class BuffShieldCA;
class BuffStrikeShakeCA;
class BuffStrongShieldCA;
class BuffSustainWithValueCA;
}  // namespace rail

namespace rail::battle {

// A lasting buff with a value that it counts at its start and that others spend.
class BuffSustainWithValue : public ProductOf<BuffSustainWithValueCA, BuffSustain> {
public:
    void InitParams() override;
    void CountSkillParam() override;
    std::int32_t OnStart(BuffCarrier& target) override;

    void CountSEValueSN(BuffCarrier& target);  // sets the value and its maximum
    void AddSEValueSN(std::int64_t valueSN);   // at 0 or below the buff is dispelled, with its dispel effects

    std::int64_t seValue_SN() const { return _seValue_SN; }
    std::int64_t GetSEValuePercentSN() const;
    BuffSustainWithValue* AsValueSustain() final { return this; }

protected:
    virtual std::int64_t CountSEValueSNPrivate(std::int64_t atkSN, std::int64_t skillRateSN);

private:
    std::int64_t _seValue_SN = 0;
    std::int64_t _seValueMax_SN = 0;
    std::int64_t _inherited_SN = 0;  // added before the start, from the buff that this one replaces
    std::int64_t _skillRate_SN = 0;
};

// Absorbs damage before the hit points do.
class BuffShield : public LastingBuff<BuffShieldCA, SpecialEffect::Shield, BuffSustainWithValue> {
public:
    std::int32_t OnStart(BuffCarrier& target) override;
    void SetHitEffect();

protected:
    std::int64_t CountSEValueSNPrivate(std::int64_t atkSN, std::int64_t skillRateSN) override;
};

// The stagger bar: hits wear it down without being absorbed.
class BuffEnergyBar : public LastingBuff<BuffEnergyBarCA, SpecialEffect::StaggerBar> {};

// Caps a single hit at a share of the maximum hit points.
class BuffStrongShield : public LastingBuff<BuffStrongShieldCA, SpecialEffect::StrongShield, BuffSustain> {
public:
    void CountSkillParam() override;
    std::int64_t Count(std::int64_t damageSN, std::int64_t hpMaxSN, BuffDamage& hit);  // returns what is left of it

private:
    std::int64_t _skillParamSN = 0;
};

struct StrikeShakeState {
    std::int32_t shakeFrame = 0;  // the place in the swing
    std::int32_t direction = 1;
};

// The stagger after a hit: swings the unit's view, and ends when the unit starts a skill.
class BuffStrikeShake : public WithState<StrikeShakeState, LastingBuff<BuffStrikeShakeCA, SpecialEffect::Stagger>> {
public:
    bool CheckCanAddBuff(Unit& target) override;
    std::int32_t OnStart(BuffCarrier& target) override;
    void Update() override;
    void OnEnd() override;
    void SingleShake();

private:
    void ShakeView(double offsetX) const;
};

}  // namespace rail::battle
