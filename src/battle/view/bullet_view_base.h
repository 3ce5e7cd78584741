#pragma once

#include <cstdint>

#include "data/framework/product.h"
#include "engine/math/vector.h"

namespace rail::battle {

class BulletBase;

// A flying bullet's view as the simulation sees it. It reads the bullet's position itself in each step.
class BulletViewBase : public Product {
public:
    virtual void SetOwner(BulletBase& bullet) = 0;
    virtual void SetTrail(std::int32_t effectId) = 0;
    virtual void ResetScale(float customScale) = 0;  // 0 or less: the record's scale
    virtual void SetRotation() = 0;                  // along the bullet's flight
    virtual void SetContainerRotation(float angleY) = 0;
};

// A hovering bullet's view as the simulation sees it.
class HoverViewBase : public Product {
public:
    // `isTurned`: the formation faces left. The first call shows the view.
    virtual void SetPosition(engine::Vector3 inWorld, bool isTurned) = 0;
};

// Both return null for an id below 1 and in a battle that shows nothing.
BulletViewBase* CreateBulletView(std::int32_t id);
HoverViewBase* CreateHoverView(std::int32_t id);

}  // namespace rail::battle
