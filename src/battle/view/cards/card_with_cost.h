#pragma once

#include <cstdint>
#include <functional>
#include <initializer_list>

#include "battle/cards/card.h"
#include "battle/view/cards/card_moves.h"
#include "battle/view/cards/card_widget.h"
#include "engine/ui/image.h"

namespace rail {
class BattleInfoNumberCA;
}

namespace rail::engine {
class CanvasGroup;
class Sequence;
}  // namespace rail::engine

namespace rail::battle {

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
    void SetOwnerDeadVisible(bool isVisible) { _ownerDead->SetActive(isVisible); }
    // Moves the name over to what the next card on the left leaves of this one. The distance is between their centres.
    void SetNameBeside(float leftNeighbour);
    void SetNameAlone() { SetNameBeside(std::numeric_limits<float>::max()); }
    void SetIsLeaderCard(bool isLeaderCard) { _leaderCardSign->SetActive(isLeaderCard); }
    void SetEnable(bool isEnable) { SetColor(isEnable ? engine::Color::white : disabledTint); }
    void SetColor(engine::Color color) { _roleImg->SetColor(color); }  // of the character

    // Motion, see card_motion.cpp. A time of 0 jumps. During a move presses go through the card.
    void SetPosition(engine::Vector3 position, float tweenTime = 0, Callback onComplete = {});
    void SetRotation(engine::Vector3 angles, float tweenTime = 0, Callback onComplete = {});
    void SetScale(engine::Vector3 scale, float tweenTime = 0, Callback onComplete = {});
    void SetPose(engine::Vector3 position, engine::Vector3 angles, engine::Vector3 scale);
    void StartMove(const CardMove& move, const CardZones& zones, Callback onComplete);
    // Enlarges the card for a tutorial, and takes that back.
    void ShowHandCard(engine::Vector2 position, engine::Vector2 scale, Callback onComplete);
    void ShowHandCardOver(engine::Vector3 position, Callback onComplete);
    void SetFaceUp() { ShowFace(true); }
    void SetFaceDown() { ShowFace(false); }
    void TurnDownToUp() { Turn({true}); }
    void TurnUpToDown() { Turn({false}); }
    void TurnAround() { Turn({false, true}); }  // shows its back for a moment
    Shared<engine::Tween> DelayActive();        // shows the card at its end
    void ClearTween();

    bool isTweening() const { return _move.IsRunning(); }
    bool IsShown() const { return _front->IsActiveSelf() || _back->IsActiveSelf(); }
    std::int32_t ShownCost() const { return _lastCost; }  // negative while none is drawn

private:
    static constexpr std::int32_t noCost = -999;

    void OnDestroy() override { ClearTween(); }
    engine::Image& SkillIcon() const override { return *_skillIconImg; }
    void SetCost(std::int32_t cost, const Card& face);
    std::int32_t ShowDigit(engine::Image& image, std::int32_t digit, const BattleInfoNumberCA& style);  // its width
    void ShowFace(bool isFront);
    void Turn(std::initializer_list<bool> toFront);  // one flip after the other
    void AddStep(engine::Sequence& sequence, CardStep step, const CardZones& zones, float seconds);
    engine::Sequence& BeginMove(Callback onComplete);

    Ref<engine::GameObject> _front, _back, _skillIconArea, _cost, _noCostSign, _leaderCardSign, _notEnoughCost,
        _ownerDead;
    Ref<engine::Image> _roleImg, _skillIconImg, _cardTypeImage, _backImage, _cost1, _cost2, _cooldown;
    Ref<engine::TextGraphic> _name;  // only on templates that show it
    float _nameWidth = 0;
    Ref<engine::Transform> _effectTotal, _effectFront;
    Ref<engine::CanvasGroup> _group;  // decides whether the card catches the pointer
    TweenSlot _positionTween, _rotationTween, _scaleTween, _move, _flip;
    engine::Vector3 _lastScale{1, 1, 1};  // before `ShowHandCard`
    ProductUse<Card> _drawnCard;
    std::int32_t _lastCost = noCost;
    std::int32_t _lastCardId = 0;
    bool _isViewLock = false;  // the face isn't redrawn during a flip
    bool _isCooldown = false;
};

}  // namespace rail::battle
