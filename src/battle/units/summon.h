#pragma once

#include <cstdint>

#include "battle/units/unit.h"

namespace rail {
class SummonCA;
}

namespace rail::battle {

// A unit that a buff calls into the field. It fights for its summoner's side and outlives the summoner.
class Summon : public ProductOf<SummonCA, Unit> {
public:
    void InitParams() override;
    void RecyclePrivate() override;
    void DeadHandler() override;
    Summon* AsSummon() final { return this; }

    Unit* Owner() const { return _owner; }  // null once the summoner has died
    void SetOwner(Unit& owner);             // takes its side and starts the entrance
    void AfterSummonerDead();
    void FightEnd();
    void HandleBuff(std::int32_t buffid, Unit* target);  // does nothing without a buff id or a living target

    std::int32_t summonCardId = -1;        // the card that summoned it
    String summonActionDataUniqueId = "";  // and that use of the card

private:
    friend class Unit;  // a recycled summoner lets go of its summons

    void LeaveSummonList();

    Unit* _owner = nullptr;
};

}  // namespace rail::battle
