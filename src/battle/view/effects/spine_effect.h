#pragma once

#include <cstdint>

#include "battle/view/effects/effect_view_base.h"
#include "engine/render/mesh_renderer.h"
#include "engine/skeleton/skeleton_animation.h"

namespace rail {
class SpineEffectCA;
}

namespace rail::battle {

// Plays one animation of a skeleton in the battle's world, step by step. It may be stretched in time, tinted, faded,
// scaled, moved and spun; the frames of those changes are stretched with it.
class SpineEffect : public ProductOf<SpineEffectCA, EffectViewBase> {
public:
    void Init() override;
    void InitParams() override;
    void Destroy() override;

    void SetScale(float x, float y, float z) override;
    void SetSortOrder(std::int32_t order) override;
    void SetColor(engine::Color color) override;
    void SetColor(std::int32_t r, std::int32_t g, std::int32_t b, std::int32_t a);  // 0 to 255
    void SetAlpha(float alpha);

    // Values below 1 are ignored.
    void SetScaleFrame(std::int32_t scaleFrame);  // plays the animation in that many steps
    void SetTotalFrame(std::int32_t totalFrame) override;

    void SetAlphaTween(std::int32_t startFrame, std::int32_t endFrame, float startAlpha, float endAlpha);
    void SetScaleTween(std::int32_t startFrame, std::int32_t endFrame, float startScale, float endScale) override;
    void SetScaleTween(std::int32_t startFrame, std::int32_t endFrame, float startScaleX, float endScaleX,
                       float startScaleY, float endScaleY);
    // Speeds are per step; each gets a random part of its span.
    void SetPositionTween(std::int32_t startFrame, std::int32_t endFrame, float startSpeedX, float randomSpeedX,
                          float startSpeedY, float randomSpeedY);
    void SetRotationTween(std::int32_t startFrame, std::int32_t endFrame, float startRotation, float randomRotation);

    // Applies the columns that skeletal effects, the items of groups and bombardments have in common.
    template <class Look>
    void Restyle(const Look& look);

protected:
    void UpdatePrivate() override;
    void PlayAnimation(const String& aniName);

private:
    // A value that changes between two frames: from one value to another, or at a speed from 0.
    struct Channel {
        bool isOn = false;
        std::int32_t startFrame = 0, endFrame = 0;  // not stretched
        float from = 0, to = 0, speed = 0;
        float current = 0;
    };
    struct Playback {
        std::int32_t currentFrame = 0;
        std::int32_t totalFrame = 0;
        float frameScale = 1;
        Channel alpha, scaleX, scaleY, driftX, driftY, spin;
    };

    static Channel RampOf(std::int32_t startFrame, std::int32_t endFrame, float from, float to);
    static Channel DriftOf(std::int32_t startFrame, std::int32_t endFrame, float speed);
    std::int32_t Stretched(std::int32_t frame) const;
    void StepRamp(Channel& ramp) const;
    void StepDrift(Channel& drift) const;
    void StepChannels();
    void HandleScaleTween();
    void Advance(float unstretchedSeconds);
    String SkeletonPath() const;

    Ref<engine::SkeletonAnimation> _ani;
    Ref<engine::MeshRenderer> _render;
    engine::PropertyBlock _block;
    engine::Color _color;
    Playback _play;
};

template <class Look>
void SpineEffect::Restyle(const Look& look) {
    const auto real = [](auto value) { return static_cast<float>(value); };
    SetScaleFrame(look.scaleFrame);
    if (look.isChangeColor) SetColor(look.r, look.g, look.b, look.a);
    if (look.isChangeAlpha) {
        SetAlphaTween(look.startFrameAlpha, look.endFrameAlpha, real(look.startAlpha) / 255, real(look.endAlpha) / 255);
    }
    if (look.isChangeScale) {
        SetScaleTween(look.startFrameScale, look.endFrameScale, real(look.startScaleX), real(look.endScaleX),
                      real(look.startScaleY), real(look.endScaleY));
    }
    if (look.isPositionTween) {
        SetPositionTween(look.startFramePositionTween, look.endFramePositionTween, real(look.startSpeedX),
                         real(look.randomSpeedX), real(look.startSpeedY), real(look.randomSpeedY));
    }
    if (look.isRotationTween) {
        SetRotationTween(look.startFrameRotationTween, look.endFrameRotationTween, real(look.startRotationSpeed),
                         real(look.randomRotationSpeed));
    }
}

}  // namespace rail::battle
