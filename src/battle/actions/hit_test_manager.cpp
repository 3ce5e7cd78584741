/*
 * Walks the units of the sides that a query's mask selects, asks each one whether the rectangle
 * hits it, and gathers the hits in one list that the manager owns and reuses. Clearing the manager
 * empties that list too.
 */
#include "battle/actions/hit_test_manager.h"

#include <algorithm>

#include "battle/flow/battle_peers.h"
#include "battle/units/unit.h"
#include "battle/units/unit_manager.h"
#include "core/hotpatch/hot_patch.h"

namespace rail::battle {

void HitTestManager::Clear() {
    HOT_PATCH(HitTestManager, Clear);
    ManagerBase::Clear();
    _hitTargetList.clear();
}

std::vector<Unit*>& HitTestManager::HitTestRectReturnAll(const HitQuery& query) {
    _hitTargetList.clear();
    for (const UnitList* side : Peers().units->GetUnitListByHitMask(query.hitMask)) {
        for (Unit* unit : *side) {
            const bool isHit = unit->HitTest(query.x_SN, query.y_SN, query.halfWidth_SN, query.halfHeight_SN,
                                             query.fromSide, query.isFindTarget, query.isForce);
            // The ignore list is compared by pointer, and searched only for units that were hit.
            if (isHit && std::ranges::find(query.ignoreList, unit) == query.ignoreList.end()) {
                _hitTargetList.push_back(unit);
            }
        }
    }
    return _hitTargetList;
}

bool HitTestManager::IsAlly(const Unit& unitA, const Unit& unitB) { return unitA.selfMask == unitB.selfMask; }

}  // namespace rail::battle
