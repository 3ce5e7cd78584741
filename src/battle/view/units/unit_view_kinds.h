#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "battle/view/units/spine_components.h"
#include "battle/view/units/unit_view.h"
#include "engine/animation/animator.h"
#include "engine/render/shader_values.h"

namespace rail {
class UnitViewModelCA;
class UnitViewSpineCA;
namespace engine {
class MeshRenderer;
class SkeletonAnimation;
class SkinnedMeshRenderer;
class SortingGroup;
}  // namespace engine
}  // namespace rail

namespace rail::battle {

// A flat skeletal figure. It collects the time of the battle's steps, and is posed once per rendered frame. Without its
// skeleton it draws nothing, and all else works.
class UnitViewSpine final : public ProductOf<UnitViewSpineCA, UnitView> {
public:
    void Init() override;
    void InitParams() override;
    void Destroy() override;
    void UpdateView() override;
    void UnityUpdate();

    // For scripts. `callBack` is ignored for a looping animation, which calls that of the last one that didn't loop.
    void PlayAnime(const String& aniName, bool isLoop, bool isChangeImmediately, std::function<void()> callBack);
    void ResetSpineTime() override;
    void SetColor(engine::Color color, float phase);
    void SetOutlineColor(float r, float g, float b, float a, float outlineWidth) override;
    void TakeOn();  // the skins that its character wears at home

    engine::Vector3 GetCurrentPos() const override;          // how far the animation has moved the bone "zero"
    engine::Vector3 GetSustainEffectPoint() const override;  // the bone "hit"
    engine::GameObject* Figure() const override;

private:
    void PlayAnimation(const UnitStateCA& state) override;
    void AdvanceAnimation(float seconds) override;
    void SortFigure(std::int32_t order) override;
    void AddSpecialShadow();
    bool CheckAnimation(const String& aniName);  // logs each missing one once
    Tint StatusTint() const;

    Ref<engine::SkeletonAnimation> _animation, _specialShadowAnimation;
    Ref<engine::MeshRenderer> _render;
    engine::PropertyBlock _block;
    std::optional<Tint> _tint;
    int _hitBone = -1, _zeroBone = -1;
    std::optional<float> _aniTime;  // since the last rendered frame
    ReportedAnimations _reported;
};

// A 3D model, whose animator moves only when the view steps it.
class UnitViewModel final : public ProductOf<UnitViewModelCA, UnitView> {
public:
    void Init() override;
    void Destroy() override;
    void UpdateView() override;

    void SetColor(engine::Color color, float phase);

    engine::Animator* animator() const { return _animator.Get(); }

private:
    void PlayAnimation(const UnitStateCA& state) override;
    void AdvanceAnimation(float seconds) override;
    void SortFigure(std::int32_t order) override;
    Tint StatusTint() const;

    Ref<engine::Animator> _animator;
    Ref<engine::SortingGroup> _sortingGroup;
    std::vector<Ref<engine::SkinnedMeshRenderer>> _renderers;
    engine::PropertyBlock _block;
    std::optional<Tint> _tint;
};

}  // namespace rail::battle
