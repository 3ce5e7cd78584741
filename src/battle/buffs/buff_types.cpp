/*
 * Settles which of two lasting buffs under one policy survives, and what it inherits. `BuffSystem`
 * calls `Overlay` before the newcomer starts, and then dispels the old buff on true or recycles
 * the newcomer on false.
 */
#include "battle/buffs/buff_types.h"

#include "battle/buffs/units/shields.h"
#include "core/hotpatch/hot_patch.h"
#include "records/buff_type_neutralize_ca.h"
#include "records/buff_type_overlay_ca.h"

namespace rail::battle {

bool BuffTypeBase::Overlay(BuffSustain&, BuffSustain&) { return false; }

bool BuffTypeNeutralize::Overlay(BuffSustain& oldBuff, BuffSustain& newBuff) {
    HOT_PATCH_UPPER(BuffTypeNeutralize, Overlay, oldBuff, newBuff);
    if (oldBuff.ca().id == newBuff.ca().id) {
        oldBuff.AddLevel(newBuff.Level);
        oldBuff.OverlayTime(newBuff, ca().overlayTimeType);
        return false;
    }
    // Old 2 against new 5 leaves the newcomer 3 levels. Old 5 against new 2 leaves the old buff 3.
    // At 3 against 3 the old one loses all its levels and the newcomer is absorbed too.
    if (oldBuff.Level < newBuff.Level) {
        newBuff.AddLevel(-oldBuff.Level);
        return true;
    }
    oldBuff.AddLevel(-newBuff.Level);
    return false;
}

bool BuffTypeOverlay::Overlay(BuffSustain& oldBuff, BuffSustain& newBuff) {
    HOT_PATCH_UPPER(BuffTypeOverlay, Overlay, oldBuff, newBuff);
    const bool isReplaced = ca().overlayType == Enum_Buff::OverlayType::UseNew;
    BuffSustain& kept = isReplaced ? newBuff : oldBuff;
    BuffSustain& dropped = isReplaced ? oldBuff : newBuff;
    kept.OverlayTime(dropped, ca().overlayTimeType);
    if (ca().isAddValue && kept.AsValueSustain() != nullptr && dropped.AsValueSustain() != nullptr) {
        // The newcomer hasn't started, so its value must be counted before the two are summed,
        // whichever is kept.
        if (BuffCarrier* carrier = oldBuff.target()) newBuff.AsValueSustain()->CountSEValueSN(*carrier);
        kept.AsValueSustain()->AddSEValueSN(dropped.AsValueSustain()->seValue_SN());
    }
    return isReplaced;
}

}  // namespace rail::battle
