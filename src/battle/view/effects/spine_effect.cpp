/*
 * Plays skeletal animations as battle effects, in the scene or on the canvas, and counts logical
 * frames to decide when they end. Init binds the skeleton and InitParams resets the playback for a
 * new use. An update then advances the skeleton by time and, on logical frames, moves the count
 * on. In the scene version, the setters fill channels in _play, and StepChannels applies them to
 * colour, scale, position and angle. Tweens must therefore be set after InitParams, which wipes
 * them. Destroy releases the assets under the paths that Init loaded them by.
 */
#include "battle/view/effects/spine_effect.h"

#include <algorithm>

#include "base/registry/class_builder.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/view/effects/effect_families.h"
#include "battle/view/product_assets.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "data/framework/named.h"
#include "data/framework/product_rows.h"
#include "engine/scene/game_object.h"
#include "engine/ui/rect_transform.h"
#include "engine/ui/skeleton_graphic.h"
#include "records/role_select_effect_ca.h"
#include "resources/loading/held_assets.h"

namespace rail::battle {

namespace {

// In bullet time an animation advances a little in every step, but only the logical steps count as its frames.
struct AnimationStep {
    float seconds;
    bool isFrame;
};

// Without a battle control, or outside bullet time, a step is one whole frame. In bullet time the
// control supplies both the smaller time and whether this step counts.
AnimationStep CurrentAnimationStep() {
    const BattleControlManager* control = Peers().control;
    if (control == nullptr || !control->isBulletTime()) return {GameSetting::Instance().frameTime, true};
    return {control->bulletTimeTweenTime, control->isLogicalFrame()};
}

// A loop ignores its total: it ends after loopFrame, or not by count at all if that is below 1.
// Otherwise a totalFrame of 20 is played out when the count reaches 21.
bool IsPlayedOut(const EffectCA& record, std::int32_t frame, std::int32_t totalFrame) {
    return record.isLoop ? record.loopFrame >= 1 && frame > record.loopFrame : frame > totalFrame;
}

}  // namespace

void SpineEffect::Init() {
    HOT_PATCH(SpineEffect, Init);
    EffectViewBase::Init();
    _ani = view()->AddComponent<engine::SkeletonAnimation>();
    BindSkeleton(*this, _ani->player, SkeletonPath());
    _render = view()->AddComponent<engine::MeshRenderer>();
    if (!ca().castShadowOn) _render->shadowCasting = engine::ShadowCasting::Off;
}

void SpineEffect::InitParams() {
    HOT_PATCH(SpineEffect, InitParams);
    EffectViewBase::InitParams();
    // Replaces the whole state, so tweens, stretching and the frame count of an earlier use don't
    // leak into this one. It has to come before the skeleton is advanced, which reads frameScale.
    _play = {.totalFrame = ca().totalFrame};
    PlayAnimation(ca().aniName);
    SetColor(engine::Color::white);
    Restyle(ca());
    // A start beyond the end is cut to the end: a startFrame of 10 with a totalFrame of 8 starts
    // at 8. The skeleton is then moved on by as many frame times, so that picture and count agree.
    if (ca().startFrame > 0) _play.currentFrame = std::min(_play.totalFrame, ca().startFrame);
    Advance(GameSetting::Instance().frameTime * static_cast<float>(_play.currentFrame));
}

void SpineEffect::Destroy() {
    HOT_PATCH(SpineEffect, Destroy);
    ReleaseAsset(SkeletonPath(), *this);
    EffectViewBase::Destroy();
}

// A turned effect is mirrored by negating its x scale.
void SpineEffect::SetScale(float x, float y, float z) { EffectViewBase::SetScale(ca().isTurn ? -x : x, y, z); }

void SpineEffect::SetSortOrder(std::int32_t order) {
    if (_render) _render->sortingOrder = order;
}

// The tint goes into a property block, so it affects this renderer and not the material that it
// may share with others. The colour is remembered so that SetAlpha can change the alpha alone.
void SpineEffect::SetColor(engine::Color color) {
    static const engine::ShaderProperty tint("_Color");
    _color = color;
    _block.SetColor(tint, color);
    if (_render) _render->SetPropertyBlock(_block);
}

void SpineEffect::SetColor(std::int32_t r, std::int32_t g, std::int32_t b, std::int32_t a) {
    SetColor(ColorOfBytes(r, g, b, a));
}

void SpineEffect::SetAlpha(float alpha) { SetColor({_color.r, _color.g, _color.b, std::clamp(alpha, 0.0f, 1.0f)}); }

// Stretches the whole effect to a new length. For a record of 20 frames, a scaleFrame of 40 gives
// a frameScale of 2: Advance then runs the skeleton at half speed, and Stretched doubles the
// frames of the tweens. Lengths below 1 are ignored, as a frameScale of 0 can't be divided by.
void SpineEffect::SetScaleFrame(std::int32_t scaleFrame) {
    if (scaleFrame < 1) return;
    _play.totalFrame = scaleFrame;
    _play.frameScale = static_cast<float>(scaleFrame) / static_cast<float>(std::max(ca().totalFrame, 1));
}

// Changes when the effect ends but, unlike SetScaleFrame, neither the speed of the animation nor
// the frames of the tweens.
void SpineEffect::SetTotalFrame(std::int32_t totalFrame) {
    if (totalFrame > 0) _play.totalFrame = totalFrame;
}

// Tweens

void SpineEffect::SetAlphaTween(std::int32_t startFrame, std::int32_t endFrame, float startAlpha, float endAlpha) {
    _play.alpha = RampOf(startFrame, endFrame, startAlpha, endAlpha);
    if (Stretched(startFrame) == 0) SetAlpha(startAlpha);
}

void SpineEffect::SetScaleTween(std::int32_t startFrame, std::int32_t endFrame, float startScale, float endScale) {
    SetScaleTween(startFrame, endFrame, startScale, endScale, startScale, endScale);
}

void SpineEffect::SetScaleTween(std::int32_t startFrame, std::int32_t endFrame, float startScaleX, float endScaleX,
                                float startScaleY, float endScaleY) {
    // Both axes are always set together, so StepChannels can test scaleX alone.
    _play.scaleX = RampOf(startFrame, endFrame, startScaleX, endScaleX);
    _play.scaleY = RampOf(startFrame, endFrame, startScaleY, endScaleY);
    if (Stretched(startFrame) == 0) HandleScaleTween();
}

void SpineEffect::SetPositionTween(std::int32_t startFrame, std::int32_t endFrame, float startSpeedX,
                                   float randomSpeedX, float startSpeedY, float randomSpeedY) {
    // The random part is drawn once, when the tween is set, so the speed stays the same for the
    // whole drift.
    _play.driftX = DriftOf(startFrame, endFrame, AddRandom(startSpeedX, randomSpeedX));
    _play.driftY = DriftOf(startFrame, endFrame, AddRandom(startSpeedY, randomSpeedY));
}

void SpineEffect::SetRotationTween(std::int32_t startFrame, std::int32_t endFrame, float startRotation,
                                   float randomRotation) {
    _play.spin = DriftOf(startFrame, endFrame, AddRandom(startRotation, randomRotation));
}

SpineEffect::Channel SpineEffect::RampOf(std::int32_t startFrame, std::int32_t endFrame, float from, float to) {
    // The channel holds its start value from the beginning. StepChannels applies it on every
    // frame, so that value also shows before startFrame.
    return {.isOn = true, .startFrame = startFrame, .endFrame = endFrame, .from = from, .to = to, .current = from};
}

SpineEffect::Channel SpineEffect::DriftOf(std::int32_t startFrame, std::int32_t endFrame, float speed) {
    return {.isOn = true, .startFrame = startFrame, .endFrame = endFrame, .speed = speed};
}

std::int32_t SpineEffect::Stretched(std::int32_t frame) const {
    // The limits keep the float within what an int32 can hold before the cast, which would
    // otherwise be undefined. Fractions are cut off: frame 5 at a scale of 1.5 becomes 7.
    return static_cast<std::int32_t>(std::clamp(static_cast<float>(frame) * _play.frameScale, -1e9f, 1e9f));
}

// Must run once per frame, since it adds a share each time. From 0 to 1 over frames 0 to 4 it
// gives 0, 0.25, 0.5, 0.75, and then exactly 1, because the end value is assigned and not added
// up.
void SpineEffect::StepRamp(Channel& ramp) const {
    const std::int32_t frame = _play.currentFrame, start = Stretched(ramp.startFrame), end = Stretched(ramp.endFrame);
    if (frame == start) {
        ramp.current = ramp.from;
    } else if (frame == end) {
        ramp.current = ramp.to;
    } else if (frame > start && frame < end) {
        ramp.current += (ramp.to - ramp.from) / static_cast<float>(end - start);
    }
}

void SpineEffect::StepDrift(Channel& drift) const {
    const std::int32_t frame = _play.currentFrame;
    // Both ends are excluded: from frame 0 to 5 the speed is added on frames 1 to 4, so a speed of
    // 2 drifts by 8. The offset then stays.
    if (frame > Stretched(drift.startFrame) && frame < Stretched(drift.endFrame)) drift.current += drift.speed;
}

// Playing

void SpineEffect::UpdatePrivate() {
    HOT_PATCH(SpineEffect, UpdatePrivate);
    EffectViewBase::UpdatePrivate();
    // The base update may have recycled the effect, which must then not be advanced or ended
    // again.
    if (isRecycled) return;
    const AnimationStep step = CurrentAnimationStep();
    // Frame 0 shows the pose that InitParams left, and time starts to run with the frame after it.
    if (_play.currentFrame > 0) Advance(step.seconds);
    // Between the logical frames of bullet time only the skeleton moves. Tweens and count wait, or
    // they would run out too early.
    if (!step.isFrame) return;
    // The channels are stepped before the count goes up, so they see the current frame, and a
    // tween can start on frame 0.
    StepChannels();
    if (IsPlayedOut(ca(), ++_play.currentFrame, _play.totalFrame)) OnEnd();
}

// A drifting effect loses its record's z offset, and a spinning one its record's angle. Existing tables rely on that.
void SpineEffect::StepChannels() {
    if (_play.alpha.isOn) {
        StepRamp(_play.alpha);
        SetAlpha(_play.alpha.current);
    }
    if (_play.scaleX.isOn) {
        StepRamp(_play.scaleX);
        StepRamp(_play.scaleY);
        HandleScaleTween();
    }
    if (_play.driftX.isOn) {
        StepDrift(_play.driftX);
        StepDrift(_play.driftY);
    }
    // Tests the offset and not isOn, so an effect that hasn't drifted keeps the place it was
    // given. The position is worked out from the start each time, and only the x drift is mirrored
    // with the direction.
    if (_play.driftX.current != 0 || _play.driftY.current != 0) {
        const engine::Vector3 start = _use.position + _use.offset;
        PlaceObjects(start.x + _play.driftX.current * static_cast<float>(Sign(direction)),
                     start.y + _play.driftY.current, _use.position.z);
    }
    if (_play.spin.isOn) StepDrift(_play.spin);
    if (_play.spin.current != 0) TurnView(_use.rotation + _play.spin.current);
}

void SpineEffect::HandleScaleTween() {
    if (view() == nullptr) return;
    // A ramp that drops below 0 is held at 0, where it would otherwise turn the picture over. The
    // factors multiply the scale of this use, and z keeps its own.
    view()->GetTransform().SetLocalScale({_use.scale.x * std::max(_play.scaleX.current, 0.0f),
                                          _use.scale.y * std::max(_play.scaleY.current, 0.0f), _use.scale.z});
}

void SpineEffect::PlayAnimation(const String& aniName) {
    if (_ani) PlaySkeleton(*this, _ani->player, aniName, ca().isLoop);
}

void SpineEffect::Advance(float unstretchedSeconds) {
    // A stretched effect gets less animation time: at a frameScale of 2, a frame of 0.02 seconds
    // advances the skeleton by 0.01.
    if (_ani && _ani->player.IsValid()) _ani->player.Update(unstretchedSeconds / _play.frameScale);
}

// Both Init and Destroy go through here, so the asset is released under the very path that it was
// bound by.
String SpineEffect::SkeletonPath() const { return ca().useAdditive ? String(ca().resUrl, "_Add") : ca().resUrl; }

// The ring on the ground under the ally that a dragged card would reach.
class RoleSelectEffect : public ProductOf<RoleSelectEffectCA, SpineEffect> {
    void InitParams() override {
        HOT_PATCH(RoleSelectEffect, InitParams);
        SpineEffect::InitParams();
        // A quarter turn about the x axis lays the upright picture flat.
        SetRotation(90, 0, 0);
    }

