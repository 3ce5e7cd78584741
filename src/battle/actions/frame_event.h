#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "battle/flow/point_sn.h"
#include "data/framework/product.h"
#include "data/framework/product_use.h"
#include "records/enum_unit.h"

namespace rail {
class FrameEventCA;
}

namespace rail::battle {

class Snapshot;
class Unit;
class UnitAction;

// What an action does at one of its frames. Whoever fires it sets `owner`, `action` and `isSkill` and calls
// `SetParams` first.
class FrameEventBase : public ProductOf<FrameEventCA> {
public:
    void Init() override;
    void RecyclePrivate() override;
    bool IsPart() const override { return true; }

    void SetParams(std::int64_t wHalf_SN, std::int64_t hHalf_SN);  // half the size of its rectangle
    void Excute(Snapshot* attacker, std::int64_t xSN, std::int64_t y_SN, std::int64_t z_SN);
    // Updates the played card's statistics: one search per firing, and one target per call. A bullet's target is
    // counted later, when the bullet hits.
    void RecordSkillFindTimesAndTargets(bool isBullet);

    Unit* owner = nullptr;
    ProductUse<UnitAction> action;
    Snapshot* snapshot = nullptr;  // of the current firing
    bool isSkill = false;

protected:
    virtual void Fire() = 0;

    Unit& GetOwner() const;
    // The buff is made for `aimedAt` at its position, and added to `receiver`. Does nothing once a hit has
    // ended the action that fired the event.
    void GiveBuff(Unit& aimedAt, Unit& receiver);
    // Narrows the list by the rule. "CurrentTarget" always leaves one entry, which is null without any target.
    void ChooseTargets(Enum_Unit::CreateBulletTargetType rule, std::vector<Unit*>& units) const;

    PointSN _position;
    std::int64_t _wHalf_SN = 0;
    std::int64_t _hHalf_SN = 0;
    std::vector<Unit*> _targets;  // a copy: buffs change the lists that it comes from

private:
    static Unit* PickRandom(std::span<Unit* const> units);  // prefers marked units; null for an empty list

    bool _isRecordFindTimes = false;
};

}  // namespace rail::battle
