#pragma once

#include <vector>

#include "base/object/shared.h"
#include "engine/assets/asset.h"
#include "engine/math/color.h"
#include "engine/math/vector.h"
#include "engine/render/grading_curve.h"
#include "engine/render/texture.h"

namespace rail::engine {

class RenderTexture;

// What artists set. Camera effects have the same values and take over a profile's by one assignment.
struct BloomLook {
    float intensity = 0, threshold = 1, softKnee = 0.5f, clamp = 65472, diffusion = 7, anamorphicRatio = 0;
    Color color = Color::white;
    bool fastMode = false;
    float dirtIntensity = 0;
};

struct GradingLook {
    float temperature = 0, tint = 0;
    Color colorFilter = Color::white;
    float hueShift = 0, saturation = 0, brightness = 0, contrast = 0;
    // In percent: how much of each channel goes into each.
    float mixerRedOutRedIn = 100, mixerRedOutGreenIn = 0, mixerRedOutBlueIn = 0;
    float mixerGreenOutRedIn = 0, mixerGreenOutGreenIn = 100, mixerGreenOutBlueIn = 0;
    float mixerBlueOutRedIn = 0, mixerBlueOutGreenIn = 0, mixerBlueOutBlueIn = 100;
    Vector4 lift, gamma, gain;  // red, green, blue, and what is added to all
    Shared<GradingCurve> masterCurve = MakeShared<GradingCurve>(GradingCurve::Identity());
    Shared<GradingCurve> redCurve = MakeShared<GradingCurve>(GradingCurve::Identity());
    Shared<GradingCurve> greenCurve = MakeShared<GradingCurve>(GradingCurve::Identity());
    Shared<GradingCurve> blueCurve = MakeShared<GradingCurve>(GradingCurve::Identity());
};

struct VignetteLook {
    float intensity = 0.5f, smoothness = 0.5f, roundness = 0.5f;
    bool rounded = false;
};

class BloomSettings final : public Object, public BloomLook {
public:
    Shared<Texture> dirtTexture;
};

class ColorGradingSettings final : public Object, public GradingLook {
public:
    float postExposure = 0;
};

class VignetteSettings final : public Object, public VignetteLook {};

class ChromaticAberrationSettings final : public Object {
public:
    float intensity = 0;
    bool fastMode = false;
    Shared<Texture> spectralLut;
};

class LensDistortionSettings final : public Object {
public:
    float intensity = 0, intensityX = 1, intensityY = 1, centerX = 0, centerY = 0, scale = 1;
};

// An effect that isn't one of the engine's: its settings, and how it draws. See PostLayer.
class PostEffect : public Object {
public:
    virtual void Render(const Shared<RenderTexture>& source, const Shared<RenderTexture>& target) = 0;
};

// The look of a place, as artists set it. What a profile doesn't have stays as the camera had it.
class PostProfile final : public Asset {
public:
    Shared<BloomSettings> bloom;
    Shared<ColorGradingSettings> colorGrading;
    Shared<VignetteSettings> vignette;
    Shared<ChromaticAberrationSettings> chromaticAberration;
    Shared<LensDistortionSettings> lensDistortion;
    std::vector<Shared<PostEffect>> effects;
};

// What grading shaders multiply and add, from the values that artists set. All zeros change nothing.
Vector3 WhiteBalance(float temperature, float tint);  // each from -100, cold and green, to 100
Vector3 GradingLift(const Vector4& wheel);
Vector3 GradingInverseGamma(const Vector4& wheel);
Vector3 GradingGain(const Vector4& wheel);

}  // namespace rail::engine