    void ChangeByCardColor(Enum_Cards::Color cardColor) override {
        HOT_PATCH(RoleSelectEffect, ChangeByCardColor, cardColor);
        PlayAnimation(AnimationFor(cardColor));
    }

    const String& AnimationFor(Enum_Cards::Color cardColor) const {
        using enum Enum_Cards::Color;
        switch (cardColor) {
            case Red: return ca().redAniName;
            case Green: return ca().greenAniName;
            case Blue: return ca().blueAniName;
            case Purple: return ca().purpleAniName;
            case Yellow: return ca().yellowAniName;
            // Only orange falls back to the default animation when the record leaves its name
            // empty. The other named colours return their entry as it is.
            case Orange: return ca().orangeAniName.IsNullOrEmpty() ? ca().aniName : ca().orangeAniName;
            default: return ca().aniName;
        }
    }
};

// A skeleton on the canvas. It plays from the moment that it is produced, and also during a pause.
class SpineUIEffect : public ProductOf<SpineEffectCA, EffectBase> {
    static constexpr std::string_view matPath = "Shader/Spine/SkeletonGraphicDefault";

    void Init() override {
        HOT_PATCH(SpineUIEffect, Init);
        EffectBase::Init();
        view()->AddComponent<engine::RectTransform>();
        _ani = view()->AddComponent<engine::SkeletonGraphic>();
        _ani->SetMaterial(Shared<engine::Material>(LoadAsset<engine::Material>(*this, "material", matPath)));
        // The graphic would otherwise catch the touches meant for the controls beneath it.
        _ani->raycastTarget = false;
        BindSkeleton(*this, _ani->player, ca().resUrl);
    }

