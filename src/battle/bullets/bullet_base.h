#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "battle/flow/point_sn.h"
#include "data/framework/product.h"
#include "data/framework/product_use.h"
#include "data/framework/record_list.h"
#include "records/enum_unit.h"

namespace rail {
class BuffEffectFVO;
class BulletBaseCA;
}  // namespace rail

namespace rail::battle {

class BuffBase;
class BulletViewBase;
class EffectBase;
class Snapshot;
class Unit;
class UnitAction;

// The plain values of a bullet, as each use of a pooled one starts.
struct BulletFields {
    PointSN position;
    PointSN lastPosition;  // before the last move
    PointSN speed;         // per logical step
    PointSN btSpeed;       // per step of bullet time, for the view
    Enum_Unit::Direction direction = Enum_Unit::Direction::right;
    float curScale = 1;  // only bullets on the interface change it
    bool isSkill = false;
    bool disapearEffectPlayed = false;
    ProductUse<UnitAction> action;  // that fired it
};

// Carries an attack across several steps and gives its buff to the units it hits, with a copy of the snapshot that it
// was fired with.
//
// It is fired in this order, as kinds compute their flight in `SetTarget`: `isSkill`, `SetOwner`, `action`,
// `SetPositionSN`, `SetSnapshot`, `SetTarget`, `SetBuffId`.
class BulletBase : public ProductOf<BulletBaseCA>, public BulletFields {
public:
    static bool NeedsTargetUnit(const BulletBaseCA& record);  // the other kinds can be fired at a point

    void Init() override;
    void InitParams() override;
    void RecyclePrivate() override;

    virtual void SetOwner(Unit* owner);
    void SetPositionSN(std::int64_t x_SN, std::int64_t y_SN, std::int64_t z_SN);
    virtual void SetSnapshot(Snapshot& snapshot);
    void SetTarget(Unit* target, std::int64_t targetXSN, std::int64_t targetYSN, std::int64_t targetZSN,
                   std::int32_t targetMask);
    void SetBuffId(std::int32_t buffId) { _shot.buffId = buffId; }
    void ResetScale();
    void SetViewRotation();

    void Update();
    // What the kinds build a logical step from.
    virtual void UpdatePrivate() = 0;
    virtual void CountSpeed();  // for the way to the target
    virtual void UpdateSpeed() {}
    void Move();
    void SetDirection();       // by the horizontal speed
    virtual void HitTest() {}  // fills the hit list
    void HandleHitTarget();    // gives all in it the buff, and empties it
    virtual void HandleBuff(Unit& target);
    virtual void CreateDisappearEffect();

    Unit* Owner() const { return _shot.owner; }
    std::int32_t OwnerSID() const;  // -1 without an owner
    Unit* Target() const;
    BulletViewBase* View() const { return _view; }
    // What the owner's buffs add to the speed, or else to the frames of flight, of bullets of this record.
    std::int64_t GetBuffAdjust(bool isGetSpeed) const;
    std::int64_t AddedSpeedSN() const { return GetBuffAdjust(true); }
    std::int64_t AddedFramesSN() const { return GetBuffAdjust(false); }

protected:
    static constexpr std::int64_t bandHalfHeight_SN = 100'000;  // area hits reach all but the highest fliers

    // Owner and target are kept out of their pool while the bullet flies, so neither can become another unit. Only a
    // target that had left the battle before can.
    struct Shot {
        Unit* owner = nullptr;
        ProductUse<Unit> target;
        PointSN targetPoint;
        std::int32_t targetMask = 0;
        std::int32_t buffId = -1;
        Snapshot* snapshot = nullptr;
    };

    virtual void Launch() {}  // the target has just been set

    void DropTarget() { HoldTarget(nullptr); }
    void AimAtHitPoint();
    Enum_Unit::Direction Heading() const;
    // Both fill the hit list.
    void HitOwnTarget();  // if it is still alive
    void HitBand(std::int64_t halfWidth_SN, std::span<Unit* const> ignoreList);

    Unit& GetOwner() const;
    Snapshot& GetSnapshot() const;
    virtual std::int64_t Draw() const { return SafeMath::RandomSN(SRandom::RandomType::battle); }
    std::int64_t RandomPartOf(std::int64_t range_SN) const { return SafeMath::Multiplication(range_SN, Draw()); }
    BuffBase* ProduceBuff(std::int32_t buffId, Unit* target);

    // Effects and sounds are exchanged for those of the owner's skin.
    EffectBase* ProduceEffect(std::int32_t effectId) const;
    void ShowEffects(const RecordList<BuffEffectFVO>& effects, engine::Vector3 at,
                     std::optional<Enum_Unit::Direction> facing = {}) const;
    void PlaySound(std::int32_t soundId) const;

    Shot _shot;
    std::vector<Unit*> _hitTargetList;

private:
    void Hold(Unit*& held, Unit* unit);
    void HoldTarget(Unit* unit);

    BulletViewBase* _view = nullptr;  // null without graphics
};

}  // namespace rail::battle
