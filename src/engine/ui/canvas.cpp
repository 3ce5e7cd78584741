/*
 * Tracks the enabled canvases and fits root canvases to the screen or to a camera's view. `Fit`
 * finds the camera through the root, derives the scale factor from the design size, then sets
 * size, scale, position and rotation. Nested canvases and those placed in the world are left as
 * they are.
 */
#include "engine/ui/canvas.h"

#include <algorithm>

#include "engine/platform/screen.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/ui/rect_transform.h"

namespace rail::engine {

void Canvas::OnEnable() {
    Canvases::Get().active.push_back(this);
    // Fits at once, without waiting for the first `LateUpdate`.
    Fit();
}

void Canvas::OnDisable() { std::erase(Canvases::Get().active, this); }

const Canvas* Canvas::Above() const {
    // Starts at the parent, so a canvas doesn't find itself.
    const Transform* parent = GetTransform().Parent();
    for (; parent != nullptr; parent = parent->Parent()) {
        if (const auto* canvas = parent->GetComponent<Canvas>()) return canvas;
    }
    return nullptr;
}

const Canvas& Canvas::Root() const {
    const Canvas* root = this;
    while (const Canvas* above = root->Above()) root = above;
    return *root;
}

Camera* Canvas::EventCamera() const {
    const Canvas& root = Root();
    if (root.mode == CanvasMode::Overlay) return nullptr;
    // In camera mode a missing camera gives null, which `Fit` treats as an overlay; in world mode
    // the main camera stands in.
    return root.worldCamera || root.mode == CanvasMode::Camera ? root.worldCamera.Get() : Camera::Main();
}

void Canvas::Fit() {
    auto* rectangle = dynamic_cast<RectTransform*>(&GetTransform());
    if (rectangle == nullptr || mode == CanvasMode::World || Above() != nullptr) return;
    Vector2 pixels{static_cast<float>(Screen::Get().resolution.width),
                   static_cast<float>(Screen::Get().resolution.height)};
    const Camera* camera = EventCamera();
    if (camera != nullptr) pixels = camera->PixelRect().Size();
    // The smaller ratio lets the whole design size fit. For 2000 x 1000 pixels and a design of
    // 1000 x 800 it is 1.25, so the canvas measures 1600 x 800 units.
    if (designSize.x > 0 && designSize.y > 0) scaleFactor = std::min(pixels.x / designSize.x, pixels.y / designSize.y);
    Vector3 middle = ToVector3(pixels / 2);
    Quaternion rotation;
    float scale = scaleFactor;
    if (camera != nullptr) {
        const Rect seen = camera->PixelRect();
        middle = camera->ScreenToWorldPoint({seen.Center().x, seen.Center().y, planeDistance});
        const Vector3 top = camera->ScreenToWorldPoint({seen.Center().x, seen.Max().y, planeDistance});
        rotation = camera->GetTransform().Rotation();
        // Middle to top is half the view's height, so this is world units per pixel times pixels
        // per canvas unit. A half height of 5 over 1000 pixels at factor 1.25 gives 0.0125.
        scale = pixels.y > 0 ? Distance(top, middle) * 2 / pixels.y * scaleFactor : 0;
    }
    // Skips the write while the size is unchanged, as this runs every frame.
    if (rectangle->SizeDelta() != pixels / scaleFactor) rectangle->SetSizeDelta(pixels / scaleFactor);
    rectangle->SetLocalScale({scale, scale, scale});
    rectangle->SetPosition(middle);
    rectangle->SetRotation(rotation);
}

}  // namespace rail::engine
