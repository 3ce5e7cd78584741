#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <vector>

#include "engine/animation/animator.h"
#include "engine/lua/value.h"
#include "engine/physics/collider.h"
#include "engine/scene/game_object.h"
#include "home/rooms/home_peers.h"
#include "records/home_furniture_skin_ca.h"

namespace rail {
class HomeFurnitureResFVO;
}

namespace rail::train {
class TouchHandler;
}

namespace rail::home {

using BoxColliderList = std::vector<Ref<engine::BoxCollider>>;

// The models of a piece of furniture, with their colliders, animations and creatures. They are loaded only while the
// piece is in view.
class HomeFurnitureViewPart final : public Object {
public:
    explicit HomeFurnitureViewPart(HomeFurniture& fur) : master(fur) {}

    void Load(HomeFurnitureSkinCA& ca);  // does nothing if loaded; missing models are skipped
    void UnloadRes();
    void ChangeSkin(HomeFurnitureSkinCA& ca);
    void SetSubViewNum(std::int32_t num, HomeFurnitureSkinCA& ca);
    void Update();
    void Destroy();
    bool IsLoaded() const { return static_cast<bool>(curCA); }

    // `time` is normalized. `state` indexes the skin's animations, and wraps to the first.
    void PlayAnimation(const String& name, float time);
    void PlayAnimationByState(std::int32_t state, float time);
    void PlayAnimationWithCallBackByState(std::int32_t state, float time, std::function<void()> callBack);
    // These two return false while there are no models.
    bool SetFurnitureTL(const String& tlPath);
    bool SetFurnitureEffectVisible(bool isVisible);
    void SetModelProbeOff();
    bool CalcBoxCollider(engine::GameObject& go) const;  // false if it has no meshes

    engine::Transform& LoadViewCreature();  // returns the parent of the creatures, which it creates on first use
    void RemoveAllCreature();
    void RemoveCreatureByIndex(std::int32_t index);
    void RemoveCreatureById(std::int32_t id);

    // A view table, like a panel's, of the UI components below `self`.
    Shared<engine::LuaTable> SetLuaTable(engine::Component& self) const;
    std::string ToText() const override;

    HomeFurniture& master;
    std::vector<Ref<engine::GameObject>> viewList;    // the models, then `baseView`
    std::vector<Ref<engine::GameObject>> spriteList;  // those that are status icons
    Ref<engine::GameObject> baseView;
    BoxColliderList boxColliders, baseBoxColliders;
    std::vector<Ref<FurnitureCreature>> lstCreatures;
    String modelLayer;
    std::int32_t subViewNum = -1;      // loads the models up to index `subViewNum` + 1, or all for -1
    std::int32_t animationState = -1;  // survives unloading

private:
    using StatusIcon = std::span<const std::string_view>;  // whether shown, then two sprite paths; empty for none

    void LoadModels(StatusIcon icon);
    void LoadModel(const HomeFurnitureResFVO& entry, StatusIcon icon);
    void LoadBase();
    engine::GameObject* Instantiate(const HomeFurnitureResFVO& entry) const;
    train::TouchHandler& AddTouchHandler(engine::GameObject& model) const;
    void ShowStatusIcon(engine::GameObject& model, StatusIcon icon);
    void AddSleepButtons() const;
    void RemoveLastCreature(const std::function<bool(const FurnitureCreature&)>& matches);

    Ref<HomeFurnitureSkinCA> curCA;
    Ref<engine::GameObject> _viewChildCreature;
    std::vector<Ref<engine::Animator>> _animators;
    Ref<engine::Animator> curAnimator;
    String curAniName;
    std::function<void()> _animatorCompleteCallBack;
};

}  // namespace rail::home
