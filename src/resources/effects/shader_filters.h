#pragma once

#include <algorithm>

#include "resources/effects/post_process_base.h"

namespace rail {

// Renders the image through one shader. The image passes through unchanged until the shader is loaded.
class ShaderFilter : public PostProcessBase {
public:
    void Init() override;
    bool CheckResources() override;
    void Destroy() override;

    const Shared<engine::Material>& material() const { return _mat; }  // null without its shader

protected:
    explicit ShaderFilter(std::string_view shaderResUrl) : _shaderResUrl(shaderResUrl) {}

    Shared<engine::Material> _mat;

private:
    virtual int Pass() const { return -1; }  // -1: all passes
    void OnRenderImage(const Shared<engine::RenderTexture>& source,
                       const Shared<engine::RenderTexture>& destination) override;

    const std::string_view _shaderResUrl;
};

// Properties: "_Strength" and "_SampleCount".
class RadialBlur final : public ShaderFilter {
public:
    RadialBlur() : ShaderFilter("Shader/PostProcessing/Blur/RadialBlur") {}
    void SetPropertyFloat(std::string_view key, float value) override;
};

// A ring that distorts the picture. Properties: "_WaveParams", "_Centre", "_Force", "_Shape" and "_DeltaTime".
class ShockWave final : public ShaderFilter {
public:
    ShockWave() : ShaderFilter("Shader/PostProcessing/ShockWave") {}
    void SetPropertyFloat(std::string_view key, float value) override;
    void SetPropertyVector(std::string_view key, const engine::Vector4& value) override;
    void SetPropertyColor(std::string_view key, const engine::Color& color) override;

private:
    int Pass() const override { return std::max(passIndex, -1); }
};

// Heat haze and storm distortion.
class Distortion final : public ShaderFilter {
public:
    Distortion() : ShaderFilter("Shader/PostProcessing/Distortion") {}
    void Init() override;
    void Destroy() override;
    void SetPropertyFloat(std::string_view key, float value) override;

private:
    static constexpr std::string_view _noiseResUrl = "Shader/Noise/Noise1";
};

// Property: "_Color".
class InvertColor final : public ShaderFilter {
public:
    InvertColor() : ShaderFilter("Shader/PostProcessing/InvertColor") {}
    void SetPropertyColor(std::string_view key, const engine::Color& color) override;
};

}  // namespace rail
