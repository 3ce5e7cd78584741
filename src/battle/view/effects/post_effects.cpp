// The kinds that distort or recolour the rendered picture.

#include "battle/view/effects/post_effects.h"

#include <algorithm>
#include <typeinfo>

#include "base/registry/class_builder.h"
#include "battle/flow/battle_peers.h"
#include "battle/view/battle_camera.h"
#include "battle/view/effects/effect_families.h"
#include "battle/view/effects/effect_view_base.h"
#include "battle/view/effects/fade.h"
#include "battle/view/product_assets.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/product_rows.h"
#include "engine/render/camera.h"
#include "engine/render/renderer.h"
#include "engine/render/sorting_group.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "records/effect_shine_ca.h"
#include "records/enum_system.h"
#include "records/radial_blur_effect_ca.h"
#include "records/shock_wave_effect_ca.h"
#include "records/twirl_effect_ca.h"
#include "resources/effects/post_process_base.h"
#include "resources/effects/post_process_lookup.h"
#include "resources/loading/held_assets.h"

namespace rail::battle {

using Enum_PostProcess::EffectType;

// Drives a filter of the battle's camera, which is on from the moment that the effect is produced until it is recycled.
// Others may share the filter. Without a camera the effect shows nothing, but lasts as long.
class PostEffectBase : public EffectBase {
public:
    void RecyclePrivate() override {
        HOT_PATCH(PostEffectBase, RecyclePrivate);
        // Gives up this effect's use of the filter. From here on Filter() is null and SetFloat
        // does nothing, so a step that carries on after the recycle can't write to a filter that
        // others may be using.
        _filter = {};
        // Null for kinds that never call ReplaceOthersOfItsClass, such as ShockWaveEffect.
        if (_manager) _manager->Unreg(*this);
        EffectBase::RecyclePrivate();
    }

protected:
    // Called before SwitchOn, so that a running effect of the same class has been recycled, and
    // has given up its filter, before this one takes it.
    void ReplaceOthersOfItsClass() {
        _manager = _cbus->Find<PostEffectManager>();
        if (_manager) _manager->Reg(*this);
    }

    void SwitchOn(EffectType type) {
        _filter = PostProcessUse(Peers().camera == nullptr ? nullptr : Peers().camera->GetPostProcessEffect(type));
    }
    PostProcessBase* Filter() const { return _filter.Get(); }  // may be null

    void SetFloat(std::string_view key, float value) const {
        if (Filter() != nullptr) Filter()->SetPropertyFloat(key, value);
    }

private:
    PostProcessUse _filter;
    Ref<PostEffectManager> _manager;
};

// The blur rises until it reaches 1 and falls back to 0; the record's strength sets both rates.
class RadialBlurEffect : public ProductOf<RadialBlurEffectCA, PostEffectBase> {
    void InitParams() override {
        HOT_PATCH(RadialBlurEffect, InitParams);
        PostEffectBase::InitParams();
        ReplaceOthersOfItsClass();
        SwitchOn(EffectType::RadialBlur);
        _isFalling = false;
        // A duration below 1 starts at the peak. The first step then goes straight to the fall, so
        // the rate is never divided by that duration.
        _strength = ca().duration >= 1 ? 0 : 1;
        SetFloat("_SampleCount", 10);
    }

    void UpdatePrivate() override {
        HOT_PATCH(RadialBlurEffect, UpdatePrivate);
        PostEffectBase::UpdatePrivate();
        if (isRecycled) return;
        // Without a fall or a positive strength the effect ends in its first step, as the rates
        // below would be undefined or never move the blur towards its end.
        if (ca().fadeOutFrame < 1 || ca().strength <= 0 || (_isFalling && _strength <= 0)) return OnEnd();
        _isFalling |= _strength >= 1;
        // With strength 1, duration 4 and fadeOutFrame 2, the blur goes 0.25, 0.5, 0.75, 1, then
        // 0.5 and 0, and the seventh step ends it.
        const auto rate = static_cast<float>(ca().strength / (_isFalling ? -ca().fadeOutFrame : ca().duration));
        // Removes any overshoot of the rise, so the fall starts from exactly 1.
        _strength = std::min(_strength, 1.0f) + rate;
        SetFloat("_Strength", _strength);
    }

    float _strength = 0;
    bool _isFalling = false;
};

// A ring that spreads from its point.
class ShockWaveEffect : public ProductOf<ShockWaveEffectCA, PostEffectBase> {
public:
    void InitParams() override {
        HOT_PATCH(ShockWaveEffect, InitParams);
        PostEffectBase::InitParams();
        SwitchOn(EffectType::ShockWave);
        // Shape is virtual, so a variant supplies its own pass, parameters and force through this
        // same set-up.
        const Wave wave = Shape();
        _force = wave.force;
        // The phase and force are set before the filter is tested, so the effect runs its full
        // length without a camera.
        _currentTime = static_cast<float>(ca().startTime);
        if (Filter() == nullptr) return;
        Filter()->SetPass(wave.pass);
        Filter()->SetPropertyVector("_WaveParams", wave.params);
        SetFloat("_Force", _force);
        SetFloat("_Shape", static_cast<float>(ca().shape));
        SetFloat("_DeltaTime", _currentTime);
    }

protected:
    struct Wave {
        std::int32_t pass;
        engine::Vector4 params;
        float force;
    };

