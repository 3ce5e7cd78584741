#pragma once

#include <cstdint>
#include <vector>

#include "data/framework/product.h"
#include "engine/math/quaternion.h"
#include "engine/math/vector.h"

namespace rail {
class BulletControllerBaseCA;
class BulletControllerFixedCA;
class BulletControllerRotateCA;
}  // namespace rail

namespace rail::battle {

class BulletSuspend;
class Unit;

// A formation of bullets that hover on a tilted circle around their owner until they are launched or dismissed.
// Wherever there is an `isActive`, true launches and false dismisses.
class BulletControllerBase : public ProductOf<BulletControllerBaseCA> {
public:
    void Init() override;
    void InitParams() override;
    void RecyclePrivate() override;

    void SetOwner(Unit* unit);  // moves the formation to the end of the unit's `bulletControllerList`
    void Update();

    // Returns true when the formation was full: the bullet has then been launched or dismissed already.
    bool AddBullet(BulletSuspend& bullet);
    virtual void RemoveBullet(bool isActive) = 0;
    void RemoveBullet(BulletSuspend& bullet, bool isActive);
    void ActiveNumberOfBullet(std::int32_t count);  // launches the first ones
    void ClearAllBullet(bool isActive);

    std::int32_t GetCurrentBullentCount() const { return static_cast<std::int32_t>(_slots.size()); }  // of slots
    bool IsTurned() const { return _anchor.isTurned; }  // by half a turn, as the owner faces left
    engine::Vector3 ToWorld(engine::Vector3 fromCenter) const;

    Unit* owner = nullptr;

protected:
    struct BulletControllerInfo {
        BulletSuspend* bullet = nullptr;
        float radian = 0;
    };

    virtual void UpdatePrivate();
    virtual BulletControllerInfo* TakeSlot() = 0;  // null when the formation is full
    virtual void FreeSlot(std::size_t index) = 0;

    void Place(BulletSuspend& bullet, float radian);
    float OriginRadian() const;

    std::vector<BulletControllerInfo> _slots;

private:
    // Where the owner was at the formation's last update.
    struct Anchor {
        engine::Vector3 position;
        bool isTurned = false;
        bool isSet = false;
    };

    void FollowOwner();
    void ReleaseFirst(std::size_t count, bool isActive);
    void ReleaseExtra(BulletSuspend& bullet);

    engine::Quaternion _tilt;
    Anchor _anchor;
    std::int32_t _extraDepth = 0;  // of extra bullets that fire extra bullets
};

// Has a fixed number of places, evenly spread.
class BulletControllerFixed : public ProductOf<BulletControllerFixedCA, BulletControllerBase> {
public:
    void InitParams() override;

    using BulletControllerBase::RemoveBullet;
    void RemoveBullet(bool isActive) override { ClearAllBullet(isActive); }

private:
    BulletControllerInfo* TakeSlot() override;
    void FreeSlot(std::size_t index) override { _slots[index].bullet = nullptr; }
};

// A turning ring that keeps however many bullets it holds evenly spread.
class BulletControllerRotate : public ProductOf<BulletControllerRotateCA, BulletControllerBase> {
public:
    void InitParams() override;

    using BulletControllerBase::RemoveBullet;
    void RemoveBullet(bool isActive) override;  // the oldest

private:
    void UpdatePrivate() override;
    BulletControllerInfo* TakeSlot() override;
    void FreeSlot(std::size_t index) override;
    void Spread();

    float _radianFrame = 0;
};

}  // namespace rail::battle
