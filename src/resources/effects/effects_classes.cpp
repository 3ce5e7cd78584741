/*
 * Registers the effect classes, with the names, fields and methods by which scripts reach them.
 * DescribeEffects is the entry point; it adds the renderer helpers itself and hands the rest to
 * one function per group. Each class is added with its C++ base where it has one to share, so
 * members registered on the base needn't be repeated. Members common to several effects come from
 * helper templates that extend a builder and return it for further chaining. The strings are the
 * names scripts use, so renaming a C++ member needn't change them, but changing a string breaks
 * its callers.
 */
#include "resources/effects/effects_classes.h"

#include "base/registry/class_builder.h"
#include "data/framework/ca_base.h"
#include "engine/render/camera.h"
#include "engine/render/lod_group.h"
#include "engine/render/look_members.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/skeleton/skeleton_animation.h"
#include "engine/skeleton/skeleton_data.h"
#include "engine/ui/skeleton_graphic.h"
#include "resources/effects/anime_curve.h"
#include "resources/effects/bloom.h"
#include "resources/effects/bloom_effect.h"
#include "resources/effects/camera_depth_script.h"
#include "resources/effects/character_util.h"
#include "resources/effects/color_blend.h"
#include "resources/effects/color_grading_effect.h"
#include "resources/effects/depth_texure_manager.h"
#include "resources/effects/render_white_flash.h"
#include "resources/effects/renderer_util.h"
#include "resources/effects/scene_filters.h"
#include "resources/effects/shader_filters.h"
#include "resources/effects/ui_blur.h"
#include "resources/effects/vignette.h"
#include "resources/effects/vj_uber.h"
#include "resources/loading/key_conversion.h"

