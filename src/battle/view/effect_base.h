#pragma once

#include <cstdint>

#include "battle/units/unit_enums.h"
#include "data/framework/product.h"

namespace rail {
class EffectCA;
}

namespace rail::engine {
class Transform;
}

namespace rail::battle {

class Unit;

// What the simulation knows of a visual effect. An effect that is bound to a unit unbinds itself when it is recycled.
class EffectBase : public ProductOf<EffectCA> {
public:
    virtual void SetOwner(Unit* /*owner*/) {}
    virtual void SetDirection(Direction facing) { direction = facing; }
    virtual void SetLocalPosition(float /*x*/, float /*y*/, float /*z*/) {}
    virtual void SetPosition(float /*x*/, float /*y*/, float /*z*/) {}  // in world space
    virtual void AddOffsetX(float /*metres*/) {}
    virtual void AddOffsetY(float /*metres*/) {}
    virtual void SetScale(float /*x*/, float /*y*/, float /*z*/) {}
    virtual void SetRotation(float /*degrees*/) {}
    virtual void SetParent(engine::Transform* /*parent*/) {}
    virtual void SetActive(bool /*isActive*/) {}
    virtual void Excute() {}  // starts it

    // Only skeletal and particle effects react to these.
    virtual void SetTotalFrame(std::int32_t /*totalFrame*/) {}
    virtual void SetScaleTween(std::int32_t /*startFrame*/, std::int32_t /*endFrame*/, float /*startScale*/,
                               float /*endScale*/) {}

    virtual void EndAsTrail() { Recycle(); }  // its bullet is gone; particles stay a while

    // Only effects with particles react to these.
    virtual void BulletTime(float /*speedFactor*/) {}
    virtual void PauseParticle() {}
    virtual void UnpauseParticle() {}

    // Whether the effect is placed higher by the vertical offset of its owner's action.
    bool isCountStateY() const;
    // Fade-outs and freezes redraw their owner's view, so they must end when it is replaced.
    virtual bool DrawsOwnerView() const { return false; }

    Direction direction = Direction::right;
};

// Shakes a unit's view sideways when it is hit.
class RoleShake : public EffectBase {
public:
    virtual void SetParams(std::int32_t /*halfPeriod*/, float strength) { xPerFrame = strength; }

    float xPerFrame = 0;  // its strength
    float xOffSet = 0;    // how far the view is displaced now
};

// Returns null for an id below 1 and in a battle that shows nothing.
EffectBase* CreateEffect(std::int32_t id);

}  // namespace rail::battle
