/*
 * Fits panels to the screen and finds the canvases and cameras they work with. The safe area
 * functions turn the recorded screen and safe area sizes into anchors or a scale. The canvas and
 * camera lookups are cached in refs and repeated when the cached object is gone. The rest passes
 * blur requests to the blur controller and moves the free camera rig, switching preset nodes on
 * the way.
 */
#include <algorithm>
#include <cmath>
#include <utility>

#include "base/error/exception.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "engine/platform/screen.h"
#include "engine/render/camera.h"
#include "records/train_camera_list_fvo.h"
#include "resources/effects/ui_blur.h"
#include "resources/lod/free_camera.h"
#include "ui/panels/camera_presets.h"
#include "ui/panels/ui_manager.h"
#include "ui/support/extension.h"

namespace rail::ui {

using engine::GameObject;
using engine::Transform;
using engine::Vector3;

// Evens out a notch on one side, so that panels stay centred. On a screen 2340 wide, an area with
// x = 0 and width 2250 has margins 0 and 90, and becomes x = 90 and width 2160. Only the
// horizontal insets count: the height is always the full screen's.
engine::Rect UIManager::GetSafeArea() {
    const GameSetting& setting = GameSetting::Instance();
    const auto screenWidth = static_cast<float>(setting.screenWidthOrigin);
    engine::Rect area = setting.safeAreaOrigin;
    if (area.width <= 0) area = {0, 0, screenWidth, 0};  // not recorded yet
    area.y = 0;
    area.height = static_cast<float>(setting.screenHeightOrigin);
    const float left = std::abs(area.x);
    const float right = std::abs(screenWidth - (area.x + area.width));
    if (left < right) area.x += right;
    if (left != right) area.width -= std::max(left, right);
    return area;
}

void UIManager::ApplySafeArea(Transform& uiTrans) {
    HOT_PATCH_STATIC(UIManager, ApplySafeArea, uiTrans);
    const engine::Rect area = GetSafeArea();
    const auto width = static_cast<float>(GameSetting::Instance().screenWidthOrigin);
    // Anchors are shares of the parent, so an area from 90 to 2250 on a width of 2340 gives about
    // 0.038 and 0.962.
    engine::RectTransform& rect = RectOf(uiTrans);
    rect.SetAnchorMin({area.x / width, 0});
    rect.SetAnchorMax({(area.x + area.width) / width, 1});
}

void UIManager::ApplySafeAreaForVideo(Transform& uiTrans) {
    HOT_PATCH_STATIC(UIManager, ApplySafeAreaForVideo, uiTrans);
    const engine::Vector2 size = RectOf(uiTrans.GetChild(0)).SizeDelta();
    const engine::Resolution& screen = engine::Screen::Get().resolution;
    const float canvasScale = GameSetting::Instance().scaleFactor;
    // The larger ratio wins, so the video covers the screen and may overflow on one axis. For 1920
    // x 1080 on a 2340 x 1080 screen the ratios are 1.21875 and 1, and the picture is cut at top
    // and bottom. The size comes from the first child, which must exist and not be zero.
    float scale = std::max(static_cast<float>(screen.width) / size.x, static_cast<float>(screen.height) / size.y);
    // The canvas applies its own scale on top, so it is taken out here.
    if (canvasScale > 0) scale /= canvasScale;
    uiTrans.SetLocalScale({scale, scale, uiTrans.LocalScale().z});
}

engine::Camera* UIManager::UICamera() {
    if (!_uiCamera) _uiCamera = GetUICamera();
    return _uiCamera.Get();
}

// The first camera with that name, or else the last main camera.
engine::Camera* UIManager::GetUICamera() {
    engine::Camera* found = nullptr;
    for (engine::Camera* camera : engine::Camera::All()) {
        if (camera->Owner().name == "UICamera") return camera;
        if (camera->Owner().name == "Main Camera") found = camera;
    }
    return found;
}

GameObject* UIManager::GetCanvas() {
    if (!_canvas) _canvas = GameObject::Find("Canvas");
    // `uiCanvas` can stay null although the canvas itself is returned, so callers that need it
    // have to test it.
    if (_canvas && !uiCanvas) {
        if (const Transform* child = _canvas->GetTransform().Find("UICanvas")) uiCanvas = child->Owner();
    }
    return _canvas.Get();
}

// Throws instead of returning null, so callers can use the result directly. The search runs under
// the main object, not in the scene's canvas.
Transform& UIManager::LoadingCanvas() {
    if (!_loadingCanvas && _cbus->mainGO) _loadingCanvas = _cbus->mainGO->GetTransform().Find("loadingCanvas");
    if (!_loadingCanvas) throw NullReferenceException("The main object has no child loadingCanvas");
    return *_loadingCanvas;
}

// Without a blur controller this returns false and drops the callback without running it.
bool UIManager::ExecuteBlurEffect(float blurSize, Callback blurCallback) {
    HOT_PATCH(UIManager, ExecuteBlurEffect, blurSize, blurCallback);
    return _blurController != nullptr && _blurController->Execute(blurSize, std::move(blurCallback));
}

Shared<engine::Material> UIManager::GetBlurWithRTMat() const {
    return _blurController != nullptr ? _blurController->BlurMat() : nullptr;
}

void UIManager::SetCamera(Vector3 position, Vector3 rotation, Vector3 position_2, std::int32_t index,
                          const String& lastPath) {
    HOT_PATCH(UIManager, SetCamera, position, rotation, position_2, index, lastPath);
    const GameObject* rig = GameObject::Find("FreeCamera");
    if (rig == nullptr) return;
    const Ref<FreeCamera> freeCamera = rig->GetComponent<FreeCamera>();
    if (auto* train = _cbus->Find<CameraPresets>()) {
        const TrainCameraListFVO& preset = train->SelectCameraPreset(index);
        const Ref<Transform> camera = rig->GetTransform().Find("Main_Camera");
        if (!preset.nodePath.IsNullOrEmpty()) {
            const Transform* node = camera->Find(preset.nodePath);
            // A preset whose node is missing ends the call here: the last node stays on and the
            // camera doesn't move.
            if (node == nullptr) return;
            node->Owner().SetActive(true);
        }
        if (const Transform* last = lastPath.IsNullOrEmpty() ? nullptr : camera->Find(lastPath))
            last->Owner().SetActive(false);
        freeCamera->enableInputCapture = preset.isCanMove;
    }
    // Also runs when no presets are registered, since only the node switching and the input
    // setting depend on them.
    freeCamera->SetCamera(position, rotation, position_2);
}

}  // namespace rail::ui
