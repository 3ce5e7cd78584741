/*
 * Makes cameras, the draw recorder, renderers, lights and the render settings known to the class
 * registry, so that scripts can reach them by name. DescribeRender is the entry point: it includes
 * the picture classes, which the members here refer to, and then runs one function per area. The
 * recorder and the settings are services, so their members are registered as static ones, and
 * scripts need no instance. The order of the calls within a helper matters where one class is the
 * base of another.
 */
#include "engine/render/render_classes.h"

#include "base/registry/class_builder.h"
#include "engine/render/camera.h"
#include "engine/render/camera_effect.h"
#include "engine/render/line_renderer.h"
#include "engine/render/lod_group.h"
#include "engine/render/mesh_renderer.h"
#include "engine/render/post_layer.h"
#include "engine/render/quality_settings.h"
#include "engine/render/recorder.h"
#include "engine/render/render_settings.h"
#include "engine/render/sorting_group.h"
#include "engine/render/sprite_renderer.h"
#include "engine/render/trail_renderer.h"
#include "engine/scene/transform.h"
#include "engine/time/service_members.h"

namespace rail::engine {

namespace {

void DescribeCamera(ClassRegistry& classes) {
    classes.AddEnumeration<ClearFlags>("Engine.ClearFlags", {{"Skybox", ClearFlags::Skybox},
                                                             {"SolidColor", ClearFlags::SolidColor},
                                                             {"Depth", ClearFlags::Depth},
                                                             {"Nothing", ClearFlags::Nothing}});
    // Most members are bound directly, so assigning them runs no Camera code, but aspect and
    // pixelRect go through getters and setters. The pixel width and height, like the static main,
    // current and allCameras, can only be read.
    classes.Add<Camera, Behaviour>("Engine.Camera")
        .StaticProperty("main", &Camera::Main)
        .StaticProperty("current", &Camera::Current)
        .StaticProperty("allCameras", &Camera::All)
        .Field("orthographic", &Camera::orthographic)
        .Field("fieldOfView", &Camera::fieldOfView)
        .Field("orthographicSize", &Camera::orthographicSize)
        .Field("nearClipPlane", &Camera::nearClipPlane)
        .Field("farClipPlane", &Camera::farClipPlane)
        .Field("depth", &Camera::depth)
        .Field("rect", &Camera::rect)
        .Field("clearFlags", &Camera::clearFlags)
        .Field("backgroundColor", &Camera::backgroundColor)
        .Field("cullingMask", &Camera::cullingMask)
        .Field("allowMSAA", &Camera::allowMSAA)
        .Field("targetTexture", &Camera::targetTexture)
        .Property("aspect", &Camera::Aspect, &Camera::SetAspect)
        .Property("pixelRect", &Camera::PixelRect, &Camera::SetPixelRect)
        .Property("pixelWidth", &Camera::PixelWidth)
        .Property("pixelHeight", &Camera::PixelHeight)
        .Method("WorldToScreenPoint", &Camera::WorldToScreenPoint)
        .Method("ScreenToWorldPoint", &Camera::ScreenToWorldPoint)
        .Method("WorldToViewportPoint", &Camera::WorldToViewportPoint)
        .Method("ViewportToWorldPoint", &Camera::ViewportToWorldPoint)
        .Method("ScreenToViewportPoint", &Camera::ScreenToViewportPoint)
        .Method("ViewportToScreenPoint", &Camera::ViewportToScreenPoint)
        .Method("ScreenPointToRay", &Camera::ScreenPointToRay)
        .Method("Render", &Camera::Render);
    // Has no members to offer, but must be there before PostLayer, which names it as its base.
    classes.Add<CameraEffect, Behaviour>("Engine.CameraEffect");
    // Scripts can choose the profile, but OnRenderImage is private and is not registered, so they
    // cannot run the layer directly.
    classes.Add<PostLayer, CameraEffect>("Engine.PostLayer").Field("profile", &PostLayer::profile);
}

void DescribeRecorder(ClassRegistry& classes) {
    // Lists all eleven kinds. A kind added to DrawKind needs an entry here too, or scripts have no
    // name for it.
    classes.AddEnumeration<DrawKind>("Engine.DrawKind", {{"Camera", DrawKind::Camera},
                                                         {"Blit", DrawKind::Blit},
                                                         {"FullScreen", DrawKind::FullScreen},
                                                         {"Mesh", DrawKind::Mesh},
                                                         {"SetGlobal", DrawKind::SetGlobal},
                                                         {"SetTarget", DrawKind::SetTarget},
                                                         {"Clear", DrawKind::Clear},
                                                         {"SetView", DrawKind::SetView},
                                                         {"SetViewport", DrawKind::SetViewport},
                                                         {"ImagePass", DrawKind::ImagePass},
                                                         {"Other", DrawKind::Other}});
    // The command's value is not registered, so for a SetGlobal a script can read which property
    // was set, but not what it was set to.
    classes.Add<DrawCommand>("Engine.DrawCommand")
        .Field("kind", &DrawCommand::kind)
        .Field("source", &DrawCommand::source)
        .Field("target", &DrawCommand::target)
        .Field("material", &DrawCommand::material)
        .Field("pass", &DrawCommand::pass)
        .Field("name", &DrawCommand::name);
    // These wrap member functions of the service as static ones. The usual order is Start, draw,
    // Stop, Take. Take moves the commands out, so a second call right after it returns an empty
    // list. It does not end the recording, and Start does not clear commands left from an earlier
    // one.
    classes.Add<Recorder>("Engine.Recorder")
        .Static("Start", callService<&Recorder::Start>)
        .Static("Stop", callService<&Recorder::Stop>)
        .Static("Take", callService<&Recorder::Take>);
}

// Renderer comes first as the shared base, so the classes below list only what they add to its
// materials, shadows, sorting and bounds.
void DescribeRenderers(ClassRegistry& classes) {
    classes.AddEnumeration<ShadowCasting>("Engine.ShadowCasting", {{"Off", ShadowCasting::Off},
                                                                   {"On", ShadowCasting::On},
                                                                   {"TwoSided", ShadowCasting::TwoSided},
                                                                   {"ShadowsOnly", ShadowCasting::ShadowsOnly}});
    // Several script names differ from the C++ ones: GetMaterial calls OwnMaterial,
    // forceRenderingOff is forceOff, and sortingLayerID is sortingLayer. Scripts depend on the
    // strings, so keep those when renaming a member.
    classes.Add<Renderer, Behaviour>("Engine.Renderer")
        .Field("sharedMaterials", &Renderer::sharedMaterials)
        .Property("sharedMaterial", &Renderer::SharedMaterial, &Renderer::SetSharedMaterial)
        .Method("GetMaterial", &Renderer::OwnMaterial)
        .Field("shadowCastingMode", &Renderer::shadowCasting)
        .Field("receiveShadows", &Renderer::receiveShadows)
        .Field("forceRenderingOff", &Renderer::forceOff)
        .Field("sortingLayerID", &Renderer::sortingLayer)
        .Field("sortingOrder", &Renderer::sortingOrder)
        .Property("bounds", &Renderer::GetBounds);
    // The mesh of a MeshRenderer is set here, on a separate component, whereas SkinnedMeshRenderer
    // has a sharedMesh of its own. MeshFilter derives from Component rather than Behaviour.
    classes.Add<MeshFilter, Component>("Engine.MeshFilter").Field("sharedMesh", &MeshFilter::sharedMesh);
    classes.Add<MeshRenderer, Renderer>("Engine.MeshRenderer").Field("subMeshStart", &MeshRenderer::subMeshStart);
    classes.Add<SkinnedMeshRenderer, Renderer>("Engine.SkinnedMeshRenderer")
        .Field("sharedMesh", &SkinnedMeshRenderer::sharedMesh)
        .Field("rootBone", &SkinnedMeshRenderer::rootBone)
        .Field("bones", &SkinnedMeshRenderer::bones);
    classes.Add<SpriteRenderer, Renderer>("Engine.SpriteRenderer")
        .Field("sprite", &SpriteRenderer::sprite)
        .Field("color", &SpriteRenderer::color)
        .Field("size", &SpriteRenderer::size)
        .Field("flipX", &SpriteRenderer::flipX)
        .Field("flipY", &SpriteRenderer::flipY);
    // Holds the width and colour members that trails and lines have in common, so it has to
    // precede both.
    classes.Add<RibbonRenderer, Renderer>("Engine.RibbonRenderer")
        .Field("widthMultiplier", &RibbonRenderer::widthMultiplier)
        .Field("widthCurve", &RibbonRenderer::widthCurve)
        .Field("startColor", &RibbonRenderer::startColor)
        .Field("endColor", &RibbonRenderer::endColor);
    // The count has no setter, unlike that of LineRenderer: a script can empty a trail with Clear,
    // but cannot resize it.
    classes.Add<TrailRenderer, RibbonRenderer>("Engine.TrailRenderer")
        .Field("time", &TrailRenderer::time)
        .Property("positionCount", &TrailRenderer::PositionCount)
        .Method("Clear", &TrailRenderer::Clear);
    // Points can be replaced as a whole list through positions or one at a time through
    // SetPosition. The first writes the member directly, and the second goes through the class.
    classes.Add<LineRenderer, RibbonRenderer>("Engine.LineRenderer")
        .Field("positions", &LineRenderer::positions)
        .Field("useWorldSpace", &LineRenderer::useWorldSpace)
        .Property("positionCount", &LineRenderer::PositionCount, &LineRenderer::SetPositionCount)
        .Method("GetPosition", &LineRenderer::GetPosition)
        .Method("SetPosition", &LineRenderer::SetPosition);
    // Uses the same two script names as Renderer, although the class does not derive from it.
    classes.Add<SortingGroup, Behaviour>("Engine.SortingGroup")
        .Field("sortingLayerID", &SortingGroup::sortingLayer)
        .Field("sortingOrder", &SortingGroup::sortingOrder);
    // A nested type under a dotted name, added before LODGroup because the levels field there is
    // made of these.
    classes.Add<LODGroup::Level>("Engine.LODGroup.Level")
        .Field("height", &LODGroup::Level::height)
        .Field("renderers", &LODGroup::Level::renderers);
    classes.Add<LODGroup, Behaviour>("Engine.LODGroup")
        .Field("levels", &LODGroup::levels)
        .Field("localReferencePoint", &LODGroup::localReferencePoint)
        .Field("size", &LODGroup::size);
}

// Registers one field of a service as a static property. The member pointer is a template
// argument, so each field gets its own pair of read and write functions with nothing to capture.
// For example, Setting<&RenderSettings::fog>(render, "fog") lets scripts read and assign
// Engine.RenderSettings.fog. The builder parameter is generic because the two settings classes
// have different builder types.
template <auto field>
void Setting(auto& builder, std::string_view name) {
    builder.StaticProperty(name, readService<field>, writeService<field>);
}

void DescribeSettings(ClassRegistry& classes) {
    classes.AddEnumeration<AmbientMode>("Engine.AmbientMode", {{"Skybox", AmbientMode::Skybox},
                                                               {"Trilight", AmbientMode::Trilight},
                                                               {"Flat", AmbientMode::Flat},
                                                               {"Custom", AmbientMode::Custom}});
    classes.AddEnumeration<FogMode>("Engine.FogMode", {{"Linear", FogMode::Linear},
                                                       {"Exponential", FogMode::Exponential},
                                                       {"ExponentialSquared", FogMode::ExponentialSquared}});
    // The builder needs a name, because Setting takes it by a non-const reference, which cannot
    // bind to a temporary.
    auto render = classes.Add<RenderSettings>("Engine.RenderSettings");
    Setting<&RenderSettings::ambientMode>(render, "ambientMode");
    Setting<&RenderSettings::ambientSkyColor>(render, "ambientSkyColor");
    Setting<&RenderSettings::ambientEquatorColor>(render, "ambientEquatorColor");
    Setting<&RenderSettings::ambientGroundColor>(render, "ambientGroundColor");
    Setting<&RenderSettings::ambientLight>(render, "ambientLight");
    Setting<&RenderSettings::ambientIntensity>(render, "ambientIntensity");
    Setting<&RenderSettings::fog>(render, "fog");
    Setting<&RenderSettings::fogMode>(render, "fogMode");
    Setting<&RenderSettings::fogColor>(render, "fogColor");
    Setting<&RenderSettings::fogDensity>(render, "fogDensity");
    Setting<&RenderSettings::fogStartDistance>(render, "fogStartDistance");
    Setting<&RenderSettings::fogEndDistance>(render, "fogEndDistance");
    Setting<&RenderSettings::skybox>(render, "skybox");

    // The fields shadows, shadowProjection and shadowResolution are not registered, and neither
    // are their enumerations, so through this class scripts can change the distance and the number
    // of cascades but not the kind of shadows. A new option in QualitySettings stays invisible to
    // scripts until it gets a line here.
    auto quality = classes.Add<QualitySettings>("Engine.QualitySettings");
    Setting<&QualitySettings::shadowDistance>(quality, "shadowDistance");
    Setting<&QualitySettings::shadowCascades>(quality, "shadowCascades");
    Setting<&QualitySettings::textureMipmapLimit>(quality, "textureMipmapLimit");
    Setting<&QualitySettings::vSyncCount>(quality, "vSyncCount");
    Setting<&QualitySettings::lodBias>(quality, "lodBias");
    Setting<&QualitySettings::antiAliasing>(quality, "antiAliasing");
}

}  // namespace

void DescribeRender(ClassRegistry& classes) {
    // Comes first because the classes below build on the picture classes: PostLayer holds a
    // PostProfile, MeshFilter a mesh, and DrawCommand textures and a material. The asset
    // descriptions follow from it, since DescribePictures includes them.
    classes.Include(DescribePictures);
    DescribeCamera(classes);
    DescribeRecorder(classes);
    DescribeRenderers(classes);
    DescribeLights(classes);
    DescribeSettings(classes);
}

}  // namespace rail::engine
