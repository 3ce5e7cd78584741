#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "battle/view/cards/card_with_cost.h"

namespace rail::battle {

class TeamData;

// The widgets of the player's cards: the fan of the hand, the cards in flight, and the leader card. They are children
// of one node, and hand and flight share a pool.
class HandView {
public:
    using PressHandler = std::function<void(CardWidget&)>;

    // A tutorial's lock, which leaves one hand card usable.
    struct GuideLock {
        bool isOn = false;
        bool allowsLeader = false;
        std::int32_t exceptionIndex = 0;  // from 1; 0 is none
    };

    HandView(engine::Transform& node, const engine::GameObject& cardPrefab, PressHandler onPress);
    void InitCardView(TeamData& team);

    // A hand card goes in by its logical index, and gets its slot once its move is over.
    CardWithCost& CreateHandCard(ShownCard card);
    CardWithCost& CreateTweenCard(ShownCard card);
    void Recycle(CardWithCost& widget);  // from the hand or from flight; ignores any other
    void ReleaseAllCards();              // those of the hand
    void RecycleLater(CardWithCost& destroyed, std::int32_t hideDelay, std::int32_t destroyDelay);  // in steps

    // In every step.
    void RefreshCardView();
    void HandCardPositionHandler(const CardWidget* pressed);
    void HandleCardCooldown(const TeamData& team, const CardWidget* pressed);

    CardWithCost* GetCard(std::int32_t cardIndex) const;  // these three return null for none
    CardWithCost* FindByUniqueId(std::int32_t handCardUniqueId) const;
    CardWidget* FindWidget(std::int32_t handCardUniqueId, bool isLeaderCard) const;
    std::int32_t Count() const { return static_cast<std::int32_t>(_hand.size()); }
    LeaderCard& leaderCard() const { return *_leaderCard; }
    engine::Transform& Node() const { return *_node; }
    bool IsBanCardView(const CardWidget& card) const;

    bool isCardLocked = false;  // between fights
    GuideLock guideLock;

private:
    struct Flight {
        Ref<CardWithCost> widget;
        bool isDestroyed = false;
        std::int32_t hideDelayFrameLeft = 0;
        std::int32_t destroyDelayFrameLeft = 0;
    };

    CardWithCost& Take(ShownCard card);
    void AddToPool();
    void DropEmptyWidgets();
    void FanOut(const CardWidget* pressed);
    void RestackWidgets(const CardWidget* pressed) const;
    void CountDownDestroyed();
    void ShowUsability(CardWithCost& widget, bool isPressed) const;

    Ref<engine::Transform> _node;
    Ref<const engine::GameObject> _cardPrefab;
    Ref<LeaderCard> _leaderCard;
    PressHandler _onPress;
    std::vector<Ref<CardWithCost>> _hand;  // from right to left
    std::vector<Flight> _flights;
    std::vector<Ref<CardWithCost>> _pool;
    const CardWidget* _lastPressed = nullptr;  // only compared
    bool _isLayoutDirty = false;
};

}  // namespace rail::battle
