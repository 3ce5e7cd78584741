#pragma once

#include <array>
#include <cstdint>
#include <functional>

#include "battle/cards/card.h"
#include "battle/view/cards/battle_ui_config.h"
#include "battle/view/cards/card_widget.h"

namespace rail {
class BattleInfoNumberCA;
}

namespace rail::engine {
class Sequence;
}

namespace rail::battle {

// Where the piles are, in the space of the hand's node.
struct CardZones {
    engine::Vector3 deckPosition, gravePosition;

    engine::Vector3 deckShowPosition() const { return deckPosition + engine::Vector3{0, 400, 0}; }
    engine::Vector3 deckDrawShowPosition() const { return deckPosition + engine::Vector3{200, 100, 0}; }
    engine::Vector3 graveShowPosition() const { return gravePosition + engine::Vector3{0, 400, 0}; }
    engine::Vector3 createToDeckPosition() const { return deckPosition + engine::Vector3{100, 400, 0}; }
    engine::Vector3 createToGravePosition() const { return gravePosition + engine::Vector3{-100, 400, 0}; }
};

enum class CardStep : std::uint8_t {
    None,
    // These take no time. A flip runs beside the steps that follow it.
    Show,
    FaceDown,
    TurnDownToUp,
    TurnUpToDown,
    // The card grows to its full size above a pile.
    PresentDrawn,
    PresentOverDeck,
    PresentOverGrave,
    CrossToDeck,
    IntoDeck,
    IntoGrave,
    Rise,
    Hold,
    AppearLate,  // after the record's `createTweenDelay`
    Pulse,
};

// A card's way from one zone to another.
struct CardMove {
    std::array<CardStep, 5> steps;
    float stepTime = BattleUIConfig::showTime;
};

// One card in the hand, in flight or on offer. The screen pools these widgets.
class CardWithCost final : public CardWidget {
public:
    using Callback = std::function<void()>;

    void Init();
    void Release();  // drops the card, its effects and its tweens

    void RefreshView() override;
    void SetActive(bool isActive) override;  // both faces
    void SetCardEffect(std::int32_t effectId, bool isActive) override;
    void AddEffect(EffectBase* effect, Enum_Cards::CardEffect effectType) override;
    void SetCooldown(float percent, bool isCurrentPressedCard);  // 1 is unusable, 0 ready
    void SetNotEnoughCostVisible(bool isVisible) { _notEnoughCost->SetActive(isVisible); }

    // Motion, see card_motion.cpp. A time of 0 jumps. The card can't be pressed during a move.
    void SetPosition(engine::Vector3 position, float tweenTime = 0);
    void SetRotation(engine::Vector3 angles, float tweenTime = 0);
    void SetScale(engine::Vector3 scale, float tweenTime = 0, Callback onComplete = {});
    void StartMove(const CardMove& move, const CardZones& zones, Callback onComplete);
    // Enlarges the card for a tutorial, and takes that back.
    void ShowHandCard(engine::Vector2 position, engine::Vector2 scale, Callback onComplete);
    void ShowHandCardOver(engine::Vector3 position, Callback onComplete);
    void SetFaceUp() { ShowFace(true); }
    void SetFaceDown() { ShowFace(false); }
    void ClearTween();

    bool isTweening() const { return _move.IsRunning(); }
    bool IsShown() const { return _front->IsActiveSelf() || _back->IsActiveSelf(); }
    std::int32_t ShownCost() const { return _lastCost; }  // negative while none is drawn

private:
    static constexpr std::int32_t noCost = -999;

    void OnDestroy() override { ClearTween(); }
    void SetCost(std::int32_t cost, const Card& face);
    std::int32_t ShowDigit(engine::Image& image, std::int32_t digit, const BattleInfoNumberCA& style);  // its width
    void ShowFace(bool isFront);
    void Turn(bool toFront);
    void AddStep(engine::Sequence& sequence, CardStep step, const CardZones& zones, float seconds);
    engine::Sequence& BeginMove(Callback onComplete);

    Ref<engine::GameObject> _front, _back, _skillIconArea, _cost, _noCostSign, _leaderCardSign, _notEnoughCost,
        _ownerDead;
    Ref<engine::Image> _roleImg, _skillIconImg, _cardTypeImage, _backImage, _cost1, _cost2, _cooldown;
    Ref<engine::Transform> _effectTotal, _effectFront;
    TweenSlot _positionTween, _rotationTween, _scaleTween, _move, _flip;
    engine::Vector3 _lastScale{1, 1, 1};  // before `ShowHandCard`
    ProductUse<Card> _drawnCard;
    std::int32_t _lastCost = noCost;
    std::int32_t _lastCardId = 0;
    bool _isViewLock = false;  // the face isn't redrawn during a flip
    bool _isCooldown = false;
};

}  // namespace rail::battle
