#pragma once

#include <cstdint>

#include "records/enum_buff.h"

namespace rail {
class Property;
}

namespace rail::battle {

class BuffBase;
class BuffSustain;
class BuffSystem;
class CardProperty;
class TeamData;
class Unit;

using SpecialEffect = Enum_Buff::SpecialEffect;

// Whatever can carry buffs: a unit, a card instance, a team, the weather. A carrier implements the three pure
// functions; everything else forwards to its container.
class BuffCarrier {
public:
    virtual Property& property() = 0;
    virtual BuffSystem& buffSystem() = 0;
    virtual std::int32_t GetTeamNO() const = 0;

    // Takes the buff over and returns its branch code (see `branch`). A null buff, which the factory returns for a
    // missing record, gives `branch::stop`; so does one that is nested too deeply in other buffs' starts. A buff can be
    // added only once.
    std::int32_t AddBuff(BuffBase* buff);
    virtual void UpdateBuff();

    // These return the number of levels that they removed.
    std::int32_t DispelAll();
    std::int32_t Dispel();
    std::int32_t Dispel(std::int32_t buffId, std::int32_t dispelTime, bool isTriggerDispelEffect);
    std::int32_t Dispel(SpecialEffect specialEffect, std::int32_t dispelTime);
    virtual std::int32_t DispelByBuffType(std::int32_t buffTypeId, std::int32_t dispelTime, bool isTriggerDispelEffect);
    std::int32_t DispelByBaseEffect(Enum_Buff::BaseEffect baseEffect, bool isIncludeCantDispel,
                                    bool isTriggerDispelEffect);

    // Called by the container once a lasting buff has joined its indexes (before its start) or has left them.
    virtual void BeforeAddBuff(BuffSustain&) {}
    virtual void BeforeRemoveBuff(BuffSustain&) {}

    // The screen's copy of a card. Its buffs change what is shown; the battle must not notice them.
    virtual bool IsViewCopy() const { return false; }

    virtual Unit* AsUnit() { return nullptr; }
    virtual TeamData* AsTeam() { return nullptr; }
    virtual CardProperty* AsCard() { return nullptr; }

protected:
    ~BuffCarrier() = default;

    // The carrier's part of `AddBuff`: it hands the buff to its container, or recycles it.
    virtual std::int32_t ReceiveBuff(BuffBase& buff);
};

}  // namespace rail::battle
