// Orders that stage the card game. Records count hand positions from 1 at the right, or from -1 at the left.

#include <algorithm>

#include "battle/cards/card.h"
#include "battle/cards/card_factory.h"
#include "battle/cards/card_property.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/teams/team_data.h"
#include "battle/units/unit.h"
#include "battle/units/unit_manager.h"
#include "battle/view/screen/battle_ui.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/product_rows.h"
#include "engine/input/input.h"
#include "records/card_ca.h"
#include "records/order_card_disable_ca.h"
#include "records/order_change_card_rank_ca.h"
#include "records/order_change_deck_card_ca.h"
#include "records/order_control_draw_card_ca.h"
#include "records/order_draw_card_ca.h"
#include "records/order_exchange_card_ca.h"
#include "records/order_set_choose_card_ca.h"
#include "records/order_show_hand_card_ca.h"
#include "story/guidance/guidance_kinds.h"
#include "story/guidance/order_base.h"

namespace rail::story {

using battle::CardProperty;
using battle::CardSystem;
using battle::Peers;

// Locks the hand except for one position, or all of it if that position holds another card than `targetId`.
class OrderCardDisable : public ProductOf<OrderCardDisableCA, OrderBase> {
    void OnStart() override {
        HOT_PATCH(OrderCardDisable, OnStart);
        const CardProperty* card = ca().targetId.id > 0 ? CardAt(ca().cardIndex) : nullptr;
        const bool isOtherCard = card != nullptr && card->card()->ca().id != ca().targetId.id;
        Overlays().SetCardDisable(isOtherCard ? 0 : ca().cardIndex, ca().isUseLeader);
    }

