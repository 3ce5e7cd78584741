/*
 * Converts points between world, viewport and screen, and registers cameras with Cameras while
 * they are enabled. World points pass through the view and projection matrices to the viewport,
 * then through the pixel rectangle to the screen; the way back solves the projection for a given
 * distance. Rectangle, aspect and projection are computed from the current fields on each call,
 * except for an aspect or projection that was set explicitly.
 */
#include "engine/render/camera.h"

#include <algorithm>

#include "engine/platform/screen.h"
#include "engine/render/cameras.h"
#include "engine/render/painter.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"

namespace rail::engine {

Camera* Camera::Main() {
    const auto& active = Cameras::Get().Active();
    const auto found =
        std::ranges::find_if(active, [](const Camera* camera) { return camera->Owner().tag == "MainCamera"; });
    return found == active.end() ? nullptr : *found;
}

Camera* Camera::Current() { return Cameras::Get().Current(); }

std::vector<Camera*> Camera::All() {
    std::vector<Camera*> all = Cameras::Get().Active();
    // Sorts a copy, so the registered list stays in the order in which the cameras were enabled.
    Cameras::SortByDepth(all);
    return all;
}

void Camera::OnEnable() { Cameras::Get()._active.push_back(this); }
void Camera::OnDisable() { std::erase(Cameras::Get()._active, this); }

void Camera::Render() {
    Cameras::Get().Draw(*this);
    if (const Shared<RenderTexture> target = targetTexture) Painter::Get().PaintView(*this, *target);
}

Vector2 Camera::TargetSize() const {
    if (targetTexture) {
        return {static_cast<float>(targetTexture->Width()), static_cast<float>(targetTexture->Height())};
    }
    const Resolution& screen = Screen::Get().resolution;
    return {static_cast<float>(screen.width), static_cast<float>(screen.height)};
}

Rect Camera::PixelRect() const {
    const Vector2 size = TargetSize();
    // A rect of {0.5, 0, 0.5, 1} on a 1920 x 1080 target gives {960, 0, 960, 1080}.
    return {rect.x * size.x, rect.y * size.y, rect.width * size.x, rect.height * size.y};
}

void Camera::SetPixelRect(const Rect& pixels) {
    const Vector2 size = TargetSize();
    // Stored as fractions, so the view grows and shrinks with its target afterwards.
    rect = {pixels.x / size.x, pixels.y / size.y, pixels.width / size.x, pixels.height / size.y};
}

float Camera::Aspect() const {
    if (_aspect) return *_aspect;
    const Rect pixels = PixelRect();
    return pixels.height > 0 ? pixels.width / pixels.height : 1;
}

Matrix4x4 Camera::ProjectionMatrix() const {
    // An explicit matrix wins over all the fields, including an explicit aspect.
    if (_projection) return *_projection;
    const float aspect = Aspect();
    if (!orthographic) return Matrix4x4::Perspective(fieldOfView, aspect, nearClipPlane, farClipPlane);
    const float width = orthographicSize * aspect;
    return Matrix4x4::Orthographic(-width, width, -orthographicSize, orthographicSize, nearClipPlane, farClipPlane);
}

Matrix4x4 Camera::CameraToWorldMatrix() const {
    const Transform& place = GetTransform();
    // The object's scale doesn't affect the view. Camera space looks along negative z.
    return Matrix4x4::Place(place.Position(), place.Rotation(), {1, 1, -1});
}

Matrix4x4 Camera::WorldToCameraMatrix() const {
    const Transform& place = GetTransform();
    // The inverse of CameraToWorldMatrix. The factors apply from right to left: undo the position,
    // then the rotation, then flip z, which is its own inverse.
    return Matrix4x4::Scale({1, 1, -1}) * Matrix4x4::Rotate(Inverse(place.Rotation())) *
           Matrix4x4::Translate(-place.Position());
}

Vector3 Camera::WorldToViewportPoint(Vector3 world) const {
    const Vector3 seen = WorldToCameraMatrix().MultiplyPoint(world);
    const Vector4 clip = ProjectionMatrix() * Vector4{seen.x, seen.y, seen.z, 1};
    // A point in the camera's plane has no projection, so use the centre.
    const Vector2 place = clip.w == 0 ? Vector2::zero : Vector2{clip.x, clip.y} / clip.w;
    // Maps -1 to 1 onto 0 to 1. Points in front have a negative z in camera space, so the sign is
    // turned to give a distance.
    return {place.x * 0.5f + 0.5f, place.y * 0.5f + 0.5f, -seen.z};
}

Vector3 Camera::ViewportToWorldPoint(Vector3 viewport) const {
    const Matrix4x4 projection = ProjectionMatrix();
    const auto& m = projection.m;
    const double across = viewport.x * 2.0 - 1, up = viewport.y * 2.0 - 1, z = -viewport.z;
    // Solve for the point (x, y, z, 1) that projects there: it makes (row 0 - across * row 3) and (row 1 - up * row 3)
    // zero.
    const double a = m[0][0] - across * m[3][0], b = m[0][1] - across * m[3][1];
    const double c = m[1][0] - up * m[3][0], d = m[1][1] - up * m[3][1];
    const double e = -((m[0][2] - across * m[3][2]) * z + m[0][3] - across * m[3][3]);
    const double f = -((m[1][2] - up * m[3][2]) * z + m[1][3] - up * m[3][3]);
    const double determinant = a * d - b * c;
    // The matrix flattens the view, so no single point fits. The camera's position stands in for a
    // division by zero.
    if (determinant == 0) return GetTransform().Position();
    const Vector3 seen{static_cast<float>((e * d - b * f) / determinant),
                       static_cast<float>((a * f - e * c) / determinant), static_cast<float>(z)};
    return CameraToWorldMatrix().MultiplyPoint(seen);
}

Vector3 Camera::ViewportToScreenPoint(Vector3 viewport) const {
    const Rect pixels = PixelRect();
    return {pixels.x + viewport.x * pixels.width, pixels.y + viewport.y * pixels.height, viewport.z};
}

Vector3 Camera::ScreenToViewportPoint(Vector3 screen) const {
    const Rect pixels = PixelRect();
    return {(screen.x - pixels.x) / pixels.width, (screen.y - pixels.y) / pixels.height, screen.z};
}

Vector3 Camera::WorldToScreenPoint(Vector3 world) const { return ViewportToScreenPoint(WorldToViewportPoint(world)); }
Vector3 Camera::ScreenToWorldPoint(Vector3 screen) const { return ViewportToWorldPoint(ScreenToViewportPoint(screen)); }

Ray Camera::ScreenPointToRay(Vector3 screen) const {
    // Joining two points behind the same pixel works for perspective and orthographic views alike,
    // without assuming that rays start at the camera.
    const Vector3 start = ScreenToWorldPoint({screen.x, screen.y, nearClipPlane});
    const Vector3 end = ScreenToWorldPoint({screen.x, screen.y, farClipPlane});
    return {.origin = start, .direction = Normalize(end - start)};
}

}  // namespace rail::engine
