#pragma once

#include <cstdint>
#include <functional>

#include "engine/render/camera.h"
#include "engine/ui/image.h"
#include "engine/ui/pointer_handlers.h"
#include "ui/components/ui_base.h"

// The components of the map panel.

namespace rail::train {

class UIMap final : public ui::UIBase {
public:
    using Callback = std::function<void()>;

    float GetAngle(engine::Vector3 p1, engine::Vector3 p2) const;  // counter-clockwise from +x, in [0, 360)
    engine::Vector3 GetScreenPosCenter(const engine::Camera* camera, float offsetZ) const;
    // The name of the parent of the collider at that screen point, or null.
    String Raycast(const engine::Camera& camera, engine::Vector3 pos) const;
    bool CheckGUIRay() const;  // whether the pointer is over a widget of the canvas "Canvas"

    // Where the panel would show `target` in the centre of the screen.
    engine::Vector3 CenterOn(const engine::Transform& target, const engine::Camera* camera, float zAxis) const;
    // These call back only after a tween.
    void Center(const engine::Transform& target, const engine::Camera* camera, bool useTween, float tweenTime,
                Callback callback, float offsetX, float zAxis);
    void SetPos(engine::Vector3 pos, bool useTween, float tweenTime, Callback callback);

    // Widens a bar in steps, from `index` to `count`.
    void RunSteps(engine::Transform& bar, float TweenTime, std::int32_t count, std::int32_t index,
                  Callback callback) const;
    // Fills an image from empty. With direction -1 it fills completely, from the far end.
    void RunFill(engine::Image& image, std::int32_t direction, float amount, float TweenTime, Callback callback) const;
    void RunTween2(engine::Image& image, float amount, float tweenTime, Callback callback) const;  // from where it is
};

// The base of the map's parts that are scene objects, not widgets.
class MapBase : public ui::UIBase {};

// Its object needs a collider.
class MapBtn final : public MapBase, public engine::PointerHandler {
public:
    MapBtn() : PointerHandler({engine::PointerAct::Click}) {}
    void OnPointerClick(engine::PointerEvent& event) override { ButtonClick(&event); }

    void SetClickFunction(std::function<void(const String&)> luaClick) { _luaBtnClick = std::move(luaClick); }
    void SetClickParam(const String& clickParam) { _clickParams = clickParam; }
    void ButtonClick(engine::PointerEvent* eventData);

private:
    std::function<void(const String&)> _luaBtnClick;
    String _clickParams;
};

class MapImg final : public MapBase {
public:
    void Clear() override;
    void ReleaseDynamicLoadGCKey() override { UnloadDynamicRes(_currentResPath); }

    void SetSprite(const String& url);
    void Rotate(float speed);  // by that many degrees about its forward axis

private:
    String _currentResPath = "";
};

// Keeps its object at the viewport position of a scene object, as the world camera sees it.
class UIFollow final : public engine::Behaviour {
public:
    Ref<engine::GameObject> follow;
    engine::Vector3 offset;

private:
    void Update() override;

    Ref<engine::Camera> _cam;
};

}  // namespace rail::train
