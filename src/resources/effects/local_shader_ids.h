/*
 * Looks up the integer IDs of shader properties once, during static initialization, so that
 * effects can set them every frame without passing strings. As inline statics, they have one copy
 * in the whole program. `PropertyToID` has to work at that early stage, before ordinary start-up
 * code runs. A static object can read these IDs in its own initializer if its file includes this
 * header above it.
 */
#pragma once

#include "engine/render/shader.h"

namespace rail {

// The shader properties that camera effects set every frame.
struct LocalShaderIDs {
    // Must stay above the fields, because the initializer of a static member sees only names
    // declared before it.
    static constexpr auto Id = engine::Shader::PropertyToID;

    static inline const int Vignette_Settings = Id("_Vignette_Settings");
    static inline const int ScreenParams = Id("_ScreenParams");
    static inline const int Lut2D = Id("_Lut2D");
    // The layout depends on the reader: `Grading::Bake` writes the table size and half texels,
    // `Grading::UseStrip` the reciprocal strip size and its height less one.
    static inline const int Lut2D_Params = Id("_Lut2D_Params");
    static inline const int UserLut2D_Params = Id("_UserLut2D_Params");
    static inline const int PostExposure = Id("_PostExposure");
    static inline const int ColorBalance = Id("_ColorBalance");
    static inline const int ColorFilter = Id("_ColorFilter");
    // x is the hue shift in turns, y and z are multipliers for saturation and contrast, where 1 is
    // neutral.
    static inline const int HueSatCon = Id("_HueSatCon");
    static inline const int Brightness = Id("_Brightness");
    // Each mixer vector holds the red, green and blue input weights of one output channel, as
    // fractions.
    static inline const int ChannelMixerRed = Id("_ChannelMixerRed");
    static inline const int ChannelMixerGreen = Id("_ChannelMixerGreen");
    static inline const int ChannelMixerBlue = Id("_ChannelMixerBlue");
    static inline const int Lift = Id("_Lift");
    static inline const int InvGamma = Id("_InvGamma");
    static inline const int Gain = Id("_Gain");
    // A texture with two rows, each holding four curves in its channels.
    static inline const int Curves = Id("_Curves");
    static inline const int CustomToneCurve = Id("_CustomToneCurve");
    static inline const int ToeSegmentA = Id("_ToeSegmentA");
    static inline const int ToeSegmentB = Id("_ToeSegmentB");
    static inline const int MidSegmentA = Id("_MidSegmentA");
    static inline const int MidSegmentB = Id("_MidSegmentB");
    static inline const int ShoSegmentA = Id("_ShoSegmentA");
    static inline const int ShoSegmentB = Id("_ShoSegmentB");
    static inline const int AutoExposureTex = Id("_AutoExposureTex");
    static inline const int HistogramBuffer = Id("_HistogramBuffer");
    static inline const int Params = Id("_Params");
    static inline const int ScaleOffsetRes = Id("_ScaleOffsetRes");
    static inline const int BloomTex = Id("_BloomTex");
    static inline const int SampleScale = Id("_SampleScale");
    static inline const int Threshold = Id("_Threshold");
    static inline const int ColorIntensity = Id("_ColorIntensity");
    static inline const int Bloom_DirtTex = Id("_Bloom_DirtTex");
    static inline const int Bloom_Settings = Id("_Bloom_Settings");
    static inline const int Bloom_Color = Id("_Bloom_Color");
    static inline const int Bloom_DirtTileOffset = Id("_Bloom_DirtTileOffset");
    static inline const int ChromaticAberration_Amount = Id("_ChromaticAberration_Amount");
    static inline const int ChromaticAberration_SpectralLut = Id("_ChromaticAberration_SpectralLut");
    static inline const int Distortion_CenterScale = Id("_Distortion_CenterScale");
    static inline const int Distortion_Amount = Id("_Distortion_Amount");
    static inline const int RenderViewportScaleFactor = Id("_RenderViewportScaleFactor");
};

}  // namespace rail
