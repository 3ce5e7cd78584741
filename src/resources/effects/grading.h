#pragma once

#include <string_view>

#include "engine/render/material.h"
#include "engine/render/post_profile.h"
#include "engine/render/render_texture.h"
#include "engine/render/texture_2d.h"

namespace rail {

// Colour grading, worked out once a frame for 32 × 32 × 32 colours. These lie side by side in a strip, in
// which the last shader looks up what becomes of each pixel.
class Grading : public engine::GradingLook {
public:
    static constexpr int k_Lut2DSize = 32;

    // Which hues and which shades turn or become stronger; in the middle of their range nothing changes.
    Shared<engine::GradingCurve> hueVsHueCurve, hueVsSatCurve, satVsSatCurve, lumVsSatCurve;

    void DirectCatchSpline();  // reads the curves, which else happens once after each enabling

protected:
    explicit Grading(std::string_view curvesName);  // of the texture with what was read of the curves

    static engine::TargetDescription StripDescription();
    static void SetUpStrip(engine::RenderTexture& strip);
    void Bake(const Shared<engine::Material>& baker, const Shared<engine::RenderTexture>& strip);
    static void UseStrip(engine::Material& material, const Shared<engine::RenderTexture>& strip);

    bool isCatch = false;  // the curves were read since it was enabled

private:
    void RefreshCurvePixelCache();

    const std::string_view _curvesName;
    Shared<engine::Texture2D> m_GradingCurves;
};

}  // namespace rail
