#pragma once

#include <cstdint>
#include <span>

#include "battle/flow/point_sn.h"
#include "data/framework/product.h"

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
    void InitParams() override;
    void RecyclePrivate() override;

    void SetParams(std::int64_t wHalf_SN, std::int64_t hHalf_SN);  // half the size of its rectangle
    void Excute(Snapshot* attacker, std::int64_t xSN, std::int64_t y_SN, std::int64_t z_SN);
    // Counts for the played card in the player's statistics: one search per firing, and each target but a bullet's.
    void RecordSkillFindTimesAndTargets(bool isBullet);

    Unit* owner = nullptr;
    UnitAction* action = nullptr;
    Snapshot* snapshot = nullptr;  // of the current firing
    bool isSkill = false;

protected:
    virtual void Fire() = 0;

    Unit& GetOwner() const;
    bool HasSnapshot() const;  // false once a hit has ended the action that fired the event
    // The buff is made for `aimedAt` at its position, and added to `receiver`.
    void GiveBuff(Unit& aimedAt, Unit& receiver);
    // Marked units are preferred. Returns null for an empty list.
    static Unit* PickRandom(std::span<Unit* const> units);

    PointSN _position;
    std::int64_t _wHalf_SN = 0;
    std::int64_t _hHalf_SN = 0;

private:
    bool _isRecordFindTimes = false;
};

}  // namespace rail::battle
