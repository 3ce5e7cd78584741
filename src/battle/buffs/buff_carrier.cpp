/*
 * Puts a gate in front of a carrier's buff container. A new buff must pass the null and reuse
 * checks, then the factory's limits on nesting and on additions per step, before the overridable
 * `ReceiveBuff` hands it to the container. Updates and dispels skip the gate and go straight
 * through.
 */
#include "battle/buffs/buff_carrier.h"

#include "base/error/exception.h"
#include "base/text/format.h"
#include "battle/buffs/buff_factory.h"
#include "battle/buffs/buff_sustain.h"
#include "battle/buffs/buff_system.h"
#include "battle/flow/battle_peers.h"

namespace rail::battle {

// The limit is checked here and not in the container, because a unit broadcasts events before it hands a buff on.
std::int32_t BuffCarrier::AddBuff(BuffBase* buff) {
    if (buff == nullptr) return branch::stop;
    if (buff->isRecycled || buff->isStart()) {
        throw InvalidOperationException(Format("buff {0} has been added before", buff->ca().DebugName()));
    }
    if (IsViewCopy()) return ReceiveBuff(*buff);  // without counting towards the battle's limits
    // Must outlive the `ReceiveBuff` call below: a buff added from within this one's start then
    // counts one level deeper.
    BuffFactory::Nesting nesting(*Peers().buffFactory);
    if (nesting.Admits(buff->ca())) return ReceiveBuff(*buff);
    // The carrier has already taken the buff over, so a refused one is recycled here and the
    // caller must not use it again.
    buff->Recycle();
    return branch::stop;
}

std::int32_t BuffCarrier::ReceiveBuff(BuffBase& buff) { return buffSystem().AddBuff(buff); }

void BuffCarrier::UpdateBuff() { buffSystem().UpdateBuff(); }

std::int32_t BuffCarrier::DispelAll() { return buffSystem().DispelAll(); }

std::int32_t BuffCarrier::Dispel() { return buffSystem().Dispel(); }

std::int32_t BuffCarrier::Dispel(std::int32_t buffId, std::int32_t dispelTime, bool isTriggerDispelEffect) {
    return buffSystem().Dispel(buffId, dispelTime, isTriggerDispelEffect);
}

std::int32_t BuffCarrier::Dispel(SpecialEffect specialEffect, std::int32_t dispelTime) {
    return buffSystem().Dispel(specialEffect, dispelTime, false);
}

std::int32_t BuffCarrier::DispelByBuffType(std::int32_t buffTypeId, std::int32_t dispelTime,
                                           bool isTriggerDispelEffect) {
    // Finds one held buff of the type and dispels by that buff's own id, so the type id itself
    // never reaches `Dispel`.
    const BuffSustain* held = buffSystem().GetBuffByBuffType(buffTypeId);
    return held == nullptr ? 0 : Dispel(held->ca().id, dispelTime, isTriggerDispelEffect);
}

std::int32_t BuffCarrier::DispelByBaseEffect(Enum_Buff::BaseEffect baseEffect, bool isIncludeCantDispel,
                                             bool isTriggerDispelEffect) {
    return buffSystem().DispelByBaseEffect(baseEffect, isIncludeCantDispel, isTriggerDispelEffect);
}

}  // namespace rail::battle