    void InitParams() override {
        HOT_PATCH(SpineUIEffect, InitParams);
        EffectBase::InitParams();
        // Siblings on a canvas are drawn in order, so the last one lies on top.
        container()->GetTransform().SetAsLastSibling();
        if (_ani) PlaySkeleton(*this, _ani->player, ca().aniName, ca().isLoop);
        const bool startsLater = ca().startFrame > 0;
        // Without a start frame the count begins at 1, so a totalFrame of 20 takes 20 steps to
        // reach 21. Advancing by 0 still poses the skeleton, so the first picture is that of the
        // new animation.
        _currentFrame = startsLater ? std::min(ca().totalFrame, ca().startFrame) : 1;
        Advance(startsLater ? GameSetting::Instance().frameTime * static_cast<float>(_currentFrame) : 0);
    }

    void Destroy() override {
        HOT_PATCH(SpineUIEffect, Destroy);
        ReleaseAsset(matPath, *this);
        ReleaseAsset(ca().resUrl, *this);
        EffectBase::Destroy();
    }

    // The skeleton advances on every step, but the count goes up only on logical frames, because
    // the short circuit skips the increment on the others.
    void UpdateUIEffectPrivate() override {
        HOT_PATCH(SpineUIEffect, UpdateUIEffectPrivate);
        const AnimationStep step = CurrentAnimationStep();
        Advance(step.seconds);
        if (step.isFrame && IsPlayedOut(ca(), ++_currentFrame, ca().totalFrame)) OnEnd();
    }

