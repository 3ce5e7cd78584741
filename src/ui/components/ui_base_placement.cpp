/*
 * Places, sizes, scales and fades a component by passing each request to its transform, rect
 * transform, canvas group or animator. Setters for a single axis read the current vector, replace
 * one part and write the whole back through the matching full setter. Two paths compute a position
 * first: one adapts reference layout coordinates to the parent's real size, the other converts a
 * screen point through the root canvas.
 */
#include <cmath>
#include <utility>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "core/bus/peers.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/animation/animator.h"
#include "engine/render/camera.h"
#include "engine/tween/transform_tweens.h"
#include "engine/ui/canvas.h"
#include "engine/ui/rect_transform.h"
#include "engine/ui/screen_points.h"
#include "ui/components/ui_base.h"
#include "ui/support/extension.h"

namespace rail::ui {

using engine::Vector2;
using engine::Vector3;

namespace {

// Describes one axis of the reference layout. Positions count from the centre, so a zone of 500
// covers -500 to 500, both ends included.
struct ReferenceAxis {
    float length;
    float centreZone;  // positions this close to the centre follow no edge
};

constexpr ReferenceAxis referenceWidth{.length = 1920, .centreZone = 500};
constexpr ReferenceAxis referenceHeight{.length = 1080, .centreZone = 300};

// Shifts a position outwards by half of what the parent has gained over the reference length. In a
// parent 2400 wide the growth is 480, so x = 700 with side 1 gives 700 + 240 = 940, and with side
// -1 gives -940. With side 2, 700 lies outside the centre zone and also becomes 940, -700 becomes
// -940, and 300 stays 300. A narrower parent pulls positions inwards: at 1600 wide, 700 becomes
// 540.
float AdaptToParent(float position, std::int32_t side, float parentLength, ReferenceAxis reference) {
    const float growth = parentLength - reference.length;
    const float distance = std::abs(position) + growth * 0.5f;
    // An explicit edge ignores the sign of the position and is handled before the centre zone is
    // looked at, so even x = 100 moves, to 340 in a parent 2400 wide.
    if (side == 1 || side == -1) return static_cast<float>(side) * distance;
    if (side == 0 || std::abs(position) <= reference.centreZone || std::abs(growth) <= 0.1f) return position;
    return position < 0 ? -distance : distance;
}

engine::Rect ParentRectOf(const UIBase& component) {
    const engine::Transform* parent = component.GetTransform().Parent();
    // An object at the top of the scene has no parent to adapt to. The exception names it, and as
    // the callers work out the new position first, the component hasn't moved by then.
    if (parent == nullptr) throw NullReferenceException(Format("{0} has no parent", component.Owner().name));
    return RectOf(*parent).GetRect();
}

}  // namespace

void UIBase::SetActive(bool isActive) {
    HOT_PATCH(UIBase, SetActive, isActive);
    Owner().SetActive(isActive);
}

void UIBase::SetAlpha(float alpha) {
    HOT_PATCH(UIBase, SetAlpha, alpha);
    // The canvas group is added on first use, so a component needs no preparation for fading.
    Extension::GetOrAddComponent<engine::CanvasGroup>(*this).alpha = alpha;
}

void UIBase::SetPosition(Vector3 position) { GetTransform().SetPosition(position); }

void UIBase::SetPositionX(float x) {
    const Vector3 position = GetTransform().Position();
    SetPosition({x, position.y, position.z});
}

void UIBase::SetPositionY(float y) {
    const Vector3 position = GetTransform().Position();
    SetPosition({position.x, y, position.z});
}

void UIBase::SetLocalPosition(Vector3 position) { GetTransform().SetLocalPosition(position); }

void UIBase::SetLocalPositionOffset(float x, float y) {
    // The offset counts from the present position, so calls add up: two calls with x = 10 move the
    // component by 20.
    SetLocalPosition(GetTransform().LocalPosition() + Vector3{x, y, 0});
}

void UIBase::SetLocalPositionX(float x, std::int32_t left) {
    HOT_PATCH(UIBase, SetLocalPositionX, x, left);
    const Vector3 position = GetTransform().LocalPosition();
    SetLocalPosition({AdaptToParent(x, left, ParentRectOf(*this).width, referenceWidth), position.y, position.z});
}

void UIBase::SetLocalPositionY(float y, std::int32_t top) {
    HOT_PATCH(UIBase, SetLocalPositionY, y, top);
    const Vector3 position = GetTransform().LocalPosition();
    SetLocalPosition({position.x, AdaptToParent(y, top, ParentRectOf(*this).height, referenceHeight), position.z});
}

void UIBase::SetAnchoredPosition(Vector2 pos) { Rect().SetAnchoredPosition(pos); }
void UIBase::SetAnchoredPositionX(float x) { SetAnchoredPosition({x, GetAnchoredPositionY()}); }
void UIBase::SetAnchoredPositionY(float y) { SetAnchoredPosition({GetAnchoredPositionX(), y}); }

void UIBase::SetScreenPointToLocalPointInRectangle(Vector2 screenPoint) {
    HOT_PATCH(UIBase, SetScreenPointToLocalPointInRectangle, screenPoint);
    // If the root object has no canvas, the screen point itself serves as the local position. If
    // there is a canvas but the conversion fails, the component goes to the local origin.
    Vector2 point = screenPoint;
    if (const auto* canvas = GetTransform().Root().GetComponent<engine::Canvas>())
        point = engine::ScreenToLocal(RectOf(*canvas), screenPoint, canvas->EventCamera()).value_or(Vector2());
    SetLocalPosition({point.x, point.y, 0});
}

void UIBase::SetLocalScale(Vector3 scale) { GetTransform().SetLocalScale(scale); }

void UIBase::SetLocalScale(float x, float y, float z, float tweenTime, std::function<void()> onComplete) {
    HOT_PATCH(UIBase, SetLocalScale, x, y, z, tweenTime, onComplete);
    // Written as a negation so that NaN also takes the immediate path, along with zero and
    // negative times.
    if (!(tweenTime > 0)) return SetLocalScale({x, y, z});
    const Shared<engine::Tween> tween = engine::Scale(GetTransform(), {x, y, z}, tweenTime);
    // This curve runs a little past the target scale and then settles on it.
    tween->ease = engine::Ease::OutBack;
    tween->onComplete = std::move(onComplete);
}

// Writes the size delta, whereas `SetWidth` and `SetHeight` ask the rectangle for a size along one
// axis.
void UIBase::SetSize(Vector2 size) { Rect().SetSizeDelta(size); }
void UIBase::SetWidth(float w) { Rect().SetSize(engine::RectAxis::Horizontal, w); }
void UIBase::SetHeight(float h) { Rect().SetSize(engine::RectAxis::Vertical, h); }
void UIBase::SetLocalEulerAngles(Vector3 rotate) { GetTransform().SetLocalEulerAngles(rotate); }
void UIBase::SetUpDirection(Vector3 up) { GetTransform().SetUp(up); }
void UIBase::SetParent(engine::Transform* parent) { GetTransform().SetParent(parent); }

void UIBase::SelectPlayAnim(const String& name) {
    HOT_PATCH(UIBase, SelectPlayAnim, name);
    // A component without an animator ignores the request, so callers needn't check for one.
    if (!_animator) return;
    _animator->isUnscaled = true;
    _animator->Play(name);
}

void UIBase::SetEnableAnimator(bool isEnabled) {
    HOT_PATCH(UIBase, SetEnableAnimator, isEnabled);
    if (_animator) _animator->SetEnabled(isEnabled);
}

engine::RectTransform& UIBase::Rect() const { return RectOf(*this); }
Vector2 UIBase::GetAnchoredPosition() const { return Rect().AnchoredPosition(); }

Vector2 UIBase::GetScreenPos() const {
    const engine::Camera* camera = CBus::Instance().Get<PanelHost>().UICamera();
    // The fallback looks the same as a real point at (0, 0), so callers can't tell a missing
    // camera from the result.
    return camera == nullptr ? Vector2() : engine::WorldToScreen(GetTransform().Position(), camera);
}

}  // namespace rail::ui
