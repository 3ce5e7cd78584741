#pragma once

#include <cstdint>

#include "battle/units/unit_enums.h"
#include "data/framework/product.h"
#include "engine/math/vector.h"

namespace rail {
class UnitViewCA;
}

namespace rail::engine {
class GameObject;
}

namespace rail::battle {

class Unit;

// A unit's view as the simulation sees it. What has no setter here, the view reads from its unit in each step.
class UnitViewBase : public ProductOf<UnitViewCA> {
public:
    virtual void SetOwner(Unit& /*owner*/) {}
    virtual void SetHitPoint(std::int64_t /*xSN*/, std::int64_t /*ySN*/, std::int64_t /*zSN*/) {}
    virtual void ResetSpineTime() {}  // restarts a skeletal animation

    virtual void SetPosition(float /*x*/, float /*y*/, float /*z*/) {}
    virtual void SetDirection(Direction /*direction*/) {}
    virtual void SetRotation(float /*x*/, float /*y*/, float /*z*/) {}
    virtual void ShakeView(double /*offsetx*/) {}
    virtual void SetOutlineColor(float /*r*/, float /*g*/, float /*b*/, float /*a*/, float /*outlineWidth*/) {}
    virtual void UpdateShadowScale(std::int64_t /*ySN*/) {}
    virtual void ResetShadowScale() {}

    virtual void hideBossStatus(bool /*isShowView*/) {}
    virtual void SetDelayBarActive(bool /*isActive*/) {}  // the stagger bar
    virtual void AddBattleTagId(std::int32_t /*id*/) {}

    virtual engine::Vector3 GetCurrentPos() const { return {}; }
    virtual engine::Vector3 GetSustainEffectPoint() const { return {}; }
    virtual engine::GameObject* Figure() const { return nullptr; }  // the object with the skeleton, for effects to copy

    bool isPolymorph = false;
};

}  // namespace rail::battle
