#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

#include "base/object/shared.h"
#include "engine/math/color.h"
#include "engine/math/matrix.h"
#include "engine/math/ray.h"
#include "engine/math/rect.h"
#include "engine/render/command_buffer.h"
#include "engine/render/render_texture.h"
#include "engine/scene/behaviour.h"

namespace rail::engine {

enum class CameraType : std::uint8_t { Game = 1, SceneView = 2, Preview = 4, VR = 8, Reflection = 16 };
enum class ClearFlags : std::uint8_t { Skybox = 1, SolidColor = 2, Depth = 3, Nothing = 4 };

// Bit flags for the extra textures that a camera renders.
enum class DepthTextureMode : std::uint8_t { None = 0, Depth = 1, DepthNormals = 2, MotionVectors = 4 };
constexpr DepthTextureMode operator|(DepthTextureMode a, DepthTextureMode b) {
    return static_cast<DepthTextureMode>(static_cast<int>(a) | static_cast<int>(b));
}

// Looks along its forward axis. Screen points are in pixels from the lower left; their z is the distance in front of
// the camera, negative behind it.
class Camera final : public Behaviour {
public:
    static Camera* Main();              // the first active one tagged "MainCamera"
    static Camera* Current();           // the one currently rendering
    static std::vector<Camera*> All();  // the active ones, in render order

    float Aspect() const;
    void SetAspect(float aspect) { _aspect = aspect; }
    Rect PixelRect() const;
    void SetPixelRect(const Rect& pixels);
    int PixelWidth() const { return static_cast<int>(PixelRect().width); }
    int PixelHeight() const { return static_cast<int>(PixelRect().height); }

    // Computed from the fields below unless set explicitly.
    Matrix4x4 ProjectionMatrix() const;
    void SetProjectionMatrix(const Matrix4x4& matrix) { _projection = matrix; }
    void ResetProjectionMatrix() { _projection.reset(); }
    Matrix4x4 NonJitteredProjectionMatrix() const { return _nonJittered.value_or(ProjectionMatrix()); }
    void SetNonJitteredProjectionMatrix(const Matrix4x4& matrix) { _nonJittered = matrix; }
    Matrix4x4 WorldToCameraMatrix() const;
    Matrix4x4 CameraToWorldMatrix() const;

    Vector3 WorldToScreenPoint(Vector3 world) const;
    Vector3 ScreenToWorldPoint(Vector3 screen) const;
    Vector3 WorldToViewportPoint(Vector3 world) const;  // 0 to 1 instead of pixels
    Vector3 ViewportToWorldPoint(Vector3 viewport) const;
    Vector3 ScreenToViewportPoint(Vector3 screen) const;
    Vector3 ViewportToScreenPoint(Vector3 viewport) const;
    Ray ScreenPointToRay(Vector3 screen) const;  // starts at the near plane

    // Renders now, in addition to its turn in the frame, and paints the target texture, which frames don't do.
    void Render();
    // Attached buffers run each time the camera renders: after its opaque geometry, before its image effects.
    void AddCommandBuffer(Shared<CommandBuffer> buffer) { _commandBuffers.push_back(std::move(buffer)); }
    void RemoveCommandBuffer(const Shared<CommandBuffer>& buffer) { std::erase(_commandBuffers, buffer); }
    const std::vector<Shared<CommandBuffer>>& CommandBuffers() const { return _commandBuffers; }

    bool orthographic = false;
    float fieldOfView = 60;      // vertical, in degrees
    float orthographicSize = 5;  // half the view height
    float nearClipPlane = 0.3f;
    float farClipPlane = 1000;
    float depth = 0;        // cameras render in ascending order
    Rect rect{0, 0, 1, 1};  // the viewport within the target
    CameraType cameraType = CameraType::Game;
    DepthTextureMode depthTextureMode = DepthTextureMode::None;
    ClearFlags clearFlags = ClearFlags::Skybox;
    Color backgroundColor{0.192f, 0.302f, 0.475f, 0};
    int cullingMask = -1;
    bool allowMSAA = true;
    Shared<RenderTexture> targetTexture;  // null for the screen
    // If set, the scene is drawn into these, and only the image effects write to the target.
    struct {
        Shared<RenderTexture> color, depth;
    } buffers;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    Vector2 TargetSize() const;

    std::optional<float> _aspect;
    std::optional<Matrix4x4> _projection;
    std::optional<Matrix4x4> _nonJittered;
    std::vector<Shared<CommandBuffer>> _commandBuffers;
};

}  // namespace rail::engine
