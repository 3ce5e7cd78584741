#pragma once

#include <vector>

#include "battle/view/bullets/bullet_view.h"

namespace rail {
class BulletViewPrefabCA;
class BulletViewSpineCA;
}  // namespace rail

namespace rail::engine {
class Renderer;
class SkeletonAnimation;
class SkeletonGraphic;
class SortingGroup;
class TrailRenderer;
}  // namespace rail::engine

namespace rail::battle {

// A skeletal animation in the world.
class BulletViewSpine : public ProductOf<BulletViewSpineCA, BulletView> {
public:
    void Init() override;
    void InitParams() override;
    void Destroy() override;

    void Update() override;
    void SetSortOrder(std::int32_t order) final;
    std::int32_t GetSortOrder() const;

protected:
    void Animate();

private:
    Ref<engine::SkeletonAnimation> _ani;
    Ref<engine::Renderer> _render;
};

// A skeletal animation on the canvas, which follows its bullet's scale.
class BulletViewSpineUI final : public ProductOf<BulletViewSpineCA, BulletView> {
public:
    void Init() override;
    void InitParams() override;
    void Destroy() override;

    void Update() override;

private:
    Ref<engine::SkeletonGraphic> _ani;
};

// An instance of a template.
class BulletViewPrefab : public ProductOf<BulletViewPrefabCA, BulletView> {
public:
    void Init() override;
    void InitParams() override;
    void Destroy() override;

    void SetSortOrder(std::int32_t order) final;

private:
    Ref<engine::SortingGroup> _sortingGroup;
    Ref<engine::TrailRenderer> _trail;
    std::vector<Ref<engine::Renderer>> _rendererList;  // of its particles
};

// The two lasers are stretched from their bullet to its target.
class BulletLaserViewSpine final : public BulletViewSpine {
public:
    void InitParams() override;
    using BulletView::SetRotation;
    void SetRotation() override { StretchToTarget(); }
    void Update() override;
};

class BulletLaserViewPrefab final : public BulletViewPrefab {
public:
    void InitParams() override;
    using BulletView::SetRotation;
    void SetRotation() override { StretchToTarget(); }
};

}  // namespace rail::battle
