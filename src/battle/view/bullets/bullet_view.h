#pragma once

#include "battle/units/unit_enums.h"
#include "battle/view/bullet_view_base.h"
#include "battle/view/sort_layer.h"
#include "data/framework/product_use.h"
#include "engine/scene/game_object.h"
#include "resources/scenes/layer_manager.h"

namespace rail {
class BulletViewCA;
}

namespace rail::engine {
class Transform;
}

namespace rail::battle {

class EffectBase;

// Shows a flying bullet and its trail. It takes over the bullet's position and direction, smoothly in bullet time.
//
// The container stands on the ground and is mirrored for the facing. Its child, the view object, has the height, turn
// and scale, and the kinds hang their graphics on it. Both stay with the pooled view.
class BulletView : public ProductOf<BulletViewCA, BulletViewBase>, public ISetSortOrder {
public:
    void Init() override;
    void InitParams() override;
    void RecyclePrivate() override;
    void Destroy() override;

    void SetOwner(BulletBase& bullet) final { _owner = &bullet; }
    void SetTrail(std::int32_t effectId) final;
    void ResetScale(float customScale) final;
    void SetRotation() override;
    void SetContainerRotation(float angleY) final;

    virtual void Update();
    void SetActive(bool isActive);
    void SetParent(engine::Transform* parent);
    void SetPosition(float x, float y, float z);
    void SetScale(float scaleX, float scaleY, float scaleZ);
    void SetDirection(Direction direction);
    void SetRotation(float rotation, float rotation2);  // about z and y, in degrees

    void SetSortOrder(std::int32_t /*order*/) override {}
    float GetPositionZ() const final;
    BulletBase* Owner() const { return _owner; }
    engine::GameObject& container() const { return *_container; }
    engine::GameObject& viewObject() const { return *_view; }
    const SortLayer& layer() const { return _layer; }

protected:
    // For lasers
    void CollapseBeam();
    void StretchToTarget();

private:
    engine::Vector3 Raised(float height) const;

    Ref<engine::GameObject> _container;
    Ref<engine::GameObject> _view;
    BulletBase* _owner = nullptr;
    ProductUse<EffectBase> _trailEffect;
    SortLayer _layer;
};

// Shows nothing but the trail.
class BulletViewInvisible final : public BulletView {};

}  // namespace rail::battle
