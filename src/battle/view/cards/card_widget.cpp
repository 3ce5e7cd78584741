/*
 * Keeps the look of a card widget in line with its card, and runs the leader card's button, glow
 * and bar. `Init` finds the nodes and must come first, then `InitLeaderCard` once there is a card.
 * `RefreshView` then brings icon, tint and death effect up to date, and skips work where nothing
 * has changed. Presses on the button reach the same handlers as presses on the card.
 */
#include "battle/view/cards/card_widget.h"

#include <algorithm>
#include <cmath>

#include "battle/cards/card.h"
#include "battle/flow/battle_peers.h"
#include "battle/units/unit.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "engine/render/sprite.h"
#include "engine/tween/value_tween.h"
#include "engine/ui/image.h"
#include "engine/ui/pointer_event.h"
#include "records/battle_config_ca.h"
#include "records/card_ca.h"

namespace rail::battle {

namespace {

// A button takes the presses on it, so they don't bubble up to the card. This passes them on.
class LeaderPressRelay final : public engine::Behaviour, public engine::PointerHandler {
public:
    LeaderPressRelay() : PointerHandler({engine::PointerAct::Down, engine::PointerAct::Click}) {}

    // Set in `LeaderCard::Init` as soon as the relay is added. The handlers use it without a
    // check.
    Ref<CardWidget> card;

private:
    void OnPointerDown(engine::PointerEvent& event) override { card->MouseDown(event); }
    void OnPointerClick(engine::PointerEvent& event) override { card->MouseClick(event); }
};

}  // namespace

engine::Image& LeaderCard::SkillIcon() const { return *_skillIcon; }

void CardWidget::ShowSprite(engine::Image& image, engine::Sprite* sprite) {
    // Refreshing happens in every step, so the sprite is set only when it differs.
    if (image.GetSprite() != sprite) image.SetSprite(Shared<engine::Sprite>(sprite));
}

// The old effect of this id is dropped before the new one is made. The list owns the result, which
// can be null, so callers check it.
EffectBase* CardWidget::ReplaceCardEffect(std::int32_t effectId) {
    std::erase_if(_cardEffects, [&](const auto& held) { return held.first == effectId; });
    return _cardEffects.emplace_back(effectId, HeldEffect(effectId)).second.Get();
}

// Needs a card. A card without an owner counts as dead.
void CardWidget::ShowOwnerState(const Card& face, engine::Transform& effectParent) {
    const bool isAlive = card()->owner != nullptr && card()->owner->isAlive;
    SetDeadCardEffect(isAlive, effectParent);
    SetSkillEnable(isAlive);
    // Must follow `SetSkillEnable`, which paints the icon white or grey and would wipe out the
    // red.
    if (isAlive && face.ca().color == Enum_Cards::Color::Red) SkillIcon().SetColor(Peers().setting->redCardColor);
}

void CardWidget::SetSkillEnable(bool isEnable) const {
    SkillIcon().SetColor(isEnable ? engine::Color::white : disabledTint);
}

// Steps through the effects of the owner's death. When the owner dies, the appear effect plays,
// and once it has ended the loop takes its place. On a revival the disappear effect plays, if
// there was anything to end, and is then cleared. The first refresh after a reset goes straight to
// the loop or to nothing.
void CardWidget::SetDeadCardEffect(bool isOwnerAlive, engine::Transform& parent) {
    const BattleConfigCA& config = *Peers().config;
    const bool hasChanged = std::exchange(_isLastOwnerAlive, isOwnerAlive) != isOwnerAlive;
    if (std::exchange(_isInitOwnerState, false)) {
        _deadEffect.Replace(isOwnerAlive ? 0 : config.cardOwnerDeadEffectId.id, parent);
    } else if (hasChanged && isOwnerAlive) {
        _isSwitchEffect = false;
        _deadEffect.Replace(_deadEffect.WasSet() ? config.cardOwnerDeadDisappearEffectId.id : 0, parent);
    } else if (hasChanged) {
        _isSwitchEffect = true;
        _deadEffect.Replace(config.cardOwnerDeadAppearEffectId.id, parent);
    } else if (_deadEffect.HasEnded() || (_isSwitchEffect && !_deadEffect.WasSet())) {
        // If the appear effect was not set, there is no end to wait for, so the loop follows at
        // the next refresh.
        _deadEffect.Replace(std::exchange(_isSwitchEffect, false) ? config.cardOwnerDeadEffectId.id : 0, parent);
    }
}

void CardWidget::RecycleCardEffect() {
    _cardEffects.clear();
    _deadEffect.Reset();
    _isSwitchEffect = false;
    // The next card shown by this widget must not play a transition that belongs to the previous
    // one.
    _isInitOwnerState = true;
}

void CardWidget::SyncCardTag(const Card& from) const {
    // The widget may show the very card the tags come from, and then there is nothing to copy.
    if (card() != nullptr && card() != &from) card()->CloneCardTag(from.TagList());
}

void CardWidget::MouseDown(const engine::PointerEvent& event) {
    if (event.button == engine::PointerButton::Left && mouseDownCallBack) mouseDownCallBack(*this);
}

void CardWidget::MouseClick(const engine::PointerEvent& event) {
    if (event.button == engine::PointerButton::Left && mouseClickCallBack) mouseClickCallBack(this);
}

void LeaderCard::Init() {
    // The other parts are looked up below this node, so it must be found first. They also move
    // along with it.
    _moveArea = RequireNode(GetTransform(), "MoveArea");
    _skillIcon = RequirePart<engine::Image>(*_moveArea, "Mask/SkillIcon");
    _progressBar = RequirePart<engine::Image>(*_moveArea, "CD");
    _effectLayer = RequireNode(*_moveArea, "Effect");
    RequireNode(*_moveArea, "BtnSkill").Owner().AddComponent<LeaderPressRelay>().card = this;
}

void LeaderCard::InitLeaderCard() {
    HOT_PATCH(LeaderCard, InitLeaderCard);
    RefreshView();
    SetMoveAreaPosition({});
    // `Redraw` forces the bar to be set even if the last share was already 1.
    ShowProgress(1, BarChange::Redraw);
}

void LeaderCard::RefreshView() {
    HOT_PATCH(LeaderCard, RefreshView);
    Card* face = card();
    // Without a card the last look stays.
    if (face == nullptr) return;
    ShowSprite(*_skillIcon, face->skillIcon());
    ShowOwnerState(*face, _skillIcon->GetTransform());
}

void LeaderCard::SetCardEffect(std::int32_t effectId, bool isActive) {
    HOT_PATCH(LeaderCard, SetCardEffect, effectId, isActive);
    EffectBase* effect = ReplaceCardEffect(effectId);
    if (effect == nullptr) return;
    effect->SetParent(_effectLayer.Get());
    effect->SetActive(isActive);
}

void LeaderCard::AddEffect(EffectBase* effect, Enum_Cards::CardEffect effectType) {
    HOT_PATCH(LeaderCard, AddEffect, effect, effectType);
    if (effect == nullptr) return;
    effect->SetParent(_effectLayer.Get());
    effect->Excute();
}

void LeaderCard::SetEnable(bool isEnable) {
    HOT_PATCH(LeaderCard, SetEnable, isEnable);
    engine::Transform& layer = *_effectLayer;
    const BattleConfigCA& config = *Peers().config;
    _glow.Update(
        isEnable,
        {config.leaderCardReadyEffectId.id, config.leaderCardEnableEffectId.id, config.leaderCardDisappearEffectId.id},
        layer);
}

// Takes a share from 0 to 1, and values outside are clamped. A glide lasts in proportion to the
// change: from 1 to 0.75 it takes a quarter of a second.
void LeaderCard::SetProgress(float percent, bool isNeedTween, bool isForce) {
    HOT_PATCH(LeaderCard, SetProgress, percent, isNeedTween, isForce);
    constexpr float fullBarSeconds = 1;
    percent = std::clamp(percent, 0.0f, 1.0f);
    // This is the share last asked for, not what the bar shows in the middle of a glide.
    const float change = std::abs(percent - std::exchange(_currentPercent, percent));
    // Asking for the same share again lets a running glide finish.
    if (change == 0 && !isForce) return;
    // Needed before a direct fill too, or the old glide would overwrite it.
    _progress.Stop();
    engine::Image* const bar = &*_progressBar;
    // A condition that counts time changes in every step, by less than a tween would show in a frame.
    if (!isNeedTween || change * fullBarSeconds < Peers().setting->frameTime) return bar->SetFillAmount(percent);
    // Starts from what the bar shows now, so a glide that was cut short goes on without a jump.
    _progress.Start(engine::TweenTo(
        bar, [bar] { return bar->FillAmount(); }, [bar](float fill) { bar->SetFillAmount(fill); }, percent,
        fullBarSeconds * change));
}

void LeaderCard::SetMoveAreaPosition(engine::Vector3 localMousePosition) {
    HOT_PATCH(LeaderCard, SetMoveAreaPosition, localMousePosition);
    engine::Transform& area = *_moveArea;
    const auto highest = static_cast<float>(Peers().config->leaderCardOffsetYMax);
    // Only the height follows the finger. With a maximum of 120, a y of 300 gives 120 and a y of
    // -40 gives 0.
    area.SetLocalPosition({0, std::max(std::min(localMousePosition.y, highest), 0.0f), 0});
}

}  // namespace rail::battle
