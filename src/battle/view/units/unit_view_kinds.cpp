/*
 * Draws a unit as a flat skeleton or as a 3D model, and tints it by its view status. Both kinds
 * build their figure in Init, start an animation when handed a state, and move it only by the
 * seconds passed to AdvanceAnimation. The skeleton just adds those seconds up and spends them in
 * UnityUpdate, while the model's animator is stepped at once. UpdateView picks a tint and sends it
 * through a property block, only when it differs from the last one. An asset that fails to load
 * leaves its references null, and the methods that need them then do nothing or fall back.
 */
#include "battle/view/units/unit_view_kinds.h"

#include <algorithm>
#include <cmath>

#include "battle/flow/battle_peers.h"
#include "battle/units/unit.h"
#include "battle/view/product_assets.h"
#include "battle/view/units/spine_components.h"
#include "battle/view/widget_parts.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_manager.h"
#include "core/settings/game_setting.h"
#include "engine/animation/animator.h"
#include "engine/render/mesh_renderer.h"
#include "engine/render/sorting_group.h"
#include "engine/skeleton/skeleton_animation.h"
#include "engine/time/notify.h"
#include "records/unit_state_ca.h"
#include "records/unit_view_model_ca.h"
#include "records/unit_view_spine_ca.h"
#include "resources/effects/character_util.h"
#include "resources/loading/held_assets.h"

