#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "battle/view/cards/card_with_cost.h"

namespace rail::battle {

class CardPile;

// One offered card with its name and description.
class TeamCardChooseUnit final : public engine::Behaviour, public engine::PointerHandler {
public:
    TeamCardChooseUnit();

    void Init(const engine::GameObject& cardPrefab);  // which is used unless the entry has a child "Card"
    void SetCard(CardProperty& cardProperty);
    void SetRemain(std::int32_t remainNum);  // how often it may still be found
    void SetChosen(bool isChosen);
    void MouseClick(const engine::PointerEvent& event);

    Ref<CardWithCost> card;
    std::function<void(TeamCardChooseUnit*)> mouseClickCallBack;

private:
    void OnPointerDown(engine::PointerEvent&) override { SetChosen(true); }
    void OnPointerUp(engine::PointerEvent&) override { SetChosen(false); }
    void OnPointerClick(engine::PointerEvent& event) override { MouseClick(event); }
};

// Pauses the battle until the player has picked one of a few cards: from the top of the deck, or from those that a
// search has found. The pick is queued as an operation, so that replays repeat it.
class PanelChooseCard {
public:
    PanelChooseCard(engine::Transform& node, const engine::GameObject& cardPrefab);

    bool ShowCards(const CardPile& pile, std::int32_t cardNum, bool isFoundCard);  // false if there is nothing to offer
    void ChooseCardByIndex(std::int32_t index);                                    // clamps the index
    void CloseAfterPick();  // a deck card's flight starts from its entry, so the panel stays until then
    // The next offer that has that card accepts no other.
    void SetGuideCardId(std::int32_t id) { _giudeCardId = id; }

    bool IsActive() const { return _node->Owner().IsActiveInHierarchy(); }
    bool AwaitsPick() const { return _offerCount > 0; }
    engine::Vector3 CardPositionOf(std::int32_t index) const;  // in the world

private:
    std::int32_t OfferedId(std::int32_t index) const;  // of the card's record

    Ref<engine::Transform> _node;
    std::vector<Ref<TeamCardChooseUnit>> _cardList;
    std::int32_t _offerCount = 0;  // 0 once a card was picked
    std::int32_t _giudeCardId = -1;
    bool _isFoundCard = false;
};

}  // namespace rail::battle
