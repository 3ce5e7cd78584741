#pragma once

#include <cstdint>
#include <vector>

#include "base/object/ref.h"
#include "engine/render/camera.h"
#include "engine/scene/behaviour.h"
#include "engine/time/service.h"

namespace rail::engine {

enum class CanvasMode : std::uint8_t {
    Overlay,  // on top of everything; one unit is one pixel
    Camera,   // fills a camera's view; without a camera it is an overlay
    World,    // placed in the world; without a camera, the main one gives it pointer hits
};

// The root of a widget hierarchy. A nested canvas belongs to its parent and can only override the sort order.
class Canvas final : public Behaviour {
public:
    const Canvas& Root() const;
    Camera* EventCamera() const;  // converts screen points; null if world units are pixels
    // Fits a root canvas to the screen. Called every frame.
    void Fit();

    CanvasMode mode = CanvasMode::Overlay;
    Ref<Camera> worldCamera;
    float planeDistance = 100;
    float scaleFactor = 1;  // pixels per canvas unit
    Vector2 designSize;     // if set, `scaleFactor` follows the screen so that this size just fits
    int sortingLayer = 0;
    int sortingOrder = 0;
    bool overrideSorting = false;  // otherwise a nested canvas has its parent's order

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void LateUpdate() override { Fit(); }
    const Canvas* Above() const;
};

// The active canvases, in the order they were enabled.
class Canvases : public Service<Canvases> {
public:
    std::vector<Canvas*> active;
};

// Settings that apply to all descendant widgets.
class CanvasGroup final : public Behaviour {
public:
    float alpha = 1;
    bool interactable = true;
    bool blocksRaycasts = true;
    bool ignoreParentGroups = false;
};

}  // namespace rail::engine
