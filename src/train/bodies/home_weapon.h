#pragma once

#include <cstdint>

#include "data/framework/product.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "records/home_strike_ca.h"

namespace rail::train {

class HomeCoachSkin;

// A model mounted on one of a coach's slots.
class HomeWeapon : public ProductOf<HomeWeaponCA> {
public:
    void Init() override;
    void RecyclePrivate() override;

    void SetOwner(HomeCoachSkin& skin);
    void SetPosition(engine::Vector3 position);  // relative to the coach's model

    // Aiming, for a weapon that a script has made a gun and given its two pivots. Shots have no effect.
    void SetTarget(engine::GameObject* target);
    virtual void Update();
    void UpdateFire();
    void OnFire(engine::Vector3 angles);
    void RecycleBullet() {}

    std::int32_t Index = 0;  // the slot
    Ref<engine::GameObject> view;
    Ref<HomeCoachSkin> owner;

    bool isGun = false;
    Ref<engine::Transform> rotateXTran, rotateYTran;
    float speed = 1;                // it takes 2 / speed seconds to turn to a new target
    float fireIntervalTime = 0.5f;  // in seconds

private:
    Ref<engine::GameObject> attackTarget;
    engine::Vector3 _startAngles;
    float timeRecord = 0, totalTime = 0, fireTimeRecord = 0;
};

// The ram.
class HomeStrike final : public ProductOf<HomeStrikeCA, HomeWeapon> {
public:
    void SetUid(const String& strikeUid);  // also asks the scripts for its power

    const String& Uid() const { return _uid; }
    float Power() const { return _power; }

private:
    String _uid;
    float _power = 0;
};

}  // namespace rail::train
