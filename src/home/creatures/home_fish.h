#pragma once

#include <optional>
#include <vector>

#include "engine/physics/collider.h"
#include "engine/physics/rigid_body.h"
#include "engine/render/renderer.h"
#include "engine/tween/tween.h"
#include "home/creatures/home_creature.h"
#include "records/home_fish_ca.h"

namespace rail::home {

class HomeManager;

// A fish in a tank. It waits and swims by turns, steers away from the tank's limits and from what it touches, and darts
// when the player taps near it. It keeps still in design mode.
class HomeFish final : public ProductOf<HomeFishCA, HomeCreature> {
public:
    void Init() override;
    void InitParams() override;
    void RecyclePrivate() override;

    void SetOwner(HomeFurniture* fur) override;
    void SetLocalPostion(engine::Vector3 pos) override;  // ignores `pos` and picks a random place
    void FixedStep() override;
    void FastMove() override;
    void RandomMoveState(bool forceMove = false);  // decides what to do next
    void DoRotate(engine::Vector3 dircetion);

    std::optional<engine::Vector3> FishCenter() const override;
    engine::Vector3 GetCenterPos() const { return _render->GetBounds().center; }
    bool IsStop() const { return !_isSwimming; }
    engine::Vector3 RandomPos() const;
    engine::Bounds GetTimeBounds(float time) const;  // its box in the tank, that many seconds ahead

    engine::Vector3 tankMin, tankMax;  // the limits of its local position
    engine::Vector3 targetForward;     // y only says whether it rises or sinks
    float speed = 0;

private:
    struct CollisionInfo {
        Ref<engine::GameObject> object;
        engine::Vector3 point;
        bool isWall;
    };

    engine::GameObject& CreateView() override;
    void MeasureTank();
    engine::Vector3 RandomTargetDirection(const engine::Bounds& box) const;
    void ApplyWallCollision();
    void ApplyOtherCollision();
    void Move();
    void CollisionBegin(const engine::Collision& collision);
    void CollisionEnd(const engine::Collision& collision);
    bool IsDesigning() const;

    Ref<HomeManager> _homeManager;
    Ref<engine::Renderer> _render;
    Ref<engine::CapsuleCollider> capsuleCollider;
    Ref<engine::RigidBody> _rigidbody;
    Shared<engine::Tween> tween;
    std::vector<CollisionInfo> _touching;  // parts of its own tank

    engine::Vector3 _extents;
    float halfFishHeadOffset = 0, halfFishHeight = 0;
    engine::Vector3 tankLocalCenter;
    float ySpeed = 0;
    // In seconds. A decision lasts `onceMoveTime` plus `waitTime`.
    float timeRecord = 0, onceMoveTime = 0, waitTime = 0;
    float fastTimeRecord = 0, collisionCheckTimeRecord = 0;
    bool _isSwimming = false;
    bool isFast = false;
};

}  // namespace rail::home
