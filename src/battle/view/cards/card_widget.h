#pragma once

#include <cstdint>
#include <functional>
#include <utility>
#include <vector>

#include "battle/view/cards/shown_card.h"
#include "battle/view/info/health_shares.h"
#include "battle/view/widget_parts.h"
#include "engine/math/color.h"
#include "engine/scene/behaviour.h"
#include "engine/ui/pointer_handlers.h"
#include "records/enum_cards.h"

namespace rail::engine {
class Image;
class Sprite;
}  // namespace rail::engine

namespace rail::battle {

class Card;

// What the widgets of hand cards and of the leader card share: a shown card, presses, and effects.
class CardWidget : public engine::Behaviour, public engine::PointerHandler {
public:
    CardWidget() : PointerHandler({engine::PointerAct::Down, engine::PointerAct::Click}) {}

    virtual void RefreshView() = 0;  // in every step; it redraws only what has changed
    virtual void SetActive(bool isActive) = 0;
    // Each id has at most one effect, which this replaces.
    virtual void SetCardEffect(std::int32_t effectId, bool isActive) = 0;
    virtual void AddEffect(EffectBase* effect, Enum_Cards::CardEffect effectType) = 0;  // starts it; ignores null
    void AddCardEffect(std::int32_t effectId, Enum_Cards::CardEffect effectType) {
        AddEffect(CreateEffect(effectId), effectType);
    }
    void SyncCardTag(const Card& from) const;
    void SetSkillEnable(bool isEnable) const;  // tints the skill's icon until the next refresh
    void MouseDown(const engine::PointerEvent& event);
    void MouseClick(const engine::PointerEvent& event);

    CardProperty* cardProperty() const { return shown.Get(); }
    Card* card() const { return cardProperty() == nullptr ? nullptr : cardProperty()->card(); }
    bool IsLeader() const { return cardProperty() != nullptr && cardProperty()->isLeaderCard; }

    ShownCard shown;
    std::function<void(CardWidget&)> mouseDownCallBack;
    std::function<void(CardWidget*)> mouseClickCallBack;  // for scripts

protected:
    static constexpr engine::Color disabledTint{0.5f, 0.5f, 0.5f, 1};

    static void ShowSprite(engine::Image& image, engine::Sprite* sprite);
    EffectBase* ReplaceCardEffect(std::int32_t effectId);
    virtual engine::Image& SkillIcon() const = 0;
    // Tints the icon by the card's colour, or grey while the owner is dead, and plays the effects of that death.
    void ShowOwnerState(const Card& face, engine::Transform& effectParent);
    void RecycleCardEffect();

    bool _isLastOwnerAlive = false;
    bool _isInitOwnerState = true;  // the next refresh shows the state without a transition

private:
    void OnPointerDown(engine::PointerEvent& event) override { MouseDown(event); }
    void OnPointerClick(engine::PointerEvent& event) override { MouseClick(event); }
    void SetDeadCardEffect(bool isOwnerAlive, engine::Transform& parent);

    std::vector<std::pair<std::int32_t, HeldEffect>> _cardEffects;
    HeldEffect _deadEffect;
    bool _isSwitchEffect = false;  // the loop follows when the current effect ends
};

// The leader card: a button that follows the finger upwards, with a bar for its unlock conditions.
class LeaderCard final : public CardWidget {
public:
    void Init();
    void InitLeaderCard();  // once it has a card

    void RefreshView() override;
    void SetActive(bool isActive) override { Owner().SetActive(isActive); }
    void SetCardEffect(std::int32_t effectId, bool isActive) override;
    void AddEffect(EffectBase* effect, Enum_Cards::CardEffect effectType) override;
    void SetEnable(bool isEnable);                      // in every step
    void ShowProgress(float share, BarChange change) {  // 1 is nothing done yet
        SetProgress(share, change == BarChange::Glide, change == BarChange::Redraw);
    }
    void SetProgress(float percent, bool isNeedTween, bool isForce);  // the same for scripts and patches
    void SetMoveAreaPosition(engine::Vector3 localMousePosition);

private:
    engine::Image& SkillIcon() const override;

    Ref<engine::Transform> _moveArea, _effectLayer;
    Ref<engine::Image> _skillIcon, _progressBar;
    ReadyGlow _glow;
    TweenSlot _progress;
    float _currentPercent = 0;
};

}  // namespace rail::battle
