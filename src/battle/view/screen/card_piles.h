#pragma once

#include <cstdint>
#include <vector>

#include "battle/view/cards/card_with_cost.h"

namespace rail::battle {

class TeamData;

// The deck: a stack whose height follows the number of cards, with the countdown to the next automatic draw.
class Deck {
public:
    explicit Deck(engine::Transform& node);

    void SetCardNum(std::int32_t cardNum);
    void SetDrawCardCDPercent(float percent, std::int32_t drawInterval);  // the interval is in frames
    void SetNextCard(const CardProperty* next);                           // shows its back on top
    engine::Vector3 GetLocalPosition() const { return _node->LocalPosition(); }

private:
    Ref<engine::Transform> _node;
    Ref<engine::TextGraphic> _deckCardNum, _deckCardCDNum;
    Ref<engine::Image> _drawCardCD;
    std::vector<Ref<engine::Image>> _deckCards;
    std::int32_t _shownCardNum = -1;
    std::int32_t _shownTenths = -1;
};

// The deck and the graveyard.
class CardPiles {
public:
    CardPiles(engine::Transform& deck, engine::Transform& hand);

    void Update(const TeamData& team);
    void SetDrawCardCDPercent(const TeamData& team, float percent);
    void ShowGraveEffect();  // a card has arrived
    const CardZones& zones() const { return _zones; }

private:
    Deck _deck;
    Ref<engine::Transform> _graveyard;
    Ref<engine::Image> _graveEffect;
    Ref<engine::TextGraphic> _graveCardNum;
    CardZones _zones;
    TweenSlot _pulse, _flash;
    std::int32_t _shownGraveNum = -1;
};

}  // namespace rail::battle
