/*
 * Implements the map panel and its parts: geometry helpers, panel movement, bar and image
 * animations, clickable and pictured map objects, and an object that follows another on screen.
 * Centring runs from GetScreenPosCenter through CenterOn to SetPos, which either tweens or jumps.
 * The animations chain through the onComplete of their tweens. MapImg remembers the path of its
 * sprite, so that a repeated request needn't load it again.
 */
#include "train/touch/ui_map.h"

#include <algorithm>

#include "core/bus/cbus.h"
#include "core/bus/peers.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/input/input.h"
#include "engine/physics/physics.h"
#include "engine/platform/screen.h"
#include "engine/render/sprite_renderer.h"
#include "engine/scene/game_object.h"
#include "engine/tween/transform_tweens.h"
#include "engine/tween/value_tween.h"
#include "engine/ui/raycast.h"

namespace rail::train {

using engine::Vector3;

// Atan2 gives -180 to 180 degrees, so negative results are shifted by a full turn: straight down
// is -90 and becomes 270.
float UIMap::GetAngle(Vector3 p1, Vector3 p2) const {
    const Vector3 direction = Normalize(p2 - p1);
    const float angle = engine::Atan2(direction.y, direction.x) * engine::radiansToDegrees;
    return angle < 0 ? angle + 360 : angle;
}

// Dividing by the cosine lengthens the depth for a tilted camera: with offsetZ 0 and a pitch of 60
// degrees, 10 / 0.5 gives 20. Without a camera the result is the zero vector.
Vector3 UIMap::GetScreenPosCenter(const engine::Camera* camera, float offsetZ) const {
    if (camera == nullptr) return {};
    const engine::Resolution& screen = engine::Screen::Get().resolution;
    const float pitch = camera->GetTransform().LocalEulerAngles().x * engine::degreesToRadians;
    return camera->ScreenToWorldPoint({static_cast<float>(screen.width / 2), static_cast<float>(screen.height / 2),
                                       (offsetZ + 10) / engine::Cos(pitch)});
}

// A collider without a parent gives the same null result as a miss.
String UIMap::Raycast(const engine::Camera& camera, Vector3 pos) const {
    const auto hit = engine::Physics::Get().Raycast(camera.ScreenPointToRay(pos));
    const engine::Transform* parent = hit ? hit->collider->GetTransform().Parent() : nullptr;
    return parent == nullptr ? String() : parent->Owner().name;
}

bool UIMap::CheckGUIRay() const {
    const engine::GameObject* canvas = engine::GameObject::Find("Canvas");
    return canvas != nullptr &&
           std::ranges::any_of(engine::RaycastWidgets(engine::Input::Get().MousePosition()), [&](const auto& hit) {
               return hit.object->GetTransform().IsChildOf(canvas->GetTransform());
           });
}

// Shifts the panel by the gap between target and screen centre. With the panel at 5, the centre at
// 0 and the target at 8, the result is -3.
Vector3 UIMap::CenterOn(const engine::Transform& target, const engine::Camera* camera, float zAxis) const {
    return GetTransform().Position() + GetScreenPosCenter(camera, zAxis) - target.Position();
}

void UIMap::Center(const engine::Transform& target, const engine::Camera* camera, bool useTween, float tweenTime,
                   Callback callback, float offsetX, float zAxis) {
    HOT_PATCH(UIMap, Center, target, camera, useTween, tweenTime, callback, offsetX, zAxis);
    SetPos(CenterOn(target, camera, zAxis) - Vector3::right * offsetX, useTween, tweenTime, std::move(callback));
}

void UIMap::SetPos(Vector3 pos, bool useTween, float tweenTime, Callback callback) {
    HOT_PATCH(UIMap, SetPos, pos, useTween, tweenTime, callback);
    if (useTween) {
        Move(GetTransform(), pos, tweenTime)->onComplete = std::move(callback);
    } else {
        GetTransform().SetPosition(pos);
    }
}

// With count 4 and index 1 the bar shows 0.25, 0.5, 0.75 and 1, then index 5 ends the chain and
// calls back. A count below 1 calls back at once, which also avoids dividing by zero.
void UIMap::RunSteps(engine::Transform& bar, float TweenTime, std::int32_t count, std::int32_t index,
                     Callback callback) const {
    if (index > count || count < 1) {
        if (callback) callback();
        return;
    }
    bar.SetLocalScale({static_cast<float>(index) / static_cast<float>(count), 1, 1});
    // The tween's goal is the scale just set, so it only serves as a wait of TweenTime before the
    // next step. The Ref stops the chain if the panel is gone by then.
    Scale(bar, bar.LocalScale(), TweenTime)->onComplete = [=, &bar, self = Ref(*this)] {
        if (self) self->RunSteps(bar, TweenTime, count, index + 1, callback);
    };
}

// For direction -1 the amount is ignored and the goal is 1. The fill is emptied first because
// RunTween2 starts from the current value.
void UIMap::RunFill(engine::Image& image, std::int32_t direction, float amount, float TweenTime,
                    Callback callback) const {
    const bool isReversed = direction == -1;
    image.SetFillOrigin(isReversed ? 1 : 0);
    image.SetFillAmount(0);
    RunTween2(image, isReversed ? 1 : amount, TweenTime, std::move(callback));
}

void UIMap::RunTween2(engine::Image& image, float amount, float tweenTime, Callback callback) const {
    const auto fill = engine::TweenTo<float>(
        &image, [&image] { return image.FillAmount(); }, [&image](float part) { image.SetFillAmount(part); }, amount,
        tweenTime);
    fill->onComplete = std::move(callback);
}

void MapBtn::ButtonClick(engine::PointerEvent* eventData) {
    HOT_PATCH(MapBtn, ButtonClick, eventData);
    // Calls a copy of the function with a copy of the parameter, so the callback may set new ones
    // on this button while it runs.
    if (const auto click = _luaBtnClick) click(String(_clickParams));
}

void MapImg::Clear() {
    HOT_PATCH(MapImg, Clear);
    _currentResPath = "";
    MapBase::Clear();
}

void MapImg::SetSprite(const String& url) {
    HOT_PATCH(MapImg, SetSprite, url);
    auto* picture = GetComponent<engine::SpriteRenderer>();
    if (picture == nullptr) return;
    // A repeated url is loaded again if the sprite or its texture has gone.
    const bool isShown = url.IsNullOrEmpty() || (picture->sprite && picture->sprite->texture);
    if (url.View() == _currentResPath.View() && isShown) return;
    // The load takes the old path as well as the new one, so the field may change only afterwards.
    picture->sprite = Shared(DynamicLoadRes<engine::Sprite>(_currentResPath, url));
    _currentResPath = url;
}

void MapImg::Rotate(float speed) {
    HOT_PATCH(MapImg, Rotate, speed);
    GetTransform().Rotate({0, 0, speed});
}

void UIFollow::Update() {
    if (!follow) return;
    // The camera is looked up again only when the reference is empty.
    if (!_cam) _cam = CBus::Instance().Get<TrainCameras>().WorldCamera();
    if (!_cam) return;
    // Going through a 2D vector drops the depth, so z comes from the offset alone.
    GetTransform().SetPosition(ToVector3(ToVector2(_cam->WorldToViewportPoint(follow->GetTransform().Position()))) +
                               offset);
}

}  // namespace rail::train
