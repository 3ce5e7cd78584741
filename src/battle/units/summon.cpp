/*
 * Ties a summoned unit to its summoner and grants the buffs that its record names for its own
 * death, the summoner's death and the end of the fight. SetOwner needs a controller, so it comes
 * after InitParams. The three events go through HandleBuff, which builds a temporary snapshot for
 * the buff.
 */
#include "battle/units/summon.h"

#include <algorithm>

#include "battle/actions/action_data.h"
#include "battle/buffs/buff_base.h"
#include "battle/buffs/buff_factory.h"
#include "battle/control/ai_controller.h"
#include "battle/flow/battle_peers.h"
#include "battle/units/snapshot.h"
#include "battle/units/snapshot_factory.h"
#include "core/hotpatch/hot_patch.h"
#include "records/summon_ca.h"

namespace rail::battle {

void Summon::InitParams() {
    HOT_PATCH(Summon, InitParams);
    _owner = {};
    summonCardId = -1;
    summonActionDataUniqueId = "";
    Unit::InitParams();
}

void Summon::RecyclePrivate() {
    HOT_PATCH(Summon, RecyclePrivate);
    // Otherwise the summoner's list would keep pointing at a unit that is back in the pool.
    LeaveSummonList();
    Unit::RecyclePrivate();
}

void Summon::DeadHandler() {
    HOT_PATCH(Summon, DeadHandler);
    Unit::DeadHandler();
    // Only the list entry goes. The link to the owner stays, for the buff below and for Revive,
    // which uses it to enter the list again.
    LeaveSummonList();
    HandleBuff(ca().deadAddBuffToOwner.id, Owner());
}

void Summon::Revive() {
    HOT_PATCH(Summon, Revive);
    if (isAlive || isRecycled) return;
    Unit::Revive();
    Unit* owner = Owner();
    if (owner == nullptr || !owner->isAlive) {
        _owner = {};                                                // it has died meanwhile
    } else if (std::ranges::count(owner->summonList, this) == 0) {  // else it was revived before its death was handled
        owner->summonList.push_back(this);
    }
}

void Summon::SetOwner(Unit& owner) {
    HOT_PATCH(Summon, SetOwner, owner);
    if (isRecycled) return;
    _owner = &owner;
    SetSide(ca().isNeutral ? Enum_Unit::Side::Team3 : owner.Side());
    controller->ShowUp();
}

void Summon::AfterSummonerDead() {
    HOT_PATCH(Summon, AfterSummonerDead);
    // The order matters: the buff's origin reads the owner's sid, and LeaveSummonList finds the
    // list through the owner, so the link is cut last.
    HandleBuff(ca().ownerDeadAddBuffID.id, this);
    LeaveSummonList();
    _owner = {};
}

void Summon::FightEnd() {
    HOT_PATCH(Summon, FightEnd);
    HandleBuff(ca().fightEndBuffId.id, this);
}

void Summon::HandleBuff(std::int32_t buffid, Unit* target) {
    HOT_PATCH(Summon, HandleBuff, buffid, target);
    if (buffid < 1 || target == nullptr || !target->isAlive) return;
    // The summon's own snapshot stays untouched, since the buff is produced from a copy with
    // separate action data.
    Snapshot& snapshot = Peers().snapshotFactory->NewSnapshotOf(property().snapshot());
    snapshot.actionData()->SetBuffExchange(*this);
    const BuffOrigin origin{.owner = this,
                            .snapshot = &snapshot,
                            .positionSN = target->GetUnitOffsetPosition(),
                            .isSkill = true,
                            .from = ca().id,
                            .fromUnitSID = Owner() != nullptr ? Owner()->sid : -1};
    BuffBase* buff = Peers().buffFactory->Produce(buffid, origin, target);
    // Null keeps the skill id, and the level becomes 1.
    if (buff != nullptr) buff->snapshot().SetSkillRateSN(nullptr, 1);
    target->AddBuff(buff);
    // The buff carries its own copy, so the temporary one can go back.
    snapshot.Recycle();
}

void Summon::LeaveSummonList() {
    if (Unit* owner = Owner()) std::erase(owner->summonList, this);
}

}  // namespace rail::battle
