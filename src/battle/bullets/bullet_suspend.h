#pragma once

#include "battle/bullets/bullet_base.h"

namespace rail {
class BulletSuspendCA;
}

namespace rail::battle {

class BulletControllerBase;
class HoverViewBase;

// Doesn't fly: it takes a place in one of its owner's formations and, when launched, fires a bullet event from there.
class BulletSuspend final : public ProductOf<BulletSuspendCA, BulletBase> {
public:
    void InitParams() override;
    void RecyclePrivate() override;
    void SetOwner(Unit* owner) override;
    void UpdatePrivate() override;
    void CreateDisappearEffect() override;

    // For formations
    void SetSuspendPos(engine::Vector3 fromCenter, BulletControllerBase& formation);
    void SetAppearEffect() const;
    void Active(bool isActive);  // launches or dismisses it; both recycle it

    bool IsInFormation() const { return _formation != nullptr; }
    PointSN GetPointSN() const;  // where it hovers
    HoverViewBase* suspendView() const { return _suspendView; }

private:
    void Launch() override;
    void FireEvent() const;
    void PlaceView() const;

    BulletControllerBase* _formation = nullptr;
    engine::Vector3 _fromCenter;
    std::int32_t _stepsLeft = 0;
    HoverViewBase* _suspendView = nullptr;
};

}  // namespace rail::battle
