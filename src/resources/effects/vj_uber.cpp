/*
 * Combines a camera's post effects so that most of them cost a single final pass. OnEnable builds
 * the materials and loads the values from the profile. Each frame, OnPreCull lets the selected
 * antialiasing shift the camera, and OnRenderImage runs that antialiasing into a temporary image,
 * prepares the bloom and the grading strip, sets the parameters on the uber material and draws
 * once to the destination. Antialiasing objects are created on first use and last until OnDestroy,
 * while the strip and the bloom material go in OnDisable.
 */
#include "resources/effects/vj_uber.h"

#include <cmath>

#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "engine/render/camera.h"
#include "engine/render/graphics.h"
#include "engine/scene/game_object.h"
#include "resources/effects/chromatic_aberration.h"
#include "resources/effects/depth_texure_manager.h"
#include "resources/effects/effect_material.h"
#include "resources/effects/local_shader_ids.h"
#include "resources/effects/smaa.h"
#include "resources/effects/taa.h"
#include "resources/effects/vignette.h"

namespace rail {

using namespace engine;

namespace {

const ShaderProperty bloomKeyword("BLOOM"), distortKeyword("DISTORT");

void SetKeyword(Material& material, ShaderProperty keyword, bool isOn) {
    if (isOn) {
        material.EnableKeyword(keyword);
    } else {
        material.DisableKeyword(keyword);
    }
}

}  // namespace

VJUBer::VJUBer() : Grading("VJUBer InternalCurvesTexture") {}
VJUBer::~VJUBer() = default;

// Replaces the values set on this effect by hand with those of the new profile. A null profile
// leaves them as they are.
void VJUBer::SetProfile(const Shared<PostProfile>& profile) {
    _profile = profile;
    Refresh();
}

// Calls `copy` with the profile's field and this effect's, for every value they share.
template <class Copy>
void VJUBer::EachValue(const Copy& copy) {
    if (!_profile) return;
    const PostProfile& from = *_profile;
    // A section that the profile lacks is skipped, so the values on both sides stay untouched. The
    // casts narrow both sides to the shared look, so the assignment leaves the rest of each object
    // alone.
    if (from.bloom) copy(static_cast<BloomLook&>(*from.bloom), static_cast<BloomLook&>(*this));
    if (from.colorGrading) {
        copy(static_cast<GradingLook&>(*from.colorGrading), static_cast<GradingLook&>(*this));
        DirectCatchSpline();
    }
    if (from.vignette) {
        copy(from.vignette->intensity, vig_intensity);
        copy(from.vignette->smoothness, smoothness);
        copy(from.vignette->roundness, roundness);
        copy(from.vignette->rounded, rounded);
    }
    if (from.chromaticAberration) copy(from.chromaticAberration->intensity, ca_intensity);
    if (from.lensDistortion) {
        copy(from.lensDistortion->intensity, ld_intensity);
        copy(from.lensDistortion->intensityX, intensityX);
        copy(from.lensDistortion->intensityY, intensityY);
        copy(from.lensDistortion->centerX, centerX);
        copy(from.lensDistortion->centerY, centerY);
        copy(from.lensDistortion->scale, scale);
    }
}

void VJUBer::Refresh() {
    HOT_PATCH(VJUBer, Refresh);
    // Refresh and Save differ just in the direction of the assignment, so a value added to
    // EachValue is both loaded and saved.
    EachValue([](const auto& theirs, auto& own) { own = theirs; });
}

void VJUBer::Save() {
    HOT_PATCH(VJUBer, Save);
    // Writes into the shared profile object itself, so others that hold it see the new values.
    EachValue([](auto& theirs, const auto& own) { theirs = own; });
}

void VJUBer::OnEnable() {
    _mat_bloom = MakeEffectMaterial(_shader_bloom, "Hidden/Vj/Bloom");
    _mat_lutBaker = MakeEffectMaterial(_shader_lutBaker, "Hidden/Vj/Lut2DBaker");
    _mat_uber = MakeEffectMaterial(_shader_cam, "Hidden/Vj/UBer");
    isCatch = false;
    _contextCamera = GetComponent<Camera>();
    _depthTexManager = GetComponent<DepthTexureManager>();
    if (_depthTexManager) _depthTexManager->useVJUber = true;
    // Reloads the profile on every enabling, which discards values changed since without Save.
    Refresh();
}

void VJUBer::OnDisable() {
    if (_depthTexManager) _depthTexManager->useVJUber = false;
    // Nulls the strip as well as releasing it, so that SetGrading allocates a new one after the
    // next enabling.
    RenderTexture::ReleaseTemporary(std::exchange(m_InternalLdrLut, nullptr));
    m_Pyramid.Clean();
    _mat_bloom = nullptr;
}

void VJUBer::OnDestroy() {
    for (auto& mode : _antialiasingList) {
        if (mode != nullptr) mode->Destroy();
        mode = nullptr;
    }
}

std::unique_ptr<AntialiasingBase>* VJUBer::AntialiasingSlot() {
    // Index 0 means no antialiasing. Testing for a positive index also rejects negative ones,
    // which the cast below would turn into huge numbers.
    const bool isOn = GameSetting::Instance().isAntialiasingOn && indexAntialiasing > 0;
    const auto index = static_cast<std::size_t>(indexAntialiasing);
    return isOn && index < _antialiasingList.size() ? &_antialiasingList[index] : nullptr;
}

AntialiasingBase* VJUBer::SetupAntialiasing() {
    HOT_PATCH(VJUBer, SetupAntialiasing);
    auto* const slot = AntialiasingSlot();
    // Returns null when nothing is selected, or the existing object, which keeps its history when
    // the selection switches away and back.
    if (slot == nullptr || *slot != nullptr) return slot == nullptr ? nullptr : slot->get();
    if (indexAntialiasing == 2) {
        *slot = std::make_unique<TAA>();
    } else {
        *slot = std::make_unique<SMAA>();
    }
    (*slot)->Init();
    return slot->get();
}

void VJUBer::OnPreCull() {
    const auto* const slot = AntialiasingSlot();
    // The object is created later, in OnRenderImage, so the first frame after a mode is first
    // selected is rendered without a shift.
    if (slot != nullptr && *slot != nullptr) (*slot)->OnPreCull(*_contextCamera);
    Graphics::Get().SetGlobal(LocalShaderIDs::RenderViewportScaleFactor, 1.0f);
}

void VJUBer::OnRenderImage(const Shared<RenderTexture>& source, const Shared<RenderTexture>& destination) {
    HOT_PATCH(VJUBer, OnRenderImage, source, destination);
    const bool isRedirected = _depthTexManager && _depthTexManager->m_CameraRenderTex;
    // When the depth manager has its own camera texture, the picture is read from there instead of
    // from the source.
    const Shared<RenderTexture>& seen = isRedirected ? _depthTexManager->m_CameraRenderTex : source;
    if (!seen) return;

    Shared<RenderTexture> image = seen;
    AntialiasingBase* const antialiasing = SetupAntialiasing();
    if (antialiasing != nullptr) {
        // Antialiasing needs a target of its own, as the final pass reads its result. Without it,
        // image is just another reference to the input.
        image = RenderTexture::GetTemporary(
            {.width = seen->Width(), .height = seen->Height(), .format = TextureFormat::RGB111110Float});
        antialiasing->OnRenderImage(*_contextCamera, seen, image);
    }

    SetChromaticAberration(*_mat_uber, ca_intensity, spectralLut);
    SetBloom(image);
    SetGrading();
    _mat_uber->SetVector(LocalShaderIDs::Vignette_Settings,
                         VignetteSettingsOf({vig_intensity, smoothness, roundness, rounded}));
    SetLensDistortion();
    Graphics::Get().Blit(image, destination, _mat_uber, 0);

    // Comes after the final draw, since the uber material still reads the bloom result there.
    m_Pyramid.Clean();
    // Released just when it was taken here; otherwise image is the input, which this method
    // doesn't own.
    if (antialiasing != nullptr) RenderTexture::ReleaseTemporary(image);
}

void VJUBer::SetBloom(const Shared<RenderTexture>& image) {
    SetKeyword(*_mat_uber, bloomKeyword, isEnableBLOOM);
    // The keyword is switched off first, so the uber shader doesn't go on using bloom from an
    // earlier frame.
    if (!isEnableBLOOM) return;
    _mat_bloom->SetTexture(LocalShaderIDs::AutoExposureTex, Texture2D::White());
    m_Pyramid.Draw(*this, _mat_bloom, image, *_mat_uber);
}

void VJUBer::SetGrading() {
    // The strip is allocated and set up once per enabling, and Bake then gets the same texture
    // each frame.
    if (!m_InternalLdrLut) {
        m_InternalLdrLut = RenderTexture::GetTemporary(StripDescription());
        SetUpStrip(*m_InternalLdrLut);
    }
    Bake(_mat_lutBaker, m_InternalLdrLut);
    UseStrip(*_mat_uber, m_InternalLdrLut);
}

void VJUBer::SetLensDistortion() {
    // An angle that grows with the strength: 50 gives 80 degrees, about 1.40 radians, and sigma 2
    // * tan(40 degrees), about 1.68. The lower bound keeps the angle above zero for the division
    // below, and the cap of 160 keeps the tangent finite.
    const float theta = std::min(160.0f, std::max(std::abs(ld_intensity), 1.0f) * 1.6f) * degreesToRadians;
    const float sigma = 2 * Tan(theta / 2);
    // Replaces exactly zero with a tiny amount, so the shader doesn't receive 0.
    const float amount = ld_intensity == 0 ? 0.01f : ld_intensity;
    SetKeyword(*_mat_uber, distortKeyword, isEnableLD);
    _mat_uber->SetVector(LocalShaderIDs::Distortion_CenterScale,
                         {centerX, centerY, std::max(intensityX, 0.0001f), std::max(intensityY, 0.0001f)});
    // The sign of the amount picks the form of the angle: 50 passes about 1.40, and -50 passes its
    // reciprocal, about 0.72.
    _mat_uber->SetVector(LocalShaderIDs::Distortion_Amount,
                         {amount >= 0 ? theta : 1 / theta, sigma, 1 / scale, amount});
}

}  // namespace rail