namespace rail::battle {

namespace {

engine::SkeletonAnimation& AddSkeletonFigure(engine::GameObject& object, engine::SkeletonData& data) {
    object.AddComponent<engine::MeshRenderer>();
    auto& figure = object.AddComponent<engine::SkeletonAnimation>();
    figure.player.data = Shared<engine::SkeletonData>(&data);
    figure.player.Initialize(engine::Overwrite::Yes);
    // With a mix of zero a new animation replaces the old one at once, without a blend between the
    // two poses.
    figure.player.Tracks().defaultMix = 0;
    return figure;
}

// While the player aims a card that both strikes and heals.
ViewStatus StatusToShow(const Unit& unit) {
    constexpr std::int32_t enemyMask = 2;
    if (unit.viewStatus != ViewStatus::HealAndAttackTest) return unit.viewStatus;
    // The mask is compared as a whole and not tested by bit: exactly 2 shows the attack tint, and
    // any other value the heal tint.
    return unit.selfMask == enemyMask ? ViewStatus::AttackTest : ViewStatus::HealTest;
}

}  // namespace

void UnitViewSpine::Init() {
    HOT_PATCH(UnitViewSpine, Init);
    UnitView::Init();
    engine::SkeletonData* data = LoadSkeleton(*this, ca().resDir, "resDir");
    // Returning here leaves the references null and the bone indexes at -1, which the other
    // methods test before they touch the skeleton.
    if (data == nullptr) return;
    _animation = &AddSkeletonFigure(GetTransform().Owner(), *data);
    _render = _animation->GetComponent<engine::MeshRenderer>();
    _hitBone = data->FindBone("hit");
    _zeroBone = data->FindBone("zero");
    // This has to follow the lines above, as the shadow copies the data of `_animation` and
    // switches off the casting of `_render`.
    if (ca().userSpecialShadow) AddSpecialShadow();
    TakeOn();
}

// A second skeleton that only casts the shadow, for figures that are drawn in perspective.
void UnitViewSpine::AddSpecialShadow() {
    const engine::GameObject& figure = GetTransform().Owner();
    // As a child of the figure, the shadow follows each move and turn of the unit without further
    // code.
    engine::GameObject& shadow = engine::GameObject::Create(figure.name.Str() + "_shadow", GetTransform());
    shadow.layer = figure.layer;
    shadow.GetTransform().SetLocalPosition(
        {0, static_cast<float>(ca().shadowOffsetY), static_cast<float>(ca().shadowOffsetZ)});
    shadow.GetTransform().SetLocalEulerAngles({15, 0, 0});
    // The shadow shares the figure's skeleton data, so there is no second load that Destroy would
    // have to release.
    _specialShadowAnimation = &AddSkeletonFigure(shadow, *_animation->player.data);
    engine::MeshRenderer& caster = *shadow.GetComponent<engine::MeshRenderer>();
    caster.shadowCasting = engine::ShadowCasting::ShadowsOnly;
    caster.receiveShadows = false;
    // The figure itself must stop casting, or the unit would throw two shadows.
    _render->shadowCasting = engine::ShadowCasting::Off;
}

void UnitViewSpine::InitParams() {
    HOT_PATCH(UnitViewSpine, InitParams);
    UnitView::InitParams();
    // Time collected in an earlier use of this view must not move the first animation of the next.
    _aniTime.reset();
    _reported.Forget();
    SetOutlineColor(0, 0, 0, 0, 0);
    // This link is what spends the time that AdvanceAnimation collects; without it the skeleton
    // would hold its pose.
    OEF::Instance().AddUpdateLink(*this, {"UnitViewSpine.UnityUpdate", [this] { UnityUpdate(); }});
}

void UnitViewSpine::Destroy() {
    HOT_PATCH(UnitViewSpine, Destroy);
    _reported.Forget();
    // Gives back, for the same owner, the asset that Init loaded.
    ReleaseAsset(ca().resDir, *this);
    UnitView::Destroy();
}

void UnitViewSpine::TakeOn() {
    HOT_PATCH(UnitViewSpine, TakeOn);
    const LuaManager* lua = Peers().lua;
    // Quietly keeps the default look when there is no skeleton, no valid character id (they start
    // at 1), no Lua manager, or no bound Lua function to ask.
    if (!_animation || ca().characterId.id < 1 || lua == nullptr || !lua->GetCharacterAllSkinJson) return;
    const std::vector<String> worn = lua->GetCharacterAllSkinJson(ca().characterId.id);
    // The list is read by position: the first entry is the skin, the second the attachment, and
    // further ones are ignored. A list of one entry changes the skin alone.
    if (!worn.empty()) CharacterUtil::ChangeSpineSkin(_animation->player, *this, worn[0], true);
    if (worn.size() > 1) CharacterUtil::ChangeSpineAttachment(_animation->player, *this, worn[1], true);
}

bool UnitViewSpine::CheckAnimation(const String& aniName) {
    // An empty name is refused without a log entry; only a name that the skeleton doesn't know is
    // reported.
    if (!_animation || aniName.IsNullOrEmpty()) return false;
    if (_animation->player.data->FindMotion(aniName) != nullptr) return true;
    LogMissingAsset(*this, "aniName", aniName);
    return false;
}

// Restarts track 0 with the state's animation. A state whose animation is missing leaves the
// previous one running.
void UnitViewSpine::PlayAnimation(const UnitStateCA& state) {
    if (!CheckAnimation(state.aniName)) return;
    _animation->player.Tracks().Set(0, state.aniName, state.isLoop);
    // It is set to zero and not emptied, so that the next UnityUpdate still runs, with 0 seconds,
    // and poses the new animation even if no battle step comes before it.
    _aniTime = 0;  // what is left was the last animation's
    if (!_specialShadowAnimation) return;
    engine::SkeletonPlayer& shadow = _specialShadowAnimation->player;
    // The shadow prefers a motion of its own: for "run" it plays "run_shadow" if the skeleton has
    // it, else "run". Both start here and later get the same seconds, which keeps them in step.
    const std::string own = state.aniName.Str() + "_shadow";
    shadow.Tracks().Set(0, shadow.data->FindMotion(own) != nullptr ? own : state.aniName.Str(), state.isLoop);
}

// Two steps of 0.02 between rendered frames leave 0.04 to spend, so the skeleton is posed once
// instead of twice.
void UnitViewSpine::AdvanceAnimation(float seconds) { _aniTime = _aniTime.value_or(0) + seconds; }

void UnitViewSpine::UnityUpdate() {
    HOT_PATCH(UnitViewSpine, UnityUpdate);
    // Takes the time and empties the store, so no second is spent twice. Empty means neither a
    // step nor a new animation since the last frame, and the pose can stay.
    const std::optional<float> seconds = std::exchange(_aniTime, std::nullopt);
    if (!seconds) return;
    if (_animation) _animation->player.Update(*seconds);
    if (_specialShadowAnimation) _specialShadowAnimation->player.Update(*seconds);
}

// Starts the current state's animation again from its beginning, which also drops the time not yet
// spent.
void UnitViewSpine::ResetSpineTime() {
    HOT_PATCH(UnitViewSpine, ResetSpineTime);
    if (const UnitStateCA* state = CurrentState()) PlayAnimation(*state);
}

void UnitViewSpine::PlayAnime(const String& aniName, bool isLoop, bool isChangeImmediately,
                              std::function<void()> callBack) {
    HOT_PATCH(UnitViewSpine, PlayAnime, aniName, isLoop, isChangeImmediately, callBack);
    // For a missing animation nothing is played and `callBack` is dropped without being called.
    if (!CheckAnimation(aniName)) return;
    _reported.Play(_animation->player, aniName, isLoop, isChangeImmediately, std::move(callBack));
}

void UnitViewSpine::UpdateView() {
    HOT_PATCH(UnitViewSpine, UpdateView);
    UnitView::UpdateView();
    // StatusTint dereferences the owner, so a view without one must stop here.
    if (Owner() == nullptr) return;
    const Tint tint = StatusTint();
    SetColor(tint.color, tint.phase);
}

// A hit or a card being aimed takes the place of the buffs' tint, which shows only when the status
// asks for nothing else.
UnitView::Tint UnitViewSpine::StatusTint() const {
    const GameSetting& setting = *Peers().setting;
    switch (StatusToShow(*Owner())) {
        case ViewStatus::GetHit: return HitTint(ca());
        case ViewStatus::AttackTest: return {setting.areaColorRed, setting.viewColorAttackTestPhase};
        case ViewStatus::HealTest: return {setting.ColorHealTest, setting.viewColorHealTestPhase};
        default: return BuffTint(0);
    }
}

void UnitViewSpine::SetColor(engine::Color color, float phase) {
    HOT_PATCH(UnitViewSpine, SetColor, color, phase);
    // The new tint is stored and compared in one step, and an unchanged one isn't sent again.
    // `_tint` starts empty, so the first call always gets through. Without a renderer nothing is
    // stored.
    if (const Tint tint{color, phase}; !_render || std::exchange(_tint, tint) == tint) return;
    static const engine::ShaderProperty black("_Black");
    // The phase scales the colour: red 0.8 at phase 0.5 is sent as 0.4, and phase 0 sends zeros.
    _block.SetColor(black, color * phase);
    _render->SetPropertyBlock(_block);
}

void UnitViewSpine::SetOutlineColor(float r, float g, float b, float a, float outlineWidth) {
    HOT_PATCH(UnitViewSpine, SetOutlineColor, r, g, b, a, outlineWidth);
    if (!_render) return;
    // Tint and outline live in the same block, so sending one of them keeps the other.
    _block.SetColor("_OutlineColor", {r, g, b, a});
    _block.SetFloat("_OutlineWidth", outlineWidth);
    _render->SetPropertyBlock(_block);
}

void UnitViewSpine::SortFigure(std::int32_t order) {
    if (_render) _render->sortingOrder = order;
}

engine::Vector3 UnitViewSpine::GetCurrentPos() const {
    if (!_animation || _zeroBone < 0) return {};
    const engine::Vector2 at = _animation->player.GetSkeleton().PoseOf(_zeroBone).position;
    // Each axis is cut off on its own: 0.008 becomes 0, while 0.25 passes unchanged.
    const auto withoutJitter = [](float metres) { return std::abs(metres) > 0.01f ? metres : 0; };
    return {withoutJitter(at.x), withoutJitter(at.y), 0};
}

engine::Vector3 UnitViewSpine::GetSustainEffectPoint() const {
    if (!_animation || _hitBone < 0) return UnitView::GetSustainEffectPoint();
    const engine::Vector2 at = _animation->player.GetSkeleton().PoseOf(_hitBone).position;
    // The bone's position is relative to the figure, so it is turned into a world position here.
    return GetTransform().TransformPoint({at.x, at.y, 0});
}

engine::GameObject* UnitViewSpine::Figure() const { return _animation ? &_animation->Owner() : nullptr; }

void UnitViewModel::Init() {
    HOT_PATCH(UnitViewModel, Init);
    UnitView::Init();
    engine::GameObject* model = InstantiateTemplate(*this, "resUrl", ca().resUrl, &GetTransform());
    if (model == nullptr) return;
    _animator = &RequirePart<engine::Animator>(model->GetTransform());
    // At speed 0 the engine's own updates don't move the model; AdvanceAnimation is what does.
    _animator->speed = 0;
    _sortingGroup = model->GetComponent<engine::SortingGroup>();
    // The group lets all meshes of the model be sorted as one, so a template without it is given
    // one.
    if (!_sortingGroup) _sortingGroup = &model->AddComponent<engine::SortingGroup>();
    _renderers.clear();
    // Collected once, so that SetColor needn't search the model at each change of tint.
    for (auto* renderer : model->GetComponentsInChildren<engine::SkinnedMeshRenderer>())
        _renderers.emplace_back(renderer);
}

void UnitViewModel::Destroy() {
    HOT_PATCH(UnitViewModel, Destroy);
    ReleaseTemplate(ca().resUrl, *this);
    UnitView::Destroy();
}

void UnitViewModel::PlayAnimation(const UnitStateCA& state) {
    if (!_animator || !_animator->HasController() || _animator->controller->layers.empty()) return;
    const auto isAsked = [&](const engine::AnimatorState& each) { return each.name == state.aniName; };
    // Only the states of the first layer count, as that is the layer played below. An unknown name
    // is logged and the current animation goes on.
    if (std::ranges::none_of(_animator->controller->layers.front().states, isAsked))
        return LogMissingAsset(*this, "aniName", state.aniName);
    // The last argument is the start time, so a state that is already playing begins again.
    _animator->Play(state.aniName, 0, 0);
}

void UnitViewModel::AdvanceAnimation(float seconds) {
    if (!_animator) return;
    // Speed scales the step, so at 0 the advance would have no effect. It is raised just for this
    // call.
    _animator->speed = 1;
    _animator->Advance(seconds);
    _animator->speed = 0;
}

void UnitViewModel::SortFigure(std::int32_t order) {
    if (_sortingGroup) _sortingGroup->sortingOrder = order;
}

void UnitViewModel::UpdateView() {
    HOT_PATCH(UnitViewModel, UpdateView);
    UnitView::UpdateView();
    if (Owner() == nullptr) return;
    const Tint tint = StatusTint();
    SetColor(tint.color, tint.phase);
}

UnitView::Tint UnitViewModel::StatusTint() const {
    const GameSetting& setting = *Peers().setting;
    switch (StatusToShow(*Owner())) {
        case ViewStatus::GetHit: return HitTint(ca());
        // The model takes the attack colour at full phase, where the skeleton reads its phase from
        // the settings.
        case ViewStatus::AttackTest: return {setting.areaColorRed, 1};
        case ViewStatus::HealTest: return {setting.ColorHealTest, setting.viewColorHealTestPhase};
        default: return BuffTint(1);
    }
}

void UnitViewModel::SetColor(engine::Color color, float phase) {
    HOT_PATCH(UnitViewModel, SetColor, color, phase);
    if (const Tint tint{color, phase}; std::exchange(_tint, tint) == tint) return;
    // The shader gets the colour twice, scaled by the phase here and unscaled below.
    _block.SetColor("_Color", color * phase);
    _block.SetColor("_MainColor", color);
    for (const Ref<engine::SkinnedMeshRenderer>& renderer : _renderers) {
        if (renderer) renderer->SetPropertyBlock(_block);
    }
}

}  // namespace rail::battle
