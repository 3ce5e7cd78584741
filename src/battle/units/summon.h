#pragma once

#include <cstdint>

#include "battle/units/unit.h"
#include "data/framework/product_use.h"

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
    void Revive() override;
    Summon* AsSummon() final { return this; }

    Unit* Owner() const { return _owner.Get(); }  // null once the summoner has died
    void SetOwner(Unit& owner);                   // takes its side and starts the entrance
    void AfterSummonerDead();
    void FightEnd();
    void HandleBuff(std::int32_t buffid, Unit* target);  // does nothing without a buff id or a living target

    std::int32_t summonCardId = -1;        // the card that summoned it
    String summonActionDataUniqueId = "";  // and that use of the card

private:
    void LeaveSummonList();

    ProductUse<Unit> _owner;
};

}  // namespace rail::battle
