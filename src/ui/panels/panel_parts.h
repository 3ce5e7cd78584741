#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "engine/math/color.h"
#include "engine/math/curve.h"
#include "engine/ui/pointer_handlers.h"
#include "ui/components/ui_base.h"

// Small behaviours that panel templates use.
namespace rail::engine {
class Camera;
class CanvasGroup;
class Image;
class LineRenderer;
class RawImage;
class RenderTexture;
}  // namespace rail::engine

namespace rail::ui {

class UIBtn;

// Receives the animation events of an animated part of a panel.
class UIAnimator final : public UIBase {
public:
    void SetCallBack(std::function<void()> onComplete);
    void SetCanvasGroup(engine::CanvasGroup* canvasGroup);

    // Called by clips.
    void SetAnimatorCallBack();  // runs the callback once
    void SetRaycastLock();       // until `SetRaycastUnLock`, or until it is disabled
    void SetRaycastUnLock();
    void SetDisEnableAnimator();  // freezes the pose

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    std::function<void()> _animatorCompleteCallBack;
    Ref<engine::CanvasGroup> _canvasGroup;
    bool _isFreezing = false;
    bool _isLocking = false;
};

class UIBaseUtils {
public:
    static void RefreshUiImageDefaultRes(const engine::Transform& transform);  // reloads the subtree's default pictures
};

// A drawing pad. Each time it is enabled it records one stroke, and then clicks `btn_link`.
class UIBrush final : public engine::Behaviour, public engine::PointerHandler {
public:
    UIBrush();
    ~UIBrush() override;

    void EndDraw();
    void OnPointerEnter(engine::PointerEvent&) override { isEnter = true; }
    void OnPointerExit(engine::PointerEvent&) override { isEnter = false; }

    Ref<engine::Camera> cam;       // renders the stroke
    Ref<engine::RawImage> render;  // shows what `cam` renders
    Ref<engine::Image> img;        // its material has the slot "_BrushTex"
    Ref<UIBtn> btn_link;
    Ref<engine::LineRenderer> line;
    engine::AnimationCurve curve;  // the line's width
    Ref<engine::Image> mat_src;    // lends the line its material
    engine::Color color{0, 0, 1, 1};

    bool isEnter = false;
    bool isEnable = false;                                // recording
    std::vector<engine::Vector2> showPoints;              // the stroke so far, in viewport coordinates
    std::vector<std::vector<engine::Vector2>> allPoints;  // the finished stroke

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void FixedUpdate() override;
    void AddPoint();

    Shared<engine::RenderTexture> _picture;
};

// Lets Lua restyle the component on its object by a configuration id.
class GeneralUIReplace final : public engine::Behaviour {
public:
    std::int32_t replaceCaId = 0;
    bool isOnce = true;  // at start; otherwise whenever it is enabled

protected:
    void OnEnable() override;
    void Start() override;

private:
    void Replace() const;
};

}  // namespace rail::ui
