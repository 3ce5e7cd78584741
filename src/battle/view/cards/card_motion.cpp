/*
 * Moves, turns and scales a card widget by tweens. A whole flight goes through `BeginMove`, which
 * opens one sequence, and `AddStep`, which fills it from the steps of a `CardMove`. Single changes
 * go through the three setters. Each kind of motion has its own tween slot, so a flip or a lone
 * rotation can run beside a flight, and `ClearTween` stops them all.
 */
#include <utility>

#include "battle/flow/battle_peers.h"
#include "battle/view/cards/card_with_cost.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "engine/tween/sequence.h"
#include "engine/tween/transform_tweens.h"
#include "engine/tween/value_tween.h"
#include "engine/ui/canvas.h"
#include "records/card_ca.h"

namespace rail::battle {

using engine::Ease;
using engine::Sequence;
using engine::Transform;
using engine::Vector3;

namespace {

Shared<engine::Tween> ScaleWidth(Transform& node, float end) {
    // Only x is driven. The present y and z are read at each update, so changes made to them
    // meanwhile survive.
    const auto set = [&node](float x) { node.SetLocalScale({x, node.LocalScale().y, node.LocalScale().z}); };
    return engine::TweenTo(
        &node, [&node] { return node.LocalScale().x; }, set, end, BattleUIConfig::turn90Time);
}

}  // namespace

void CardWithCost::SetPosition(Vector3 position, float tweenTime, Callback onComplete) {
    HOT_PATCH(CardWithCost, SetPosition, position, tweenTime, onComplete);
    // The old tween must stop even when the new position is set at once, or it would go on
    // overwriting that position.
    _positionTween.Stop();
    if (tweenTime > 0) {
        // The callback waits for the end of the tween here. With a time of zero or less it runs
        // before this method returns.
        _positionTween.Start(engine::MoveLocal(GetTransform(), position, tweenTime), Ease::OutQuint).onComplete =
            std::move(onComplete);
        return;
    }
    GetTransform().SetLocalPosition(position);
    if (onComplete) onComplete();
}

void CardWithCost::SetRotation(Vector3 angles, float tweenTime, Callback onComplete) {
    HOT_PATCH(CardWithCost, SetRotation, angles, tweenTime, onComplete);
    _rotationTween.Stop();
    if (tweenTime > 0) {
        // `OutBack` overshoots the target a little and swings back, unlike the `OutQuint` of the
        // position.
        _rotationTween.Start(engine::RotateLocal(GetTransform(), angles, tweenTime), Ease::OutBack).onComplete =
            std::move(onComplete);
        return;
    }
    GetTransform().SetLocalEulerAngles(angles);
    if (onComplete) onComplete();
}

void CardWithCost::SetScale(Vector3 scale, float tweenTime, Callback onComplete) {
    HOT_PATCH(CardWithCost, SetScale, scale, tweenTime, onComplete);
    _scaleTween.Stop();
    if (tweenTime > 0) {
        _scaleTween.Start(engine::Scale(GetTransform(), scale, tweenTime), Ease::OutBack).onComplete =
            std::move(onComplete);
        return;
    }
    GetTransform().SetLocalScale(scale);
    if (onComplete) onComplete();
}

// Going through the setters also stops what the three slots still play, which would otherwise pull
// the card out of this pose.
void CardWithCost::SetPose(Vector3 position, Vector3 angles, Vector3 scale) {
    SetPosition(position);
    SetRotation(angles);
    SetScale(scale);
}

// `Rise` measures from where the card is now, so put the card at its start before this call.
void CardWithCost::StartMove(const CardMove& move, const CardZones& zones, Callback onComplete) {
    Sequence& sequence = BeginMove(std::move(onComplete));
    for (const CardStep step : move.steps) AddStep(sequence, step, zones, move.stepTime);
}

Sequence& CardWithCost::BeginMove(Callback onComplete) {
    // A card in flight takes no presses. When the flight ends it takes them again only if someone
    // listens for them.
    _group->blocksRaycasts = false;
    const Shared<Sequence> sequence = Sequence::Create();
    // The sequence starts empty and is filled by the caller. The slot keeps it alive after the
    // local pointer is gone, which the returned reference relies on.
    _move.Start(sequence).onComplete = [this, callback = std::move(onComplete)] {
        _group->blocksRaycasts = mouseDownCallBack != nullptr;
        if (callback) callback();
    };
    return *sequence;
}

// Some steps act at once, while the sequence is being built, and others are appended to play in
// their turn. `Show`, `FaceDown` and the hiding in `AppearLate` belong to the first kind, wherever
// they stand in the list.
void CardWithCost::AddStep(Sequence& sequence, CardStep step, const CardZones& zones, float seconds) {
    Transform& node = GetTransform();
    const auto moveTo = [&](Vector3 position) { sequence.Append(engine::MoveLocal(node, position, seconds)); };
    const auto pose = [&](Vector3 position, Vector3 angles = {}, Vector3 scale = {1, 1, 1}) {
        moveTo(position);
        // `Join` runs the rotation and the scaling alongside the movement, so the three together
        // take `seconds`, not three times that.
        sequence.Join(engine::RotateLocal(node, angles, seconds)).Join(engine::Scale(node, scale, seconds));
    };
    switch (step) {
        case CardStep::None: break;
        case CardStep::Show: SetActive(true); break;
        case CardStep::FaceDown: SetFaceDown(); break;
        // The callback only starts the flip, which lives in a slot of its own, so the next step
        // doesn't wait for it.
        case CardStep::TurnDownToUp: sequence.AppendCallback([this] { TurnDownToUp(); }); break;
        case CardStep::TurnUpToDown: sequence.AppendCallback([this] { TurnUpToDown(); }); break;
        case CardStep::PresentDrawn: pose(zones.deckDrawShowPosition()); break;
        case CardStep::PresentOverDeck: pose(zones.deckShowPosition()); break;
        case CardStep::PresentOverGrave: pose(zones.graveShowPosition()); break;
        case CardStep::CrossToDeck: moveTo(zones.deckShowPosition()); break;
        case CardStep::IntoDeck:
            pose(zones.deckPosition, BattleUIConfig::deckRotation, BattleUIConfig::deckScale);
            break;
        case CardStep::IntoGrave:
            pose(zones.gravePosition, BattleUIConfig::graveRotation, BattleUIConfig::graveScale);
            break;
        // The target is worked out now, not when the step plays. A card at y = -200 rises to y =
        // 100.
        case CardStep::Rise: moveTo(node.LocalPosition() + Vector3{0, 300, 0}); break;
        case CardStep::Hold: sequence.AppendInterval(seconds); break;
        case CardStep::AppearLate:
            SetActive(false);
            if (card() == nullptr) break;
            // The delay is counted in frames: 10 frames with a `frameTime` of 0.05 make half a
            // second.
            sequence.AppendInterval(static_cast<float>(card()->ca().createTweenDelay) * Peers().setting->frameTime);
            // The card is looked up again, as the widget may have lost it during the delay.
            sequence.AppendCallback([this] { SetActive(card() != nullptr); });
            break;
        case CardStep::Pulse:
            sequence.Append(engine::Scale(node, BattleUIConfig::addBuffScale, BattleUIConfig::addBuffScaleTime));
            sequence.Append(engine::Scale(node, {1, 1, 1}, BattleUIConfig::addBuffScaleTime));
            break;
    }
}

void CardWithCost::ShowHandCard(engine::Vector2 position, engine::Vector2 scale, Callback onComplete) {
    HOT_PATCH(CardWithCost, ShowHandCard, position, scale, onComplete);
    Transform& node = GetTransform();
    // Kept for `ShowHandCardOver`, which shrinks the card back to this scale, so that call must
    // come second.
    _lastScale = node.LocalScale();
    BeginMove(std::move(onComplete))
        .Append(engine::MoveLocal(node, {position.x, position.y, node.LocalPosition().z}, BattleUIConfig::showTime))
        .Join(engine::Scale(node, {scale.x, scale.y, 1}, BattleUIConfig::addBuffScaleTime));
}

void CardWithCost::ShowHandCardOver(Vector3 position, Callback onComplete) {
    HOT_PATCH(CardWithCost, ShowHandCardOver, position, onComplete);
    BeginMove(std::move(onComplete))
        .Append(engine::MoveLocal(GetTransform(), position, BattleUIConfig::showTime))
        .Join(engine::Scale(GetTransform(), _lastScale, BattleUIConfig::addBuffScaleTime));
}

// Each entry is one flip, from full width to zero and back, and takes twice `turn90Time`. The list
// must not be empty. For {true} the card starts with its back, swaps to the front while it has no
// width, and widens again.
void CardWithCost::Turn(std::initializer_list<bool> toFront) {
    ShowFace(!*toFront.begin());
    // Set after `ShowFace`, which clears the lock when the first flip starts from the front. The
    // lock then lasts until a flip brings up the front.
    _isViewLock = true;
    const Shared<Sequence> halves = Sequence::Create();
    for (const bool isFront : toFront) {
        halves->Append(ScaleWidth(GetTransform(), 0))
            .AppendCallback([this, isFront] { ShowFace(isFront); })
            .Append(ScaleWidth(GetTransform(), 1));
    }
    _flip.Start(halves);
}

void CardWithCost::ShowFace(bool isFront) {
    _front->SetActive(isFront);
    _back->SetActive(!isFront);
    if (isFront) _isViewLock = false;
}

// A tween used as a timer: its setter does nothing, and only the callback after `createCardTime`
// matters. It captures the widget, which must outlive it.
Shared<engine::Tween> CardWithCost::DelayActive() {
    HOT_PATCH(CardWithCost, DelayActive);
    const Shared<engine::Tween> delay = engine::TweenTo<float>(
        this, [] { return 0.0f; }, [](float) {}, 1, BattleUIConfig::createCardTime);
    delay->onComplete = [this] { SetActive(true); };
    return delay;
}

void CardWithCost::ClearTween() {
    for (TweenSlot* slot : {&_positionTween, &_rotationTween, &_scaleTween, &_move, &_flip}) slot->Stop();
    // Undoes what `BeginMove` switched off, without waiting for the callback of the flight. The
    // group can still be null here.
    if (_group) _group->blocksRaycasts = true;
}

}  // namespace rail::battle