    // A card that was just dealt has no widget yet.
    static const CardProperty* CardAt(std::int32_t position) {
        const CardSystem& cards = PlayerTeam().cardSystem();
        const std::int32_t index = position < 0 ? position + cards.GetHandCardNum() : position - 1;
        const battle::CardWithCost* widget = Screen().hand.GetCard(index);
        return widget != nullptr ? widget->cardProperty() : cards.GetCardPropertyByHandIndex(index);
    }
};

class OrderCardEnable : public OrderBase {
    void OnStart() override {
        HOT_PATCH(OrderCardEnable, OnStart);
        Overlays().SetCardEnable();
    }
};

// Replaces the cards on top of the deck.
class OrderChangeCardRank : public ProductOf<OrderChangeCardRankCA, OrderBase> {
    void OnStart() override {
        HOT_PATCH(OrderChangeCardRank, OnStart);
        PlayerTeam().cardSystem().ChangeDeckCardRank(ca().cardList);
    }
};

// Moves cards of the deck to its top.
class OrderChangeDeckCard : public ProductOf<OrderChangeDeckCardCA, OrderBase> {
    void OnStart() override {
        HOT_PATCH(OrderChangeDeckCard, OnStart);
        PlayerTeam().cardSystem().ChangeDeckCardRank(ca().cardList);
    }
};

class OrderControlDrawCard : public ProductOf<OrderControlDrawCardCA, OrderBase> {
    void OnStart() override {
        HOT_PATCH(OrderControlDrawCard, OnStart);
        Peers().control->ControlDrawCard(ca().isBan);
    }
};

// Deals new cards to the hand, which `OrderRemoveDrawCard` takes away again.
class OrderDrawCard : public ProductOf<OrderDrawCardCA, OrderBase> {
    void OnStart() override {
        HOT_PATCH(OrderDrawCard, OnStart);
        battle::Unit* owner = Peers().units->GetSpecifiedUnit(ca().unit.id);
        battle::TeamData* team = owner == nullptr ? nullptr : Peers().control->GetTeamData(owner->GetTeamNO());
        if (team == nullptr) return LogSkipped("its unit is not on the player's side");
        team->cardSystem().GuildanceDrawCard(ca().list, *owner);
    }
};

class OrderRemoveDrawCard : public OrderBase {
    void OnStart() override {
        HOT_PATCH(OrderRemoveDrawCard, OnStart);
        battle::TeamData* team = Peers().control->GetTeamData(1);
        if (team == nullptr) return LogSkipped("there is no team 1");
        team->cardSystem().GuildanceBanishedCard();
    }
};

// Turns the card at a position into another, or deals that one if the position is empty. 100 is the leader card.
class OrderExchangeCard : public ProductOf<OrderExchangeCardCA, OrderBase> {
    void OnStart() override {
        HOT_PATCH(OrderExchangeCard, OnStart);
        battle::Unit* owner = Peers().units->GetSpecifiedUnit(ca().unitID.id);
        if (owner == nullptr) return LogSkipped("its unit is not on the player's side");
        if (ca().skillID.id < 1) return LogSkipped("it names no skill");

        CardSystem& cards = PlayerTeam().cardSystem();
        CardProperty* card = cards.GetCardPropertyByHandIndex(std::max(ca().cardIndex, 1) - 1);
        if (card != nullptr) {
            card->ChangeCard(ca().skillID.id, *owner, true, true);
        } else {
            battle::CardFactory& factory = *Peers().cardFactory;
            card = &factory.ProduceCardProperty(&factory.ProduceCard(ca().skillID.id, owner));
            cards.InHandStart();
            cards.DealNewCard(*card, CardSystem::CardPositionType::Hand, true, false);
            cards.InHandOver(-1);
        }
        card->SetCardLv(ca().skillLv);
    }
};

// Lets the next choice of cards accept only one.
class OrderSetChooseCard : public ProductOf<OrderSetChooseCardCA, OrderBase> {
    void OnStart() override {
        HOT_PATCH(OrderSetChooseCard, OnStart);
        Screen().choice.SetGuideCardId(ca().targetId.id);
    }
};

// Shows a hand card enlarged until the player presses, and ends once it is back. Here the rightmost card is 0. A card
// that was just dealt is shown when it has reached its place.
class OrderShowHandCard : public ProductOf<OrderShowHandCardCA, OrderBase> {
    void OnStart() override {
        HOT_PATCH(OrderShowHandCard, OnStart);
        const CardSystem& cards = PlayerTeam().cardSystem();
        const std::int32_t count = cards.GetHandCardNum();
        const std::int32_t index = ca().handIndex < 0 ? count + ca().handIndex : ca().handIndex;
        const CardProperty* card = index >= 0 && index < count ? cards.GetCardPropertyByHandIndex(index) : nullptr;
        if (card == nullptr) return LogSkipped("the hand has no card at that position");

        _isShown = false;
        const auto update = [this, uniqueId = card->cardUniqueId, onBack = Await()] {
            if (!_isShown) return Show(uniqueId);
            if (!engine::Input::Get().WasButtonPressed()) return;
            Overlays().ShowHandCardOver(uniqueId, onBack);
            OEF::Instance().Remove(*this);
        };
        OEF::Instance().AddCantPauseLink(*this, {"Update", update});
        Show(card->cardUniqueId);
    }

    void Show(std::int32_t uniqueId) {
        if (PlayerTeam().cardSystem().GetCardPropertyByCardUniqueId(uniqueId) == nullptr) return SetEnd();
        const battle::CardWithCost* widget = Screen().hand.FindByUniqueId(uniqueId);
        _isShown = widget != nullptr && !widget->isTweening();
        if (!_isShown) return;
        const auto single = [](double number) { return static_cast<float>(number); };
        Overlays().ShowHandCard(uniqueId, single(ca().posX), single(ca().posY), single(ca().scaleX),
                                single(ca().scaleY), single(ca().offsetX), single(ca().offsetY));
    }

    bool _isShown = false;
};

void DescribeCardOrders(ClassRegistry& classes) {
    AddProducts<OrderCardDisable, OrderCardEnable, OrderChangeCardRank, OrderChangeDeckCard, OrderControlDrawCard,
                OrderDrawCard, OrderRemoveDrawCard, OrderExchangeCard, OrderSetChooseCard, OrderShowHandCard>(classes);
}

}  // namespace rail::story
