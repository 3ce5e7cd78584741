#pragma once

#include <cstdint>

#include "battle/units/attribute_name.h"
#include "battle/units/unit_enums.h"

namespace rail::battle {

class BuffCarrier;
class Snapshot;
class Unit;

// What a damage buff knows of a hit before its amount is worked out.
struct DamageInput {
    DamageType damageType = DamageType::Physic;
    std::int64_t iAtkSN = 0;
    std::int64_t skillRateFactorSN = 10000;
    bool isCrit = false;
    std::int64_t iBlockSN = 0;
    std::int64_t iLvConstant = 10000;
    bool isStraightDamage = false;
    bool isIgnoreDamageReduce = false;  // the scripts' formula has no parameter for it
    bool isIgnoreDefence = false;
};

// Gathers the inputs of the combat formulas and hands them to the Lua table `BattleFormula`, where designers keep the
// arithmetic. A function that is missing there throws an error with its name.
class Formula {
public:
    static std::int32_t TimeToFrame(float time);
    static double FrameToTime(std::int32_t frame);

    static bool IsCrit(std::int64_t critRateSN);  // always draws once from the battle stream

    // Damage or healing; 0 for an unknown type.
    static std::int64_t CountDamageSN(const DamageInput& input, const Snapshot& snapshot, Unit& target);
    static std::int64_t CountShield(std::int64_t atkSN, std::int64_t skillRateFactorSN, const Snapshot& snapshot);
    static std::int64_t CountDefPercent(std::int64_t defSN);
    static std::int32_t CountAtkSpeedInterval(std::int64_t atkSpeedSN, bool overMaxSpeed);  // in frames

    // The value that a record's source column names: a fixed number, something of the target, the owner or the
    // player's team, or else the snapshot's value of that name times the rate. A missing target or owner gives 0.
    static std::int64_t GetValueSNBySource(AttributeName sourceType, std::int64_t sourceRate_SN,
                                           const Snapshot& snapshot, bool isCustomData, BuffCarrier* target,
                                           Unit* owner);
    // The same for the usual pair of columns: the source "CustomData" means the custom value named by the tag.
    static std::int64_t GetValueSNBySource(const Named<Enum_Buff::DamageSource>& source, const String& customDataTag,
                                           std::int64_t sourceRate_SN, const Snapshot& snapshot,
                                           BuffCarrier* target = nullptr, Unit* owner = nullptr);
};

}  // namespace rail::battle