namespace rail {

using namespace engine;

namespace {

// Bases come before the classes built on them here: PostProcessBase before its filters, and
// CustomImageEffectBase before VHSEffect. Keep that order when adding a filter.
void DescribeFilters(ClassRegistry& classes) {
    // The state fields are read-only to scripts, since the filters maintain them; ColorBlend, for
    // one, sets isSupported in CheckResources. The methods are bound once, on the base, yet a
    // virtual one still runs the override of the actual filter: Init on a ColorBlend reaches
    // ColorBlend::Init.
    classes.Add<PostProcessBase, CameraEffect>("PostProcessBase")
        .ReadOnlyField("Initialized", &PostProcessBase::Initialized)
        .ReadOnlyField("isSupported", &PostProcessBase::isSupported)
        .ReadOnlyField("passIndex", &PostProcessBase::passIndex)
        .Method("Init", &PostProcessBase::Init)
        .Method("CheckResources", &PostProcessBase::CheckResources)
        .Method("Clear", &PostProcessBase::Clear)
        .Method("Destroy", &PostProcessBase::Destroy)
        .Method("Enable", &PostProcessBase::Enable)
        .Method("SetPass", &PostProcessBase::SetPass)
        .Method("SetPropertyFloat", &PostProcessBase::SetPropertyFloat)
        .Method("SetPropertyVector", &PostProcessBase::SetPropertyVector)
        .Method("SetPropertyColor", &PostProcessBase::SetPropertyColor)
        .Method("SetPropertiesFromCA", &PostProcessBase::SetPropertiesFromCA);
    // This filter and the two after it add no members of their own; scripts control them through
    // what PostProcessBase registers.
    classes.Add<RadialBlur, PostProcessBase>("RadialBlur");
    classes.Add<ShockWave, PostProcessBase>("ShockWave");
    // Its layers have no field here. They arrive through the inherited SetPropertiesFromCA, and
    // Init clears them.
    classes.Add<ColorBlend, PostProcessBase>("ColorBlend");
    // A plain value type without a base, registered so that scripts can fill the blendDataList of
    // ColorBlendBG below.
    classes.Add<BlendLayer>("BlendLayer")
        .Field("type", &BlendLayer::type)
        .Field("hexadecimalRGB", &BlendLayer::hexadecimalRGB)
        .Field("isUpdown", &BlendLayer::isUpdown)
        .Field("gradient", &BlendLayer::gradient)
        .Field("range", &BlendLayer::range);
    // The component reads these fields only in OnEnable, where it builds its materials. A script
    // that changes a shader or a layer afterwards sees no difference until the component is
    // enabled again.
    classes.Add<ColorBlendBG, CameraEffect>("ColorBlendBG")
        .Field("normalShader", &ColorBlendBG::normalShader)
        .Field("multiplyShader", &ColorBlendBG::multiplyShader)
        .Field("overlayShader", &ColorBlendBG::overlayShader)
        .Field("blendDataList", &ColorBlendBG::blendDataList);
    // Based on Behaviour rather than CameraEffect, like VertexCounter and CameraDepthScript below.
    classes.Add<AnimeCurve, Behaviour>("AnimeCurve")
        .Field("shaderProgressCurve", &AnimeCurve::shaderProgressCurve)
        .Field("lineWidthCurve", &AnimeCurve::lineWidthCurve);
    classes.Add<Distortion, PostProcessBase>("Distortion");
    classes.Add<InvertColor, PostProcessBase>("InvertColor");
    // Separate from the "Vj.Bloom" class in DescribeParts: this one is a PostProcessBase filter
    // with its own set of fields.
    classes.Add<BloomEffect, PostProcessBase>("BloomEffect")
        .Field("bloomShader", &BloomEffect::bloomShader)
        .Field("intensity", &BloomEffect::intensity)
        .Field("iterations", &BloomEffect::iterations)
        .Field("threshold", &BloomEffect::threshold)
        .Field("softThreshold", &BloomEffect::softThreshold)
        .Field("debug", &BloomEffect::debug);
    classes.Add<CustomPostProcessing, CameraEffect>("CustomPostProcessing")
        .Field("spectralLut", &CustomPostProcessing::spectralLut)
        .Field("intensity", &CustomPostProcessing::intensity)
        .Field("fastMode", &CustomPostProcessing::fastMode)
        .Field("material", &CustomPostProcessing::material);
    classes.Add<SandPostEffect, CameraEffect>("SandPostEffect")
        .Field("mat", &SandPostEffect::mat)
        .Field("fogColorTexture", &SandPostEffect::fogColorTexture)
        .Field("fogNear", &SandPostEffect::fogNear)
        .Field("fogFar", &SandPostEffect::fogFar);
    // Registered as a property with a getter alone, which VHSEffect inherits through the next
    // statement.
    classes.Add<CustomImageEffectBase, CameraEffect>("CustomImageEffectBase")
        .Property("Material", &CustomImageEffectBase::Material);
    classes.Add<VHSEffect, CustomImageEffectBase>("VHSEffect").Field("ScanPower", &VHSEffect::ScanPower);
    classes.Add<VertexDensityPostProcessEffect, PostEffect>("VertexDensityPostProcessEffect")
        .Field("densityColor", &VertexDensityPostProcessEffect::densityColor);
    classes.Add<VertexCounter, Behaviour>("VertexCounter");
    classes.Add<CameraDepthScript, Behaviour>("CameraDepthScript");
    classes.Add<BlurBehaviour, CameraEffect>("BlurBehaviour")
        .Field("blurSize", &BlurBehaviour::blurSize)
        .Field("blurRTShaderPath", &BlurBehaviour::blurRTShaderPath)
        .Property("BlurRenderTexture", &BlurBehaviour::BlurRenderTexture);
}

// T must derive from Grading, because the curves are registered through pointers to Grading's
// members. Returning the builder for T, not for Grading, lets the caller go on with fields that
// only T has. The uber effect and ColorGradingEffect share this, so a curve added here appears in
// both.
template <class T>
ClassBuilder<T>& DescribeGrading(ClassBuilder<T>& builder) {
    return DescribeGradingLook(builder)
        .Field("hueVsHueCurve", &Grading::hueVsHueCurve)
        .Field("hueVsSatCurve", &Grading::hueVsSatCurve)
        .Field("satVsSatCurve", &Grading::satVsSatCurve)
        .Field("lumVsSatCurve", &Grading::lumVsSatCurve);
}

// Covers the uber effect and the manager whose textures it works with; the same looks as separate
// components are in DescribeParts.
void DescribeUber(ClassRegistry& classes) {
    // Instance is null until a manager has started and again once the current one is destroyed, so
    // scripts have to check it. CameraRenderTex is exposed through a getter that returns its own
    // shared reference, which gives scripts no way to replace the texture. SetTextureTemporary
    // isn't registered; scripts change the size through Refresh, which also updates the screen
    // metrics.
    classes.Add<DepthTexureManager, CameraEffect>("DepthTexureManager")
        .StaticProperty("Instance", &DepthTexureManager::Instance)
        .Property(
            "CameraRenderTex", +[](const DepthTexureManager& textures) { return textures.m_CameraRenderTex; })
        .Method("Init", &DepthTexureManager::Init)
        .Method("Refresh", &DepthTexureManager::Refresh);
    // Kept in a variable because the helpers below take the builder by non-const reference, which
    // a temporary can't bind to.
    auto uber = classes.Add<VJUBer, CameraEffect>("VjEffect.VJUBer");
    uber.Field("indexAntialiasing", &VJUBer::indexAntialiasing).Field("isEnableBLOOM", &VJUBer::isEnableBLOOM);
    DescribeBloomLook(uber);
    // Continues the chain on the builder that DescribeGrading returns. Unlike the plain fields,
    // `profile` is written through SetProfile, so an assignment from a script runs that method.
    DescribeGrading(uber)
        .Field("vig_intensity", &VJUBer::vig_intensity)
        .Field("smoothness", &VJUBer::smoothness)
        .Field("roundness", &VJUBer::roundness)
        .Field("rounded", &VJUBer::rounded)
        .Field("spectralLut", &VJUBer::spectralLut)
        .Field("ca_intensity", &VJUBer::ca_intensity)
        .Field("isEnableLD", &VJUBer::isEnableLD)
        .Field("ld_intensity", &VJUBer::ld_intensity)
        .Field("intensityX", &VJUBer::intensityX)
        .Field("intensityY", &VJUBer::intensityY)
        .Field("centerX", &VJUBer::centerX)
        .Field("centerY", &VJUBer::centerY)
        .Field("scale", &VJUBer::scale)
        .Field("_shader_bloom", &VJUBer::_shader_bloom)
        .Field("_shader_lutBaker", &VJUBer::_shader_lutBaker)
        .Field("_shader_cam", &VJUBer::_shader_cam)
        .StoredProperty("profile", &VJUBer::profile, &VJUBer::SetProfile)
        .Method("Refresh", &VJUBer::Refresh)
        .Method("Save", &VJUBer::Save);
}

// Registers bloom, grading and vignette as components of their own. The first two use the same
// helpers as the uber effect, which keeps their shared member names identical.
void DescribeParts(ClassRegistry& classes) {
    auto bloom = classes.Add<Bloom, CameraEffect>("Vj.Bloom");
    DescribeBloomLook(bloom)
        .Field("dirtTexture", &Bloom::dirtTexture)
        .Field("_shader_bloom", &Bloom::_shader_bloom)
        .Field("_shader_cam", &Bloom::_shader_cam);
    auto grading = classes.Add<ColorGradingEffect, CameraEffect>("Vj.ColorGradingEffect");
    // The component turns both shaders into materials in OnEnable, so one assigned later is used
    // only after the next enable.
    DescribeGrading(grading)
        .Field("postExposure", &ColorGradingEffect::postExposure)
        .Field("_shader", &ColorGradingEffect::_shader)
        .Field("_shader_lutBaker", &ColorGradingEffect::_shader_lutBaker)
        .Method("DirectCatchSpline", &ColorGradingEffect::DirectCatchSpline);
    auto vignette = classes.Add<Vignette, CameraEffect>("Vj.Vignette");
    DescribeVignetteLook(vignette).Field("_shader", &Vignette::_shader);
}

// Scripts pass the skeleton's component, in the world or on a canvas.
template <class Figure>
void DescribeSkinChanges(ClassBuilder<CharacterUtil>& builder) {
    using Skins = std::vector<CharacterUtil::CharacterSkinInfo>;
    // Figure needs nothing but a `player` member, which each wrapper passes on to CharacterUtil.
    // The function runs once per component type, so every name here is registered repeatedly:
    // ChangeSkin ends up with four overloads, from two component types times JSON or lists. They
    // differ only in their parameter types, so a new overload must stay distinct in those.
    builder
        .Static(
            "ChangeSpineSkin",
            +[](Figure& figure, const ResKey& gcKey, std::string_view skinJson, bool takeOn) {
                CharacterUtil::ChangeSpineSkin(figure.player, gcKey, skinJson, takeOn);
            })
        .Static(
            "ChangeSpineAttachment",
            +[](Figure& figure, const ResKey& gcKey, std::string_view attachmentsJson, bool takeOn) {
                CharacterUtil::ChangeSpineAttachment(figure.player, gcKey, attachmentsJson, takeOn);
            })
        .Static(
            "ChangeSkin",
            +[](Figure& figure, const ResKey& gcKey, std::string_view takeOnSkinJson,
                std::string_view takeOffSkinJson) {
                CharacterUtil::ChangeSkin(figure.player, gcKey, takeOnSkinJson, takeOffSkinJson);
            })
        .Static(
            "ChangeSkin", +[](Figure& figure, const ResKey& gcKey, const Skins& takeOn, const Skins& takeOff) {
                // The wrapper takes vectors because CharacterUtil's spans own nothing; the lists
                // have to outlive the call, and here they do.
                CharacterUtil::ChangeSkin(figure.player, gcKey, takeOn, takeOff);
            });
}

// Has no base class but does have a registered constructor without arguments, so scripts can
// create the object themselves and call OnUpdate like any other method.
void DescribeFlash(ClassRegistry& classes) {
    classes.Add<RenderWhiteFlash>("RenderWhiteFlash")
        .Constructor<>()
        .Property("isGlowing", &RenderWhiteFlash::isGlowing)
        .Method("Init", &RenderWhiteFlash::Init)
        .Method("Flash", &RenderWhiteFlash::Flash)
        .Method("OnUpdate", &RenderWhiteFlash::OnUpdate);
}

// The two description types are added before CharacterUtil, whose list overload of ChangeSkin
// takes CharacterSkinInfo. Their names carry the outer class as a prefix, matching the nesting in
// C++.
void DescribeSkins(ClassRegistry& classes) {
    using SkinInfo = CharacterUtil::CharacterSkinInfo;
    using AttachmentInfo = CharacterUtil::AttachmentInfo;
    classes.Add<SkinInfo>("CharacterUtil.CharacterSkinInfo")
        .Field("resPath", &SkinInfo::resPath)
        .Field("skinPath", &SkinInfo::skinPath);
    classes.Add<AttachmentInfo>("CharacterUtil.AttachmentInfo")
        .Field("resPath", &AttachmentInfo::resPath)
        .Field("targetSlotName", &AttachmentInfo::targetSlotName)
        .Field("targetAttachName", &AttachmentInfo::targetAttachName)
        .Field("replaceSlotName", &AttachmentInfo::replaceSlotName)
        .Field("replaceAttachName", &AttachmentInfo::replaceAttachName);
    auto util = classes.Add<CharacterUtil>("CharacterUtil");
    util.Static("GetSkeletonData", CharacterUtil::GetSkeletonData)
        .Static("GetTargetSkin", CharacterUtil::GetTargetSkin);
    // Both calls extend the same builder, so scripts use one CharacterUtil for skeletons in the
    // world and on a canvas.
    DescribeSkinChanges<SkeletonAnimation>(util);
    DescribeSkinChanges<SkeletonGraphic>(util);
}

}  // namespace

// A new group of effects needs its own call at the end of this function, since the helpers are
// local to this file and run from nowhere else.
void DescribeEffects(ClassRegistry& classes) {
    using R = RendererUtil;
    classes.Add<R>("RendererUtil")
        .Static("CalculateScaledArea", R::CalculateScaledArea)
        .Static("CalculateScreenArea", R::CalculateScreenArea)
        .Static("CalculateScreenPoints", R::CalculateScreenPoints)
        .Static("WorldToPoint", R::WorldToPoint)
        .Static("ProjectPointOntoNearPlane", R::ProjectPointOntoNearPlane)
        .Static("CalculateConvexHull", R::CalculateConvexHull)
        .Static("CalculatePolygonArea", R::CalculatePolygonArea)
        .Static("GetVisibleLOD", R::GetVisibleLOD, {nullptr})
        .Static("GetMaxLOD", R::GetMaxLOD)
        .Static("GetRelativeHeight", R::GetRelativeHeight)
        .Static("DistanceToRelativeHeight", R::DistanceToRelativeHeight)
        .Static("GetWorldSpaceSize", R::GetWorldSpaceSize)
        .Static("GetWorldSpaceScale", R::GetWorldSpaceScale);
    DescribeFilters(classes);
    DescribeUber(classes);
    DescribeParts(classes);
    DescribeFlash(classes);
    DescribeSkins(classes);
}

}  // namespace rail
