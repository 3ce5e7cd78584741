/*
 * Shows one sprite in the battle's world and lets its owner place, scale and hop it. Init builds
 * the object, InitParams scales and shows it for a use, and RecyclePrivate stops and hides it
 * again. Placing and hopping share the _move slot, so either one cancels the other, while scaling
 * runs beside them in _scale.
 */
#include "battle/view/info/battle_text.h"

#include "battle/view/product_assets.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/render/sprite_renderer.h"
#include "engine/tween/sequence.h"
#include "engine/tween/transform_tweens.h"
#include "records/battle_text_base_ca.h"
#include "records/enum_system.h"
#include "resources/loading/held_assets.h"

namespace rail::battle {

void BattleTextBase::Init() {
    HOT_PATCH(BattleTextBase, Init);
    constexpr int aboveTheForeground = 10010;
    Product::Init();
    // The size already contains the scale: a width of 50 at scale 2 counts as 100 pixels.
    width = static_cast<float>(ca().scale * ca().width) / pixelsPerMetre;
    height = static_cast<float>(ca().scale * ca().height) / pixelsPerMetre;
    _view = &engine::GameObject::Create(ca().idCN);
    _view->layer = static_cast<int>(Enum_System::Layer::BattleInfo);
    auto& picture = _view->AddComponent<engine::SpriteRenderer>();
    picture.sortingOrder = aboveTheForeground;
    picture.sprite = Shared<engine::Sprite>(LoadAsset<engine::Sprite>(*this, "resStr", ca().resStr));
}

void BattleTextBase::InitParams() {
    HOT_PATCH(BattleTextBase, InitParams);
    Product::InitParams();
    const auto scale = static_cast<float>(ca().scale);
    SetLocalScale(scale, scale, scale);
    SetActive(true);
}

void BattleTextBase::RecyclePrivate() {
    HOT_PATCH(BattleTextBase, RecyclePrivate);
    // Tweens left running could go on changing the node, and call the owner's onComplete, after
    // this use has ended.
    _move.Stop();
    _scale.Stop();
    if (_view) {
        SetActive(false);
        SetParent(nullptr);  // or it would be destroyed with the number that last showed it
    }
    Product::RecyclePrivate();
}

void BattleTextBase::Destroy() {
    HOT_PATCH(BattleTextBase, Destroy);
    ReleaseAsset(ca().resStr, *this);
    engine::GameObject::DestroyImmediate(_view.Get());
    Product::Destroy();
}

void BattleTextBase::SetLocalPosition(float x, float y, float z, float tweenTime, std::function<void()> onComplete) {
    HOT_PATCH(BattleTextBase, SetLocalPosition, x, y, z, tweenTime, onComplete);
    // Stored before the tween starts, so a hop that interrupts the move takes its heights from the
    // target, not from where the node was stopped.
    _localPosition = {x, y, z};
    _move.Stop();
    // Without a tween the node jumps and onComplete is not called; the same holds for scaling and
    // hopping.
    if (tweenTime <= 0) return Node().SetLocalPosition(_localPosition);
    _move.Start(engine::MoveLocal(Node(), _localPosition, tweenTime), engine::Ease::InQuad).onComplete =
        std::move(onComplete);
}

void BattleTextBase::SetLocalScale(float x, float y, float z, float tweenTime, std::function<void()> onComplete) {
    HOT_PATCH(BattleTextBase, SetLocalScale, x, y, z, tweenTime, onComplete);
    _scale.Stop();
    if (tweenTime <= 0) return Node().SetLocalScale({x, y, z});
    // OutBack overshoots the target scale briefly before it settles.
    _scale.Start(engine::Scale(Node(), {x, y, z}, tweenTime), engine::Ease::OutBack).onComplete = std::move(onComplete);
}

void BattleTextBase::SetLocalMove(float upTime, float downTime, std::function<void()> onComplete, float moveY) {
    HOT_PATCH(BattleTextBase, SetLocalMove, upTime, downTime, onComplete, moveY);
    _move.Stop();
    if (upTime <= 0) return Node().SetLocalPosition(_localPosition);
    const Shared<engine::Sequence> hop = engine::Sequence::Create();
    // From a stored height of 2 with moveY 0.5, the node rises to 2.5 and returns to 2. Only Y is
    // driven, so x and z stay as they are.
    hop->Append(Linear(engine::MoveLocal(Node(), engine::Axis::Y, _localPosition.y + moveY, upTime)));
    hop->Append(Linear(engine::MoveLocal(Node(), engine::Axis::Y, _localPosition.y, downTime)));
    _move.Start(hop).onComplete = std::move(onComplete);
}

}  // namespace rail::battle
