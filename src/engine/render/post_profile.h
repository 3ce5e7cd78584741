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

// Artist-tuned parameters. Camera effects share these structs, so one assignment applies a profile.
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
    // The channel mixer, in percent.
    float mixerRedOutRedIn = 100, mixerRedOutGreenIn = 0, mixerRedOutBlueIn = 0;
    float mixerGreenOutRedIn = 0, mixerGreenOutGreenIn = 100, mixerGreenOutBlueIn = 0;
    float mixerBlueOutRedIn = 0, mixerBlueOutGreenIn = 0, mixerBlueOutBlueIn = 100;
    Vector4 lift, gamma, gain;  // red, green, blue, and an offset for all three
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

// A custom effect: its settings and its rendering. See PostLayer.
class PostEffect : public Object {
public:
    virtual void Render(const Shared<RenderTexture>& source, const Shared<RenderTexture>& target) = 0;
};

// The post-processing settings of a location. Effects that the profile omits keep the camera's current values.
class PostProfile final : public Asset {
public:
    Shared<BloomSettings> bloom;
    Shared<ColorGradingSettings> colorGrading;
    Shared<VignetteSettings> vignette;
    Shared<ChromaticAberrationSettings> chromaticAberration;
    Shared<LensDistortionSettings> lensDistortion;
    std::vector<Shared<PostEffect>> effects;
};

// Convert artists' values to grading shader coefficients. All zeros is neutral.
Vector3 WhiteBalance(float temperature, float tint);  // each from -100 (cold, green) to 100
Vector3 GradingLift(const Vector4& wheel);
Vector3 GradingInverseGamma(const Vector4& wheel);
Vector3 GradingGain(const Vector4& wheel);

}  // namespace rail::engine