    // Spreads what is left of the phase after startTime over the duration: a startTime of 0.2 and
    // a duration of 8 give 0.1 a step. It is 0 or less when startTime is 1 or more.
    float FrameSlice() const { return static_cast<float>((1 - ca().startTime) / std::max(ca().duration, 1)); }

    float _currentTime = 0;  // the wave's phase, from 0 to 1

private:
    virtual Wave Shape() const { return {.pass = 0, .params = {10, 0.8f, 0.1f, 0}, .force = 40}; }

    void ExcutePrivate() override {
        HOT_PATCH(ShockWaveEffect, ExcutePrivate);
        const auto* camera = Filter() == nullptr ? nullptr : Filter()->GetComponent<engine::Camera>();
        if (camera == nullptr) return;
        // The centre is worked out once, when the effect starts, in viewport coordinates from 0 to
        // 1. If the camera moves afterwards, the ring keeps its place on the screen.
        const engine::Vector3 centre = camera->WorldToViewportPoint(WorldPoint());
        const float radius = std::clamp(static_cast<float>(ca().radius), 0.0f, 1.0f);
        Filter()->SetPropertyVector("_Centre", {centre.x, centre.y, 0, radius});
    }

    void UpdatePrivate() override {
        HOT_PATCH(ShockWaveEffect, UpdatePrivate);
        PostEffectBase::UpdatePrivate();
        // Tested before the phase advances. From 0 with a duration of 4, the steps send 0, 0.25,
        // 0.5 and 0.75, and the fifth one ends the effect.
        if (_currentTime >= 1) OnEnd();
        if (ca().atten > 0) {
            // The loss applies from the first step and stops at 0: a force of 40 with an atten of
            // 10 goes 30, 20, 10, 0.
            _force = std::max(_force - static_cast<float>(ca().atten), 0.0f);
            SetFloat("_Force", _force);
        }
        SetFloat("_DeltaTime", _currentTime);
        _currentTime += FrameSlice();
    }

    float _force = 0;
};

// Spreads and ends like its base; only the pass, the parameters and the starting force differ.
class ShockWaveEffectVariant : public ShockWaveEffect {
    Wave Shape() const override { return {.pass = 1, .params = {0.26f, 0.17f, 0, 0}, .force = 0.08f}; }
};

// The variant played backwards.
class ShockWaveEffectInverse : public ShockWaveEffectVariant {
    void InitParams() override {
        HOT_PATCH(ShockWaveEffectInverse, InitParams);
        ShockWaveEffect::InitParams();
        // Replaces the phase that the base took from startTime, which here affects only the size
        // of a step.
        _currentTime = 0.95f;
    }

    void UpdatePrivate() override {
        HOT_PATCH(ShockWaveEffectInverse, UpdatePrivate);
        // A slice of 0 or less would never bring the phase down to 0, so the effect ends at once.
        // With a slice of 0.25 the steps send 0.95, 0.7, 0.45 and 0.2, and the fifth ends it. The
        // record's atten isn't applied in this kind.
        if (_currentTime <= 0 || FrameSlice() <= 0) OnEnd();
        SetFloat("_DeltaTime", _currentTime);
        _currentTime -= FrameSlice();
    }
};

// Sends the record's colour to the filter with an opacity that follows a Fade, and ends when the
// fade has run out.
class InvertColorEffect : public ProductOf<EffectShineCA, PostEffectBase> {
    void InitParams() override {
        HOT_PATCH(InvertColorEffect, InitParams);
        PostEffectBase::InitParams();
        ReplaceOthersOfItsClass();
        SwitchOn(EffectType::InvertColor);
        // The record's `a` runs from 0 to 255, so 51 gives a peak of 0.2. At a peak of 1, with 2
        // steps of rise, 1 of hold and 2 of fall, the opacity goes 0.5, 1, 1, 0.5, 0, and the
        // sixth step ends the effect.
        _fade = Fade(ca(), static_cast<float>(ca().a) / 255);
        // Sets the starting opacity before the first step, which is already the peak if there is
        // no rise.
        Show();
    }

    void UpdatePrivate() override {
        HOT_PATCH(InvertColorEffect, UpdatePrivate);
        PostEffectBase::UpdatePrivate();
        if (!_fade.Step()) OnEnd();
        Show();
    }

    void Show() const {
        engine::Color color = ColorOfBytes(ca().r, ca().g, ca().b);
        color.a = _fade.value();
        if (Filter() != nullptr) Filter()->SetPropertyColor("_Color", color);
    }

    Fade _fade;
};

// A mesh over the field that swirls what is behind it. It needs no filter.
class TwirlEffect : public ProductOf<TwirlEffectCA, EffectViewBase> {
    static constexpr std::string_view maskPath = "CommonEffect/TwirlEffect/Twirl";

