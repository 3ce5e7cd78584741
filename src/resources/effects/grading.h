#pragma once

#include <string_view>

#include "engine/render/material.h"
#include "engine/render/post_profile.h"
#include "engine/render/render_texture.h"
#include "engine/render/texture_2d.h"

namespace rail {

// Colour grading, baked once per frame into a 32 × 32 × 32 lookup table. The table is laid out as a 2D strip, which the
// final shader samples.
class Grading : public engine::GradingLook {
public:
    static constexpr int k_Lut2DSize = 32;

    // Hue and saturation curves. The middle of their range is neutral.
    Shared<engine::GradingCurve> hueVsHueCurve, hueVsSatCurve, satVsSatCurve, lumVsSatCurve;

    void DirectCatchSpline();  // resamples the curves, which otherwise happens once per enable

protected:
    explicit Grading(std::string_view curvesName);  // names the curve texture

    static engine::TargetDescription StripDescription();
    static void SetUpStrip(engine::RenderTexture& strip);
    void Bake(const Shared<engine::Material>& baker, const Shared<engine::RenderTexture>& strip);
    static void UseStrip(engine::Material& material, const Shared<engine::RenderTexture>& strip);

    bool isCatch = false;  // the curves were sampled since it was enabled

private:
    void RefreshCurvePixelCache();

    const std::string_view _curvesName;
    Shared<engine::Texture2D> m_GradingCurves;
};

}  // namespace rail
