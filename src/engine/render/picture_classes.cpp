/*
 * Makes textures, sprites, shaders, materials, meshes and post-processing settings known to the
 * class registry, so that scripts can reach them by name. DescribePictures is the entry point: it
 * includes the asset descriptions, then runs three helpers that share nothing but the registry.
 * Within the helpers a base class is added before the classes that derive from it, such as Texture
 * before Texture2D. The Convert specialisation at the top supports the material methods, whose
 * shader properties may arrive as text or as a number.
 */
#include "base/registry/class_builder.h"
#include "engine/assets/assets_classes.h"
#include "engine/render/graphics.h"
#include "engine/render/look_members.h"
#include "engine/render/mesh.h"
#include "engine/render/render_classes.h"
#include "engine/render/sprite.h"

namespace rail {

// Scripts pass a shader property by id or by name.
template <>
struct Convert<engine::ShaderProperty> {
    // The declared kind is the number, although Unbox also takes text. Box hands out the id, so a
    // property that came in by name goes back to a script as a number.
    static constexpr ValueKind kind = ValueKind::Int32;
    static Value Box(engine::ShaderProperty property) { return property.id; }
    // Both returns rely on implicit conversions to ShaderProperty: text is converted from its
    // string view, and any other value is first read as an int and then taken as the id.
    static engine::ShaderProperty Unbox(const Value& value) {
        if (value.Kind() == ValueKind::Text) return convert::TextOf(value).View();
        return ToNumber<int>(value);
    }
    // Text needs its own case because kind says Int32, and NumberFit grades a value against that
    // kind. Keep this in step with Unbox: whatever is reported as a fit here must be readable
    // there.
    static Fit Matches(const Value& value) {
        return value.Kind() == ValueKind::Text ? Fit::Exact : convert::NumberFit(kind, value);
    }
};

}  // namespace rail

