#pragma once

#include <string_view>

#include "engine/render/camera_effect.h"
#include "engine/render/material.h"
#include "engine/render/post_profile.h"

namespace rail {

// Colours part towards the image's edges. The material comes from the scene.
class CustomPostProcessing final : public engine::CameraEffect {
public:
    Shared<engine::Texture> spectralLut;
    float intensity = 0;
    bool fastMode = false;
    Shared<engine::Material> material;

private:
    void OnRenderImage(const Shared<engine::RenderTexture>& source,
                       const Shared<engine::RenderTexture>& destination) override;
};

// Fog of blown sand, by depth.
class SandPostEffect final : public engine::CameraEffect {
public:
    Shared<engine::Material> mat;  // without it nothing is drawn
    Shared<engine::Texture> fogColorTexture;
    float fogNear = 0, fogFar = 0;

protected:
    void Awake() override;

private:
    void OnRenderImage(const Shared<engine::RenderTexture>& source,
                       const Shared<engine::RenderTexture>& destination) override;
};

// Draws through a shader of the build that the subclass names.
class CustomImageEffectBase : public engine::CameraEffect {
public:
    virtual std::string_view ShaderName() const = 0;
    const Shared<engine::Material>& Material() const { return m_Material; }

protected:
    void Awake() override;

private:
    void OnRenderImage(const Shared<engine::RenderTexture>& source,
                       const Shared<engine::RenderTexture>& destination) override;
    virtual void UpdateMaterial() = 0;  // before each image

    Shared<engine::Material> m_Material;
};

// The lines of an old video tape.
class VHSEffect final : public CustomImageEffectBase {
public:
    std::string_view ShaderName() const override { return "CustomFilter/VHS"; }

    float ScanPower = 0;  // up to 1

private:
    void UpdateMaterial() override;
};

// For artists: the more vertices a place has, the stronger its colour.
class VertexDensityPostProcessEffect final : public engine::PostEffect {
public:
    void Render(const Shared<engine::RenderTexture>& source, const Shared<engine::RenderTexture>& target) override;

    engine::Color densityColor = engine::Color::red;

private:
    Shared<engine::Material> _material;
};

// Marks what that view counts.
class VertexCounter final : public engine::Behaviour {};

}  // namespace rail
