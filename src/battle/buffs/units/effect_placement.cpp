/*
 * Works out where a single effect goes on a unit and gives the effect to that unit. Placement adds
 * offsets as they stand, so a caller that wants them mirrored at the hit point does that first.
 */
#include "battle/buffs/units/effect_placement.h"

#include "battle/flow/battle_peers.h"
#include "battle/levels/level_manager.h"
#include "battle/units/unit.h"
#include "battle/view/effect_base.h"
#include "battle/view/unit_view_base.h"
#include "records/unit_ca.h"

namespace rail::battle {

namespace {

engine::Vector3 PositionOnUnit(const EffectBase& effect, const Unit& unit, const EffectPlace& place) {
    using Enum_Buff::EffectPoint;
    // This point follows the view's anchor and ignores both offsets.
    if (place.point == EffectPoint::Effect) {
        const engine::Vector3 anchor = unit.view == nullptr ? engine::Vector3() : unit.view->GetSustainEffectPoint();
        return {anchor.x, anchor.y, 0};
    }
    PointSN point = place.point == EffectPoint::GetHit ? unit.PeekHitPoint() : PointSN{unit.x_SN, unit.y_SN, unit.z_SN};
    // The record holds half the height, so 800 there raises the point by 1600.
    if (place.point == EffectPoint::Top) point.y_SN += 2 * unit.ca().hitAreaHalfHeight_SN;
    if (effect.isCountStateY()) point.y_SN += unit.PeekActionOffset().y_SN;
    // Replaces the point worked out above, so it has to come last; only the offsets still apply.
    if (place.point == EffectPoint::BattleCenter) point = {Peers().levels->GetFightAreaCenterX_SN(), -25000, 0};
    const engine::Vector3 offset{static_cast<float>(place.offsetX), static_cast<float>(place.offsetY), 0};
    return point.ExchangeToVector3() + offset;
}

}  // namespace

EffectPlace TurnedAtHitPoint(EffectPlace place, const Unit& unit) {
    if (place.point == Enum_Buff::EffectPoint::GetHit) place.offsetX *= Sign(unit.direction());
    return place;
}

void PlaceOnUnit(EffectBase& effect, Unit& unit, const EffectPlace& place) {
    const engine::Vector3 position = PositionOnUnit(effect, unit, place);
    effect.SetOwner(&unit);
    effect.SetLocalPosition(position.x, position.y, position.z);
}

}  // namespace rail::battle
