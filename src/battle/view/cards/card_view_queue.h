#pragma once

#include <array>
#include <cstdint>
#include <deque>

#include "battle/buffs/buff_base.h"
#include "battle/view/card_view_action.h"
#include "battle/view/cards/card_with_cost.h"

namespace rail::battle {

class BattleUITrailCreator;
class CardPiles;
class CardUse;
class HandView;
class PanelChooseCard;
class ScreenSounds;

// Plays the card moves that the simulation posts, in order. Each keeps some zones busy for a while, and a move that
// needs a busy zone holds up all behind it, so that a burst of changes becomes a readable sequence.
class CardViewQueue {
public:
    struct Parts {
        HandView& hand;
        CardPiles& piles;
        CardUse& cardUse;
        PanelChooseCard& choice;
        ScreenSounds& sounds;
        const BattleUITrailCreator& trails;
    };

    explicit CardViewQueue(const Parts& parts) : _parts(parts) {}

    void AddCardViewOperation(const CardViewRequest& request);
    void UpdateCardViewOperation();  // once per fixed step, also while paused
    bool IsEmpty() const { return _operations.empty(); }

    // The ends of flights. A destroyed card lingers for its effect.
    void CardTweeningFinishToGrave(CardWithCost& widget);
    void CardTweeningFinishDestroy(CardWithCost& widget);

private:
    struct Operation {
        CardViewRequest request;  // its pointers are null
        ShownCard card;
        HeldProduct<BuffBase> buff;
    };
    struct Route;

    static const Route* FindRoute(CardViewAction action);
    static BuffBase& CopyOf(const BuffBase& lent);
    bool ExcuteCardViewOperation(Operation& operation);  // false if it must wait
    void Fly(const Route& route, Operation& operation);
    void PlaceAtStart(CardWithCost& widget, const Route& route, const CardViewRequest& request, std::int32_t handCount);
    void LeaveTrail(const CardWithCost& used) const;
    void Land(const Route& route, CardWithCost& widget);
    void ChangeInPlace(Operation& operation);

    Parts _parts;
    std::deque<Operation> _operations;
    std::array<std::int32_t, 4> _busySteps{};  // by zone
};

}  // namespace rail::battle