    void Advance(float seconds) {
        if (!_ani || !_ani->player.IsValid()) return;
        _ani->player.Update(seconds);
        // A canvas graphic rebuilds its mesh only when it is marked as changed, so without this
        // the new pose wouldn't appear.
        _ani->SetVerticesDirty();
    }

    Ref<engine::SkeletonGraphic> _ani;
    std::int32_t _currentFrame = 0;
};

// The casts select overloads: SetColor is registered for a colour and for four bytes, and
// SetScaleTween in the form with separate axes.
void DescribeSkeletalEffects(ClassRegistry& classes) {
    using Bytes = void (SpineEffect::*)(std::int32_t, std::int32_t, std::int32_t, std::int32_t);
    using BothAxes = void (SpineEffect::*)(std::int32_t, std::int32_t, float, float, float, float);
    classes.Add<SpineEffect, EffectViewBase>("SpineEffect")
        .Method("SetColor", &EffectBase::SetColor)
        .Method("SetColor", static_cast<Bytes>(&SpineEffect::SetColor))
        .Method("SetAlpha", &SpineEffect::SetAlpha)
        .Method("SetScaleFrame", &SpineEffect::SetScaleFrame)
        .Method("SetAlphaTween", &SpineEffect::SetAlphaTween)
        .Method("SetScaleTween", static_cast<BothAxes>(&SpineEffect::SetScaleTween))
        .Method("SetPositionTween", &SpineEffect::SetPositionTween)
        .Method("SetRotationTween", &SpineEffect::SetRotationTween);
    classes.Add<RoleSelectEffect, SpineEffect>("RoleSelectEffect")
        .Method(
            "ChangeByCardColor", +[](RoleSelectEffect& ring, Named<Enum_Cards::Color> cardColor) {
                // The override is private in RoleSelectEffect, so the call goes through the base
                // class, and virtual dispatch still reaches it.
                static_cast<EffectBase&>(ring).ChangeByCardColor(cardColor);
            });
    AddProducts<SpineUIEffect>(classes);
}

}  // namespace rail::battle