    void Init() override {
        HOT_PATCH(TwirlEffect, Init);
        EffectViewBase::Init();
        _mask = InstantiateTemplate(*this, "template", maskPath, &view()->GetTransform());
        // Without its template the effect draws nothing but still runs its full length; the other
        // methods test _mask or _renderer for that reason.
        if (!_mask) return;
        _mask->layer = static_cast<int>(Enum_System::Layer::Effect);
        _mask->GetTransform().SetLocalPosition({});
        _renderer = _mask->GetComponent<engine::Renderer>();
    }

    void InitParams() override {
        HOT_PATCH(TwirlEffect, InitParams);
        EffectViewBase::InitParams();
        _stepsPlayed = 0;
        // Clears the twist left by an earlier use before the first step. The step count must be
        // reset first, because the rotation is calculated from it.
        SetPropertyBlock(0);
    }

    void Destroy() override {
        HOT_PATCH(TwirlEffect, Destroy);
        ReleaseTemplate(maskPath, *this);
        EffectViewBase::Destroy();
    }

    void ExcutePrivate() override {
        HOT_PATCH(TwirlEffect, ExcutePrivate);
        EffectViewBase::ExcutePrivate();
        const engine::Vector3 scale{static_cast<float>(ca().twirlScaleX), static_cast<float>(ca().twirlScaleY), 1};
        if (_mask) _mask->GetTransform().SetLocalScale(scale);
    }

    void UpdatePrivate() override {
        HOT_PATCH(TwirlEffect, UpdatePrivate);
        const double step = ++_stepsPlayed, rise = std::max(ca().fadeInFrame, 0);
        // Steps since the fall began, negative until then. With 2 steps of rise, 3 of hold and 2
        // of fall, the part is 0.5 in step 1, 1 in steps 2 to 5, 0.5 in step 6 and 0 in step 7;
        // step 8 ends the effect.
        const double fallen = step - rise - std::max(ca().duration, 0);
        if (fallen > std::max(ca().fadeOutFrame, 0)) OnEnd();
        const double part = step < rise ? step / rise : 1 - std::max(fallen, 0.0) / std::max(ca().fadeOutFrame, 1);
        SetPropertyBlock(static_cast<float>(ca().strength * part));
    }

    void SetSortOrder(std::int32_t order) override {
        // EffectViewBase::InitParams may call this for a custom order, which works because Init
        // has already made the mask.
        if (auto* group = _mask ? _mask->GetComponent<engine::SortingGroup>() : nullptr) group->sortingOrder = order;
    }

    void SetPropertyBlock(float strength) {
        static const engine::ShaderProperty rotationAmount("_RotationAmount"), twirlStrength("_TwrilStrength");
        // Calculated from the step count and not added up, so it can't drift: a velocity of 3
        // gives -15 after 5 steps.
        _block.SetFloat(rotationAmount, static_cast<float>(-ca().velocity * _stepsPlayed));
        _block.SetFloat(twirlStrength, strength);
        if (_renderer) _renderer->SetPropertyBlock(_block);
    }

    Ref<engine::GameObject> _mask;
    Ref<engine::Renderer> _renderer;
    engine::PropertyBlock _block;
    std::int32_t _stepsPlayed = 0;
};

void PostEffectManager::Destroy() {
    HOT_PATCH(PostEffectManager, Destroy);
    _currentEffects.clear();
    ManagerBase::Destroy();
}

void PostEffectManager::Reg(PostEffectBase& postEffect) {
    HOT_PATCH(PostEffectManager, Reg, postEffect);
    // An effect that registers again must leave the list first, or the loop would find it as a
    // running one of its own class and recycle it.
    Unreg(postEffect);
    // From the end, because each one leaves the list when it is recycled.
    for (std::size_t i = _currentEffects.size(); i > 0; i = std::min(i - 1, _currentEffects.size())) {
        PostEffectBase* running = _currentEffects[i - 1].Get();
        // Compares the exact class, so effects of a base or derived class keep running.
        if (running != nullptr && typeid(*running) == typeid(postEffect)) running->Recycle();
    }
    // Added after the loop, so the new effect is never among those recycled.
    _currentEffects.emplace_back(postEffect);
}

void PostEffectManager::Unreg(const PostEffectBase& postEffect) {
    HOT_PATCH(PostEffectManager, Unreg, postEffect);
    std::erase_if(_currentEffects, [&](const Ref<PostEffectBase>& listed) { return listed.Get() == &postEffect; });
}

void DescribePostEffects(ClassRegistry& classes) {
    AddProducts<PostEffectBase, RadialBlurEffect, ShockWaveEffect, ShockWaveEffectVariant, ShockWaveEffectInverse,
                InvertColorEffect, TwirlEffect>(classes);
    classes.Add<PostEffectManager, ManagerBase>("PostEffectManager")
        .Method("Reg", &PostEffectManager::Reg)
        .Method("Unreg", &PostEffectManager::Unreg);
}

}  // namespace rail::battle
