#pragma once

#include <cstdint>
#include <string_view>

#include "battle/units/unit_enums.h"
#include "data/framework/manager_base.h"
#include "data/framework/product.h"

namespace rail::battle {

class Unit;

// A text that floats above the battle for a moment.
class FloatingInfo : public Product {
public:
    virtual void SetPositionSN(std::int64_t /*x_SN*/, std::int64_t /*y_SN*/, std::int64_t /*z_SN*/) {}
    virtual void SetNumber(std::int64_t /*number*/) {}
    void SetPositionAt(const Unit& unit);
};

// What decides the style of a damage or healing number.
struct NumberStyle {
    Enum_Unit::Side side = Enum_Unit::Side::Team1;  // of the unit that was hit
    bool isEnv = false;                             // the attacker is a system unit
    DamageType dmgType = DamageType::Physic;
    bool skill = false;
    bool crit = false;
    std::int64_t damageSN = 0;
    std::int64_t atkSN = 0;
};

// Makes the floating texts and numbers. This base makes none; any `Create` function may return null.
class BattleInfos : public ManagerBase {
public:
    static constexpr std::string_view busName = "BattleInfoManager";
    static constexpr std::int32_t allyImmuneText = 4;
    static constexpr std::int32_t allyAbsorbText = 5;
    static constexpr std::int32_t enemyImmuneText = 10;
    static constexpr std::int32_t enemyAbsorbText = 11;

    virtual FloatingInfo* CreateText(std::int32_t /*type*/) { return nullptr; }
    virtual FloatingInfo* CreateNumber(const NumberStyle& /*style*/) { return nullptr; }
    virtual FloatingInfo* CreateNumber(std::int32_t /*id*/) { return nullptr; }
    // Adds to the running total that one use of an action shows at one target.
    virtual void AddComboNum(const String& /*comboId*/, DamageType /*dmgType*/, std::int64_t /*num_SN*/,
                             const Unit& /*target*/) {}
    virtual void RemoveComboNum(const String& /*comboId*/) {}

    virtual bool AreNumbersShown() const;  // the player's preference
};

}  // namespace rail::battle
