/*
 * Sets how a character's figure looks: its place, facing, face, draw order, outline, skins and
 * effects. Many setters store the value first and touch the model only if there is one, so they
 * also work while the figure is unloaded. `ApplyModelProperty` later passes the stored values
 * through the same setters to a new model. Skin changes and the outline colour aren't stored, and
 * do nothing without a figure. Effects are kept in a list that outlives their objects, so that a
 * reload can spawn them again.
 */
#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/tween/value_tween.h"
#include "home/characters/home_character.h"
#include "home/rooms/render_layer.h"
#include "resources/loading/held_assets.h"

namespace rail::home {

using engine::Vector3;

constexpr std::string_view faceSlot = "face";
// Used as long as no queue has been chosen, which `renderQueue` shows as -1.
constexpr std::int32_t figureRenderQueue = 3000;

void AnimePart::SetLocalPosition(Vector3 pos) {
    localPos = pos;
    if (model) model->GetTransform().SetLocalPosition(pos);
}

void AnimePart::SetLocalPositionAdd(Vector3 pos, bool isFilp) {
    SetLocalPosition(localPos + pos);
    // The sign of the step gives the facing, and a step with an x of 0 counts as left. From x 1, a
    // step of -0.5 ends at 0.5, facing left.
    if (isFilp && model) SetFilp(pos.x > 0);
}

// `pos` is the place to end at, not a distance as in `SetLocalPositionAdd`.
void AnimePart::DoLocalMove(Vector3 pos, float time, Callback callback) {
    // The view is the target, so the tween ends with the character.
    const Ref self(this);
    // Works on the stored position instead of the model's, so the move goes on while no model is
    // loaded, and a new one appears at the place reached so far.
    engine::TweenTo<Vector3>(
        &*master.view, [self] { return self->localPos; }, [self](Vector3 now) { self->SetLocalPosition(now); }, pos,
        time)
        ->onComplete = std::move(callback);
}

void AnimePart::SetLocalScale(Vector3 scale) {
    localScale = scale;
    if (model) model->GetTransform().SetLocalScale(scale);
}

void AnimePart::SetFilp(bool isRight) {
    // Only the sign of x changes. A width of 1.2 becomes -1.2 facing left, and asking for the same
    // side twice changes nothing.
    SetLocalScale({std::copysign(localScale.x, isRight ? 1.0f : -1.0f), localScale.y, localScale.z});
}

void AnimePart::SetFace(const String& name) {
    faceName = name;
    if (IsLoaded()) HoldFace();
}

// Without a face, or with one that the figure lacks, the slot goes back to its set-up attachment.
void AnimePart::HoldFace() {
    if (!_animation->player.IsValid()) return;
    engine::Skeleton& figure = _animation->player.GetSkeleton();
    const int slot = figure.Data().FindSlot(faceSlot);
    // A figure without this slot is left as it is.
    if (slot < 0) return;
    engine::Attachment* face = faceName.IsNullOrEmpty() ? nullptr : figure.FindAttachment(slot, faceName);
    if (face == nullptr) face = figure.FindAttachment(slot, figure.Data().slots[slot].attachment);
    figure.SetAttachment(slot, Shared<engine::Attachment>(face));
}

void AnimePart::SetSortOrder(std::int32_t innerOrder) {
    // -1 means "leave it", here and in the two setters for layer and queue, so it can't be used as
    // a value itself.
    if (innerOrder == -1) return;
    order = innerOrder;
    if (_render) _render->sortingOrder = order;
    if (_shadow) _shadow->sortingOrder = order;
}

void AnimePart::SetLayer(std::int32_t innerLayer) {
    if (innerLayer == -1) return;
    layer = innerLayer;
    // Reaches the model's own tree only. The shadow hangs beside it under the view, and effects
    // take their layer from their data.
    if (model) SetLayerOfTree(*model, layer);
}

// Each figure has a material of its own, so that outlining or lifting one leaves the others alone.
void AnimePart::SwitchShaderToOutlineSettings(bool innerEnableOutline) {
    enableOutline = innerEnableOutline;
    // The wish is stored by now, and `ApplyModelProperty` repeats the call when there is a
    // renderer.
    if (!_render) return;
    _render->SharedMaterial()->SetShader(engine::Shader::Find(enableOutline ? "SkeletonTintOutline" : "SkeletonTint"));
    // `SetRenderQueue` ignores -1, so the default is put in here. It is stored as well, and counts
    // as the chosen queue from then on.
    SetRenderQueue(renderQueue != -1 ? renderQueue : figureRenderQueue);
}

// Nothing is stored, so a colour must be set again after the model was reloaded. The values belong
// to this renderer and leave the material unchanged.
void AnimePart::SetOutlineColor(engine::Color color, float outlineWidth) {
    if (!_render) return;
    engine::PropertyBlock block;
    block.SetFloat("_OutlineReferenceTexWidth", 1660);
    block.SetFloat("_ThresholdEnd", 0.35f);
    block.SetFloat("_OutlineSmoothness", 0.5f);
    block.SetFloat("_Use8Neighbourhood", 0);
    block.SetColor("_OutlineColor", color);
    block.SetFloat("_OutlineWidth", outlineWidth);
    _render->SetPropertyBlock(block);
}

void AnimePart::SetRenderQueue(std::int32_t queue) {
    if (queue == -1) return;
    renderQueue = queue;
    if (_render) _render->SharedMaterial()->renderQueue = queue;
}

// Null without a loaded figure, a skeleton or the bone. The pointer leads into the skeleton, so
// use it at once and don't keep it across a reload or a change of skin.
const engine::BonePose* AnimePart::HandPose(bool isLeft) const {
    const engine::Skeleton* figure = IsLoaded() ? _animation->player.Find() : nullptr;
    const int bone = figure != nullptr ? figure->Data().FindBone(isLeft ? "handle02" : "handle01") : -1;
    return bone >= 0 ? &figure->PoseOf(bone) : nullptr;
}

Vector3 AnimePart::GetBonePos(bool isLeft) const {
    const engine::BonePose* hand = HandPose(isLeft);
    // The bone is placed through the view and not the model, so the model's own offset, tilt and
    // mirroring aren't included. Without a bone this gives the view's position.
    return master.view->GetTransform().TransformPoint(hand != nullptr ? ToVector3(hand->position) : Vector3{});
}

engine::Quaternion AnimePart::GetBoneRot(bool isLeft) const {
    const engine::BonePose* hand = HandPose(isLeft);
    // With a bone, the result is its turn around z alone, without the rotation of the view. The
    // view's rotation is only the fallback.
    return hand != nullptr ? engine::Quaternion::Euler(0, 0, hand->rotation) : master.view->GetTransform().Rotation();
}

// Like the three changes after it, this is dropped when no figure is loaded, and isn't made up for
// later.
void AnimePart::ChangeSpineSkin(std::string_view skinJson, bool takeOn) {
    if (IsLoaded()) CharacterUtil::ChangeSpineSkin(_animation->player, master, skinJson, takeOn);
}

void AnimePart::ChangeSpineAttachment(std::string_view attachmentsJson, bool takeOn) {
    if (IsLoaded()) CharacterUtil::ChangeSpineAttachment(_animation->player, master, attachmentsJson, takeOn);
}

void AnimePart::ChangeSkin(std::string_view takeOnSkinJson, std::string_view takeOffSkinJson) {
    if (IsLoaded()) CharacterUtil::ChangeSkin(_animation->player, master, takeOnSkinJson, takeOffSkinJson);
}

void AnimePart::ChangeSkin(CharacterUtil::SkinInfos takeOnSkinInfos, CharacterUtil::SkinInfos takeOffSkinInfos) {
    if (IsLoaded()) CharacterUtil::ChangeSkin(_animation->player, master, takeOnSkinInfos, takeOffSkinInfos);
}

void AnimePart::InitSkin(std::string_view takeOnSkinJson) {
    if (!IsLoaded()) return;
    // The new skeleton loses what the old one wore, so the skin has to be put on afterwards.
    Reinitialize();
    ChangeSkin(takeOnSkinJson, "");
}

void AnimePart::SetSkin(std::string_view path) {
    if (!IsLoaded()) return;
    engine::SkeletonData* data = BusResources().GetSkeletonData(path, master);
    // Thrown before anything has changed, so the present figure stays in use.
    if (data == nullptr) throw ArgumentException("there is no figure at \"" + std::string(path) + '"');
    // Only the player gets the new data. `_data` keeps the regular figure, and the next load
    // starts from that.
    _animation->player.data = Shared<engine::SkeletonData>(data);
    Reinitialize();
}

// A new skeleton has no animation, and a state may be waiting for the current one to end.
void AnimePart::Reinitialize() {
    _animation->player.Initialize(engine::Overwrite::Yes);
    // During loading the model isn't complete yet. `ApplyModelProperty` resumes the animation at
    // the end instead.
    if (!_isLoading && !aniName.IsNullOrEmpty()) ResumeAnimation();
}

void AnimePart::AddSpineEffectRes(const String& path, const SpineEffectData& data) {
    // The path is the key. Adding it again keeps the first data, even if the new data differs.
    if (std::ranges::count(_effects, path, &Effect::path) == 0) _effects.push_back({.path = path, .data = data});
}

void AnimePart::LoadSpineEffectGo(const String& path, const SpineEffectData& data) {
    AddSpineEffectRes(path, data);
    // The entry is certain to be found, since the line above adds it if it was missing.
    SpawnEffect(*std::ranges::find(_effects, path, &Effect::path));
}

void AnimePart::LoadSpineEffectGo() {
    for (std::size_t i = 0; i < _effects.size(); ++i) SpawnEffect(_effects[i]);
}

void AnimePart::UnLoadSpineEffectGo(const String& path) {
    const auto effect = std::ranges::find(_effects, path, &Effect::path);
    if (effect == _effects.end()) return;
    DestroyEffect(*effect);
    // The entry goes too, so the effect doesn't return with the next model. The overload without a
    // path keeps the entries for that purpose.
    _effects.erase(effect);
}

void AnimePart::UnLoadSpineEffectGo() {
    for (Effect& effect : _effects) DestroyEffect(effect);
}

void AnimePart::SetSpineEffectGoActive(bool active) {
    // Runs over a copy, so that the list may change while objects are switched on or off.
    for (const Effect& effect : std::vector(_effects)) {
        if (effect.object) effect.object->SetActive(active);
    }
}

void AnimePart::SpawnEffect(Effect& effect) {
    // An effect that already has its object isn't spawned twice, so calling this for the whole
    // list is harmless.
    if (effect.object || master.isRecycled) return;
    effect.object = TrySpawn(effect.path, master);
    // The entry stays without an object, and the next load tries it again.
    if (!effect.object) return;
    engine::Transform& node = effect.object->GetTransform();
    node.SetLocalPosition(effect.data.localPosition);
    node.SetLocalEulerAngles(effect.data.localEulerAngles);
    node.SetLocalScale(effect.data.localScale);
    SetLayerOfTree(*effect.object, effect.data.layer);
}

void AnimePart::DestroyEffect(Effect& effect) {
    // Asks whether an object was ever set, not whether it still exists. One that was destroyed
    // elsewhere still has its template to release. The exchange below makes sure that this happens
    // once for each spawn.
    if (!effect.object.WasSet()) return;
    engine::GameObject::Destroy(std::exchange(effect.object, nullptr).Get());
    ReleaseTemplate(effect.path, master);
}

}  // namespace rail::home