namespace rail::engine {

namespace {

// The strings are the names scripts use and may differ from the C++ members, as with anisoLevel
// and anisotropy. Renaming a member is harmless to scripts, but changing a string is not.
void DescribeTextures(ClassRegistry& classes) {
    classes.AddEnumeration<FilterMode>(
        "Engine.FilterMode",
        {{"Point", FilterMode::Point}, {"Bilinear", FilterMode::Bilinear}, {"Trilinear", FilterMode::Trilinear}});
    classes.AddEnumeration<WrapMode>("Engine.WrapMode", {{"Repeat", WrapMode::Repeat},
                                                         {"Clamp", WrapMode::Clamp},
                                                         {"Mirror", WrapMode::Mirror},
                                                         {"MirrorOnce", WrapMode::MirrorOnce}});
    classes.Add<Texture, Asset>("Engine.Texture")
        .Property("width", &Texture::Width)
        .Property("height", &Texture::Height)
        .Field("filterMode", &Texture::filterMode)
        .Field("wrapMode", &Texture::wrapMode)
        .Field("anisoLevel", &Texture::anisotropy)
        .Field("hideFlags", &Texture::hideFlags);
    // The lambda around SetPixels fixes the signature to a single list of colours. The leading
    // plus turns a lambda into a plain function pointer, whose parameter types a template can
    // deduce.
    classes.Add<Texture2D, Texture>("Engine.Texture2D")
        .Constructor(+[](int width, int height) { return MakeShared<Texture2D>(width, height); })
        .StaticProperty("whiteTexture", &Texture2D::White)
        .Method("GetPixel", &Texture2D::GetPixel)
        .Method("GetPixelBilinear", &Texture2D::GetPixelBilinear)
        .Method("SetPixel", &Texture2D::SetPixel)
        .Method("GetPixels", &Texture2D::GetPixels)
        .Method(
            "SetPixels", +[](Texture2D& texture, const std::vector<Color>& pixels) { texture.SetPixels(pixels); })
        .Method("Apply", &Texture2D::Apply);
    // The {0} after a function is the default for its last argument, so a script that gives only
    // 256 and 128 gets depthBits 0.
    classes.Add<RenderTexture, Texture>("Engine.RenderTexture")
        .Constructor(
            +[](int width, int height, int depth) {
                // Only three members are named, so the rest of the description keeps its defaults.
                return MakeShared<RenderTexture>(
                    TargetDescription{.width = width, .height = height, .depthBits = depth});
            },
            {0})
        .Static("GetTemporary",
                +[](int width, int height, int depth) {
                    // A target obtained here is meant to be handed back through ReleaseTemporary,
                    // as PostLayer does with its intermediate images.
                    return RenderTexture::GetTemporary({.width = width, .height = height, .depthBits = depth});
                },
                {0})
        .Static("ReleaseTemporary", &RenderTexture::ReleaseTemporary)
        .Method("Create", &RenderTexture::Create)
        .Method("Release", &RenderTexture::Release)
        .Method("IsCreated", &RenderTexture::IsCreated);
    // The two values in braces are defaults for the last two arguments, so the float is 100 when a
    // script leaves it out.
    classes.Add<Sprite, Asset>("Engine.Sprite")
        .Constructor<Shared<Texture2D>, Rect, Vector2, float>({Value(), 100.0f})
        .Field("texture", &Sprite::texture)
        .Field("rect", &Sprite::rect)
        .Field("pivot", &Sprite::pivot)
        .Field("pixelsPerUnit", &Sprite::pixelsPerUnit)
        .Field("border", &Sprite::border)
        .Property("bounds", &Sprite::GetBounds);
}

void DescribeMaterials(ClassRegistry& classes) {
    classes.Add<Shader, Asset>("Engine.Shader")
        .Field("passCount", &Shader::passCount)
        .Field("renderQueue", &Shader::renderQueue)
        .Field("properties", &Shader::properties)
        .Static("Find", &Shader::Find)
        .Static("PropertyToID", &Shader::PropertyToID);
    // A script can build a material from a shader or from another material. The second form
    // copies, which is also how Recorder::Add keeps the values a material had when it was drawn.
    // The properties floats, vectors and textures read or replace all values of one type at once,
    // whereas the Set and Get methods handle a single shader property.
    classes.Add<Material, Asset>("Engine.Material")
        .Constructor<Shader*>()
        .Constructor(+[](const Material& original) { return MakeShared<Material>(original); })
        .StoredProperty("shader", &Material::GetShader, &Material::SetShader)
        .Property("mainTexture", &Material::MainTexture, &Material::SetMainTexture)
        .Property("color", &Material::MainColor, &Material::SetMainColor)
        .Field("renderQueue", &Material::renderQueue)
        .Field("hideFlags", &Material::hideFlags)
        .StoredProperty("floats", &Material::All<float>, &Material::SetAll<float>)
        .StoredProperty("vectors", &Material::All<Vector4>, &Material::SetAll<Vector4>)
        .StoredProperty("textures", &Material::All<Shared<Texture>>, &Material::SetAll<Shared<Texture>>)
        .Method("HasProperty", &Material::Has)
        .Method("SetFloat", &Material::SetFloat)
        .Method("SetInt", &Material::SetInt)
        .Method("SetVector", &Material::SetVector)
        .Method("SetColor", &Material::SetColor)
        .Method("SetTexture", &Material::SetTexture)
        .Method("GetFloat", &Material::GetFloat)
        .Method("GetInt", &Material::GetInt)
        .Method("GetVector", &Material::GetVector)
        .Method("GetColor", &Material::GetColor)
        .Method("GetTexture", &Material::GetTexture)
        .Method("EnableKeyword", &Material::EnableKeyword)
        .Method("DisableKeyword", &Material::DisableKeyword)
        .Method("IsKeywordEnabled", &Material::IsKeywordEnabled);
    // Vertices and bounds go through a getter and a setter, while normals, uv, colors, bones and
    // subMeshes are bound straight to the members, so assigning those runs no Mesh code. The
    // vertex count has no setter.
    classes.Add<Mesh, Asset>("Engine.Mesh")
        .Constructor<>()
        .StoredProperty("vertices", &Mesh::Vertices, &Mesh::SetVertices)
        .StoredProperty("bounds", &Mesh::GetBounds, &Mesh::SetBounds)
        .Property("vertexCount", &Mesh::VertexCount)
        .Field("normals", &Mesh::normals)
        .Field("uv", &Mesh::uv)
        .Field("colors", &Mesh::colors)
        .Field("bones", &Mesh::bones)
        .Field("subMeshes", &Mesh::subMeshes)
        .Method("RecalculateBounds", &Mesh::RecalculateBounds)
        .Method("Clear", &Mesh::Clear);
}

// Adds the parts before the whole: the curve and the settings classes come first, and PostProfile,
// which points to them, comes last.
void DescribeLooks(ClassRegistry& classes) {
    classes.Add<GradingCurve>("Engine.GradingCurve")
        .Field("curve", &GradingCurve::curve)
        .Field("zeroValue", &GradingCurve::zeroValue)
        .Field("loop", &GradingCurve::loop);
    // The builder is kept in a variable so that DescribeBloomLook can add the members inherited
    // from BloomLook. Its result continues the chain with dirtTexture, which BloomSettings
    // declares itself.
    auto bloom = classes.Add<BloomSettings>("Engine.BloomSettings");
    DescribeBloomLook(bloom).Field("dirtTexture", &BloomSettings::dirtTexture);
    // The same pattern as for bloom: postExposure is declared outside GradingLook, so it is added
    // separately.
    auto grading = classes.Add<ColorGradingSettings>("Engine.ColorGradingSettings");
    DescribeGradingLook(grading).Field("postExposure", &ColorGradingSettings::postExposure);
    // VignetteSettings declares nothing beyond VignetteLook, so no further field follows.
    auto vignette = classes.Add<VignetteSettings>("Engine.VignetteSettings");
    DescribeVignetteLook(vignette);
    classes.Add<ChromaticAberrationSettings>("Engine.ChromaticAberrationSettings")
        .Field("intensity", &ChromaticAberrationSettings::intensity)
        .Field("fastMode", &ChromaticAberrationSettings::fastMode)
        .Field("spectralLut", &ChromaticAberrationSettings::spectralLut);
    classes.Add<LensDistortionSettings>("Engine.LensDistortionSettings")
        .Field("intensity", &LensDistortionSettings::intensity)
        .Field("intensityX", &LensDistortionSettings::intensityX)
        .Field("intensityY", &LensDistortionSettings::intensityY)
        .Field("centerX", &LensDistortionSettings::centerX)
        .Field("centerY", &LensDistortionSettings::centerY)
        .Field("scale", &LensDistortionSettings::scale);
    // PostEffect is abstract and has no settings of its own. It is registered as the element type
    // of PostProfile's effects and as a base for concrete effects.
    classes.Add<PostEffect>("Engine.PostEffect");
    // The five settings are pointers, and null means that the profile leaves that effect alone.
    // The effects list is different: its order is the order in which PostLayer runs it.
    classes.Add<PostProfile, Asset>("Engine.PostProfile")
        .Field("bloom", &PostProfile::bloom)
        .Field("colorGrading", &PostProfile::colorGrading)
        .Field("vignette", &PostProfile::vignette)
        .Field("chromaticAberration", &PostProfile::chromaticAberration)
        .Field("lensDistortion", &PostProfile::lensDistortion)
        .Field("effects", &PostProfile::effects);
}

}  // namespace

void DescribePictures(ClassRegistry& classes) {
    // The asset descriptions come first because Texture, Sprite, Shader, Material, Mesh and
    // PostProfile name Asset as their base.
    classes.Include(DescribeAssets);
    DescribeTextures(classes);
    DescribeMaterials(classes);
    DescribeLooks(classes);
}

}  // namespace rail::engine
