#pragma once

#include <cstdint>
#include <vector>

#include "base/object/ref.h"
#include "engine/render/camera.h"
#include "engine/scene/behaviour.h"
#include "engine/time/service.h"

namespace rail::engine {

enum class CanvasMode : std::uint8_t {
    Overlay,  // over everything; a unit of its world is a pixel
    Camera,   // before a camera, filling what that sees
    World,    // an object in space
};

// What widgets are drawn on. One below another belongs to it, and only may have an order of its own.
class Canvas final : public Behaviour {
public:
    const Canvas& Root() const;
    Camera* EventCamera() const;  // by which screen points are understood; null: world points are pixels
    // What its widgets compare by, where they lie on different canvases.
    const Canvas& Sorter() const;
    // Fits a root canvas to the screen; done every frame.
    void Fit();

    CanvasMode mode = CanvasMode::Overlay;
    Ref<Camera> worldCamera;
    float planeDistance = 100;
    float scaleFactor = 1;  // pixels for each unit of its widgets
    int sortingLayer = 0;
    int sortingOrder = 0;
    bool overrideSorting = false;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void LateUpdate() override { Fit(); }
    const Canvas* Above() const;
};

// Those that are active, as they were enabled.
class Canvases : public Service<Canvases> {
public:
    std::vector<Canvas*> active;
};

// Settings for all widgets below.
class CanvasGroup final : public Behaviour {
public:
    float alpha = 1;
    bool interactable = true;
    bool blocksRaycasts = true;
    bool ignoreParentGroups = false;
};

}  // namespace rail::engine
