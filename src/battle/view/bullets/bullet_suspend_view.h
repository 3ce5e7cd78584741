#pragma once

#include "battle/view/bullet_view_base.h"
#include "battle/view/sort_layer.h"
#include "engine/scene/game_object.h"
#include "resources/scenes/layer_manager.h"

namespace rail {
class BulletSuspendViewCA;
}

namespace rail::engine {
class Renderer;
class SkeletonAnimation;
class SortingGroup;
}  // namespace rail::engine

namespace rail::battle {

// Shows a hovering bullet as a skeletal animation or a template, where its formation says it is.
class BulletSuspendView final : public ProductOf<BulletSuspendViewCA, HoverViewBase>, public ISetSortOrder {
public:
    void Init() override;
    void InitParams() override;
    void RecyclePrivate() override;
    void Destroy() override;

    void SetPosition(engine::Vector3 inWorld, bool isTurned) override;
    void SetActive(bool isActive);  // showing it restarts the animation
    void Update();

    void SetSortOrder(std::int32_t order) override;
    std::int32_t GetSortOrder() const;
    float GetPositionZ() const override;
    engine::GameObject& viewObject() const { return *_view; }
    const SortLayer& layer() const { return _layer; }

private:
    Ref<engine::GameObject> _view;
    Ref<engine::SkeletonAnimation> _ani;  // these two for an animation
    Ref<engine::Renderer> _render;
    Ref<engine::SortingGroup> _sortingGroup;  // for a template
    SortLayer _layer;
};

}  // namespace rail::battle
