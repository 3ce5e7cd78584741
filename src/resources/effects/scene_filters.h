#pragma once

#include <string_view>

#include "engine/render/camera_effect.h"
#include "engine/render/material.h"
#include "engine/render/post_profile.h"

namespace rail {

// Chromatic aberration, with a material from the scene.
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

// Depth-based sandstorm fog.
class SandPostEffect final : public engine::CameraEffect {
public:
    Shared<engine::Material> mat;  // nothing is drawn if null
    Shared<engine::Texture> fogColorTexture;
    float fogNear = 0, fogFar = 0;

protected:
    void Awake() override;

private:
    void OnRenderImage(const Shared<engine::RenderTexture>& source,
                       const Shared<engine::RenderTexture>& destination) override;
};

// An image effect that uses a built-in shader named by the subclass.
class CustomImageEffectBase : public engine::CameraEffect {
public:
    virtual std::string_view ShaderName() const = 0;
    const Shared<engine::Material>& Material() const { return m_Material; }

protected:
    void Awake() override;

private:
    void OnRenderImage(const Shared<engine::RenderTexture>& source,
                       const Shared<engine::RenderTexture>& destination) override;
    virtual void UpdateMaterial() = 0;  // called before each render

    Shared<engine::Material> m_Material;
};

// Video tape scan lines.
class VHSEffect final : public CustomImageEffectBase {
public:
    std::string_view ShaderName() const override { return "CustomFilter/VHS"; }

    float ScanPower = 0;  // up to 1

private:
    void UpdateMaterial() override;
};

// A debug view for artists that colours areas by vertex density.
class VertexDensityPostProcessEffect final : public engine::PostEffect {
public:
    void Render(const Shared<engine::RenderTexture>& source, const Shared<engine::RenderTexture>& target) override;

    engine::Color densityColor = engine::Color::red;

private:
    Shared<engine::Material> _material;
};

// Marks the objects that the density view counts.
class VertexCounter final : public engine::Behaviour {};

}  // namespace rail
