/*
 * Drives the guidance layer of the battle screen: a dark mask with a hole, text boxes with a
 * voice, pointing fingers, a drag demonstration, a ground sign, a lock on the hand and an enlarged
 * card. Callers switch these on and off through paired methods, and the object remembers what was
 * shown last so that the hiding call can find it. Card numbers become screen positions through
 * SlotOnScreen and HandToScreen, which the mask and the drag share. Running tweens are kept in
 * members, so a new request can stop or replace the earlier one.
 */
#include "battle/view/screen/tutorial_overlays.h"

#include <algorithm>
#include <utility>

#include "base/text/utf16.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/teams/team_data.h"
#include "battle/view/battle_sound.h"
#include "battle/view/cards/hand_view.h"
#include "battle/view/screen/card_description.h"
#include "battle/view/screen/card_use.h"
#include "data/manager/data_manager.h"
#include "engine/tween/transform_tweens.h"
#include "engine/ui/canvas.h"
#include "engine/ui/rect_transform.h"
#include "engine/ui/text/label.h"
#include "engine/ui/text/typing.h"
#include "records/battle_config_ca.h"
#include "records/default_config.h"
#include "ui/components/script_strings.h"
#include "ui/components/ui_img.h"
#include "ui/components/ui_spine.h"

namespace rail::battle {

using engine::RectTransform;
using engine::Transform;
using engine::Vector2;
using engine::Vector3;

namespace {

// Gives 0 while there is no current player team, which SlotOnScreen treats as having no slot.
std::int32_t PlayersHandCardNum() {
    const TeamData* team = Peers().control->currentPlayerTeamData;
    return team == nullptr ? 0 : team->cardSystem().GetHandCardNum();
}

}  // namespace

TutorialOverlays::TutorialOverlays(const Parts& parts, Transform& guidance) : _parts(parts), _root(guidance) {
    for (const char* name : {"GuildanceMask", "Square", "Group_Drag", "Spine_ClickTip"})
        RequireNode(guidance, name).Owner().SetActive(false);
}

void TutorialOverlays::SetScreenDark(double x, double y, double h, double w, bool isCircular,
                                     std::int32_t maskSortingOrder) {
    auto& mask = RequirePart<RectTransform>(*_root, "GuildanceMask");
    auto& circle = RequirePart<ui::UIImg>(mask, "Circle");
    auto& square = RequirePart<ui::UIImg>(*_root, "Square");
    mask.Owner().SetActive(true);
    RequirePart<engine::Canvas>(mask).sortingOrder = maskSortingOrder;
    circle.SetActive(isCircular);
    square.SetActive(!isCircular);
    const DefaultConfigCA& config = Peers().data->defaultConfig->ca();
    (isCircular ? circle : square).SetSprite(isCircular ? config.guidanceCirclePath : config.guidanceSquarePath);
    // Four times -1 keeps the earlier hole: mask, shape and sorting order have been switched by
    // now, but position, size and the chosen card stay as they were.
    if (x == -1 && y == -1 && h == -1 && w == -1) return;

    _parts.cardUse.RestoreChosenCard();
    const Vector2 centre{static_cast<float>(x), static_cast<float>(y)};
    // The parameters bring h before w, while the vector takes the width first.
    const Vector2 size{static_cast<float>(w), static_cast<float>(h)};
    mask.SetAnchoredPosition(centre);
    mask.SetSizeDelta(size);
    RequirePart<RectTransform>(mask, "bg").SetAnchoredPosition(-centre);  // so that it stays while the hole moves
    if (isCircular) return;
    // The circle is a child of the mask and moves with it, but the square hangs from the root and
    // has to be placed separately.
    square.SetAnchoredPosition(centre);
    // The frame is 10 larger than the hole in each direction, so a hole of 200 by 100 gets a
    // square of 210 by 110.
    square.SetSize(size + Vector2{10, 10});
}

void TutorialOverlays::SetScreenDarkWithCard(double offsetX, double offsetY, double h, double w,
                                             std::int32_t iCardIndex, bool isCircle, std::int32_t customSortingOrder) {
    // The offsets count from the card's slot. Without a slot the screen is left as it is.
    if (const auto slot = SlotOnScreen(iCardIndex))
        SetScreenDark(slot->x + offsetX, slot->y + offsetY, h, w, isCircle, customSortingOrder);
}

void TutorialOverlays::SetScreenNormal() {
    for (const char* name : {"GuildanceMask", "Square"}) RequireNode(*_root, name).Owner().SetActive(false);
}

// Only adds the positions of the hand and its parent, so the result holds as long as neither is
// rotated or scaled.
Vector3 TutorialOverlays::HandToScreen(Vector3 inHand) const {
    const Transform& hand = _parts.hand.Node();
    return inHand + hand.LocalPosition() + hand.Parent()->LocalPosition();
}

std::optional<Vector3> TutorialOverlays::SlotOnScreen(std::int32_t cardNumber) const {
    const std::int32_t count = PlayersHandCardNum();
    if (count < 1 || cardNumber == 0) return std::nullopt;
    // Positive numbers count from 1 and negative ones from the end. With five cards, 1 gives index
    // 0, -1 gives 4, and 9 is clamped to 4.
    const std::int32_t index = std::clamp(cardNumber < 0 ? count + cardNumber : cardNumber - 1, 0, count - 1);
    return HandToScreen(BattleUIConfig::GetCardPositionByCardIndex(count, index).position);
}

// The action belongs to the typing tween: with isDoTween off the text appears at once, the action
// is not run and the result is null.
Shared<engine::Tween> TutorialOverlays::SetTipsShow(const String& text, std::int32_t tIndex, bool isDoTween,
                                                    float speed, Callback action, std::int32_t soundId) {
    Transform& box = RequireNode(*_root, "GuildanceTips").GetChild(tIndex);
    _lastTips = box.Owner();
    box.Owner().SetActive(true);
    engine::TextGraphic& label = RequireText(box, "context");
    const String shown = ui::UnescapeLineBreaks(text);
    Shared<engine::Tween> typing;
    if (isDoTween) {
        // Here speed is time per UTF-16 unit, so a larger value types more slowly: 20 units at
        // 0.05 take 1. The length is taken after unescaping, so that it matches the text shown.
        typing = engine::TypeText(label, shown, static_cast<float>(utf16::Length(shown)) * speed);
        _typing.Start(typing).onComplete = std::move(action);
    } else {
        // A typing still under way would otherwise go on changing the label after the full text is
        // set.
        _typing.Stop();
        label.SetText(shown);
    }
    // The previous voice ends first, so that two tips do not speak at once.
    StopTipVoice();
    _tipSound = HeldProduct<Sound>(CreateSound(soundId));
    if (Sound* voice = _tipSound.Get()) voice->Play();
    return typing;
}

void TutorialOverlays::HideTips(bool isHideAll) {
    const Transform& boxes = RequireNode(*_root, "GuildanceTips");
    for (int i = 0; isHideAll && i < boxes.ChildCount(); ++i) boxes.GetChild(i).Owner().SetActive(false);
    // Without isHideAll this is the one box that gets hidden, namely the last one SetTipsShow
    // opened.
    if (_lastTips) _lastTips->SetActive(false);
    StopTipVoice();
}

void TutorialOverlays::StopTipVoice() {
    if (Sound* voice = _tipSound.Release()) voice->Stop();  // it recycles itself after its fade
}

void TutorialOverlays::SetFingerShow(std::int32_t fIndex) {
    // One finger is remembered at a time, and SetFingerHide reaches only that one, so hide it
    // before showing another.
    _lastFinger = RequireNode(*_root, "GuildaceFingers").GetChild(fIndex).Owner();
    _lastFinger->SetActive(true);
}

void TutorialOverlays::SetFingerHide() {
    if (_lastFinger) _lastFinger->SetActive(false);
}

void TutorialOverlays::DragFinger(bool isActive, std::int32_t cardIndex, float endX, float endY, float duration) {
    Transform& group = RequireNode(*_root, "Group_Drag");
    Transform& point = RequireNode(group, "Group_Point");
    const Ref<engine::GameObject> box = RequireNode(point, "Spine_Box").Owner();
    group.Owner().SetActive(isActive);
    box->SetActive(false);
    // Done before the early return below, so switching the group off also ends a drag in progress.
    _dragging.Stop();
    // Number 0 stands for the leader card, which has no slot in the hand; other numbers follow the
    // rules of SlotOnScreen.
    const std::optional<Vector3> start = cardIndex == 0
                                             ? HandToScreen(_parts.hand.leaderCard().GetTransform().LocalPosition())
                                             : SlotOnScreen(cardIndex);
    if (!isActive || !start) return;

    const Vector3 end{endX, endY, 0};
    auto& line = RequirePart<RectTransform>(group, "Img_Line");
    line.SetLocalPosition(*start);
    line.SetSizeDelta({10, engine::Distance(*start, end)});
    // The line is stretched along its height, so it is turned away from up, and the sign picks the
    // side. From (0, 0) to (100, 0) the angle is 90 and the rotation -90, which points right.
    line.SetLocalEulerAngles({0, 0, engine::Angle(Vector3::up, end - *start) * (end.x > start->x ? -1.0f : 1.0f)});
    point.SetLocalPosition(*start);
    // The box appears only when the point has arrived. It is captured by value because the
    // callback outlives this call.
    _dragging.Start(engine::MoveLocal(point, end, duration)).onComplete = [box] { box->SetActive(true); };
}

void TutorialOverlays::ClickTip(bool isActive, bool isLoop, float posX, float posY) {
    auto& hint = RequirePart<ui::UISpine>(*_root, "Spine_ClickTip");
    hint.SetActive(isActive);
    if (!isActive) return;
    hint.SetLocalPosition({posX, posY, 0});
    hint.SetAction("Click02_1", isLoop, false);
}

void TutorialOverlays::CreateGroundArea(float x, float scalex) {
    // The sign is created on the first call and reused later; further calls just place and scale
    // it again. It stays hidden until ShowGroundArea.
    if (_guildanceAreaSign.Get() == nullptr) _guildanceAreaSign = HeldEffect(Peers().config->attackSignDiagonalId.id);
    EffectBase* sign = _guildanceAreaSign.Get();
    if (sign == nullptr) return;
    sign->SetActive(false);
    sign->SetColor({1, 0, 0, 1});
    sign->SetOrder(-11);
    sign->SetScale(scalex, 5, 1);
    sign->SetLocalPosition(x, 0, -3);
    sign->SetDirection(Direction::right);
}

void TutorialOverlays::ShowGroundArea(bool show) {
    _guildanceAreaSign.SetActive(show);
    // The sign replaces the dark mask, but if no sign was created the mask stays.
    if (show && _guildanceAreaSign.Get() != nullptr) SetScreenNormal();
}

void TutorialOverlays::SetCardDisable(std::int32_t handIndex, bool allowsLeader) {
    const std::int32_t count = PlayersHandCardNum();
    _parts.hand.guideLock = {.isOn = true,
                             .allowsLeader = allowsLeader,
                             .exceptionIndex = handIndex < 0 ? handIndex + count + 1 : std::min(handIndex, count)};
}

void TutorialOverlays::SetCardEnable() { _parts.hand.guideLock = {}; }

void TutorialOverlays::ShowHandCard(std::int32_t handCardUniqueId, float posX, float posY, float scaleX, float scaleY,
                                    float offsetX, float offsetY) {
    CardWithCost* inHand = _parts.hand.FindByUniqueId(handCardUniqueId);
    // One card can be enlarged at a time; further requests are ignored until ShowHandCardOver has
    // cleared the field.
    if (inHand == nullptr || _enlarged) return;
    CardWithCost& copy = _parts.hand.CreateTweenCard(ShownCard(*inHand->cardProperty()));
    _enlarged = copy;
    // The copy starts where the real card lies, so it seems to rise out of the hand while the real
    // one is hidden below.
    copy.SetPose(inHand->GetTransform().LocalPosition(), {}, {1, 1, 1});
    copy.ShowHandCard({posX, posY}, {scaleX, scaleY}, [this, &copy, offsetX, offsetY] {
        _parts.description.OpenCardDes(copy.shown, {offsetX, offsetY});
    });
    inHand->SetActive(false);
}

void TutorialOverlays::ShowHandCardOver(std::int32_t handCardUniqueId, Callback callback) {
    _parts.description.CloseCardDes();
    // The field is emptied before the way back begins, so finish works on its own pointer and
    // another card may be enlarged meanwhile.
    CardWithCost* const copy = std::exchange(_enlarged, nullptr).Get();
    auto finish = [this, copy, handCardUniqueId, then = std::move(callback)] {
        const Callback last = then;  // recycling the copy drops this lambda's tween
        // Looked up again by id, because the card may have left the hand during the animation.
        if (CardWithCost* inHand = _parts.hand.FindByUniqueId(handCardUniqueId)) inHand->SetActive(true);
        if (copy != nullptr) _parts.hand.Recycle(*copy);
        if (last) last();
    };
    const CardWithCost* inHand = _parts.hand.FindByUniqueId(handCardUniqueId);
    // With no copy or no card to return to there is nothing to animate, so the cleanup and the
    // callback run at once.
    if (copy == nullptr || inHand == nullptr) return finish();
    copy->ShowHandCardOver(inHand->GetTransform().LocalPosition(), std::move(finish));
}

}  // namespace rail::battle
