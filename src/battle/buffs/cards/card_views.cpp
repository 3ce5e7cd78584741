// Buffs for how cards are shown and handled on the battle screen. Each card view has its own copy of its card, with its
// own buffs, which only card view requests reach.

#include <utility>

#include "battle/buffs/buff_factory.h"
#include "battle/buffs/buff_kind.h"
#include "battle/buffs/cards/card_buffs.h"
#include "battle/buffs/cards/carrier_team.h"
#include "battle/cards/card.h"
#include "battle/cards/card_notices.h"
#include "battle/units/unit.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/product_rows.h"
#include "records/card_view_buff_add_buff_by_id_ca.h"
#include "records/card_view_buff_ban_description_ca.h"
#include "records/card_view_buff_ban_drag_card_ca.h"
#include "records/card_view_buff_ban_use_card_ca.h"
#include "records/card_view_buff_dispel_buff_by_id_ca.h"
#include "records/card_view_buff_effect_ca.h"
#include "records/card_view_buff_effect_fvo.h"

namespace rail::battle {

namespace {

// Fills in which card the request is for, by pointer and by hand id, so callers set only the
// action and its payload. The request is taken by value, which lets them pass a temporary.
void PostToViewOf(CardProperty& card, CardViewRequest request) {
    request.cardProperty = &card;
    request.handCardUniqueId = card.cardUniqueId;
    PostCardView(request);
}

}  // namespace

// On a card, on its view's copy, or on a unit for all its cards.
// clang-format off
class CardViewBuffBanDescription : public LastingBuff<CardViewBuffBanDescriptionCA, SpecialEffect::CardViewBanDescription> {};
class CardViewBuffBanUseCard     : public LastingBuff<CardViewBuffBanUseCardCA,     SpecialEffect::CardViewBanUse> {};
class CardViewBuffBanDragCard    : public LastingBuff<CardViewBuffBanDragCardCA,    SpecialEffect::CardViewBanDrag> {};
// clang-format on

class CardViewBuffAddBuffById : public InstantBuff<CardViewBuffAddBuffByIdCA> {
    // Adds the buff to the view's copy by request and, with isSyncLogic, to the battle card as
    // well. The two are separate buffs of the same id. An id below 1 means that there is nothing
    // to add.
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(CardViewBuffAddBuffById, OnStart, target);
        BuffBase::OnStart(target);
        CardProperty* card = FindCarrierCard(&target);
        if (card == nullptr || ca().buff.id < 1) return branch::all;
        if (ca().isSyncLogic) Apply(ca().buff, card);
        // This one exists only to be sent. It is not added to the card here, and is recycled as
        // soon as the request has been posted.
        if (BuffBase* forView = Peers().buffFactory->Produce(ca().buff.id, Origin(), card)) {
            PostToViewOf(*card, {.action = CardViewAction::AddCardViewBuff, .buff = forView});
            forView->Recycle();
        }
        return branch::all;
    }
};

class CardViewBuffDispelBuffById : public InstantBuff<CardViewBuffDispelBuffByIdCA> {
    // Dispels on the battle card only with isSyncLogic, but asks the view to dispel in either
    // case, since the view's copy has buffs of its own.
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(CardViewBuffDispelBuffById, OnStart, target);
        BuffBase::OnStart(target);
        CardProperty* card = FindCarrierCard(&target);
        if (card == nullptr) return branch::all;
        // Without isSyncLogic this is 0, so the snapshot gets no entry from the view's side.
        const std::int32_t levels =
            ca().isSyncLogic ? card->Dispel(ca().buff.id, ca().dispelTime, ca().isTriggerDispelEffect) : 0;
        // Two levels taken off are stored as the safe number for 2 under DispelLevel, while a
        // dispel that found nothing leaves the snapshot as it was.
        if (levels > 0) AddSnapshotValueSN(SafeMath::IntToSafeNumber(levels), Enum_Buff::DamageSource::DispelLevel);
        // Sends this buff itself as the payload, so the receiver has its record at hand.
        PostToViewOf(*card, {.action = CardViewAction::DispelCardViewBuff, .buff = this});
        return branch::all;
    }
};

// The effect that the view was last asked to show, which Show compares with the next one.
struct ShownCardEffect {
    // Values of 0 or less mean that no effect is shown.
    std::int32_t effectId = -1;
};

// Shows the effect of its level on the card's view, for as long as the card's owner lives.
class CardViewBuffEffect
    : public WithState<ShownCardEffect, LastingBuff<CardViewBuffEffectCA, SpecialEffect::CardEffect>> {
    // The first showing takes the same path as a later entry into the hand.
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(CardViewBuffEffect, OnStart, target);
        BuffSustain::OnStart(target);
        AddEffect(target);
        return branch::all;
    }

    // Also when the card enters the hand, where it gets a new view.
    void AddEffect(BuffCarrier& target) override {
        HOT_PATCH(CardViewBuffEffect, AddEffect, target);
        // This can end the buff, so IsEnd is asked afterwards and not before.
        EndIfOwnerIsDead();
        if (IsEnd()) return;
        // A new view shows nothing yet. If the old id stayed here, Show would find it unchanged
        // and post no request.
        state.effectId = -1;
        Show(EffectOfLevel());
    }

    // The base goes first, so the effect is chosen by the level that results from the overlay. If
    // that level has the same effect, Show posts nothing.
    void Overlay(BuffSustain& buff) override {
        HOT_PATCH(CardViewBuffEffect, Overlay, buff);
        BuffSustain::Overlay(buff);
        if (!IsEnd()) Show(EffectOfLevel());
    }

    // The owner's death is noticed by asking on each update; no event is listened to for it here.
    void Update() override {
        HOT_PATCH(CardViewBuffEffect, Update);
        BuffSustain::Update();
        EndIfOwnerIsDead();
    }

    void OnEnd() override {
        HOT_PATCH(CardViewBuffEffect, OnEnd);
        // Takes the effect off the view, except while the bus is being cleared, when no request is
        // posted. Show needs target() to find the card, so it runs ahead of the base's end.
        if (!CBus::Instance().IsClearing) Show(-1);
        BuffSustain::OnEnd();
    }

    // Dispels by levelMax, so that a buff with several levels goes at once and not level by level.
    // Without a card there is no owner to ask, and the buff stays.
    void EndIfOwnerIsDead() {
        const CardProperty* card = FindCarrierCard(target());
        if (card != nullptr && !card->card()->owner->isAlive) Dispel(levelMax, false);
    }

    // The level has to match exactly, and the first match counts. With entries for levels 1 and 3,
    // level 2 gives -1, which makes Show take the effect away.
    std::int32_t EffectOfLevel() const {
        const CardProperty* card = FindCarrierCard(target());
        for (const CardViewBuffEffectFVO& item : ca().effectList) {
            if (card != nullptr && item.level == Level)
                return card->isLeaderCard ? item.leaderEffectId.id : item.effectId.id;
        }
        return -1;
    }

    // Going from effect 5 to 7 posts the removal of 5 and then the addition of 7; going from 5 to
    // -1 posts the removal alone, and 5 to 5 posts nothing. The state is updated even when there
    // is no card to post for.
    void Show(std::int32_t effectId) {
        const std::int32_t shown = std::exchange(state.effectId, effectId);
        CardProperty* card = FindCarrierCard(target());
        if (card == nullptr || shown == effectId) return;
        // The requests carry the effect's id in their buffId field.
        if (shown > 0) PostToViewOf(*card, {.action = CardViewAction::RemoveCardEffect, .buffId = shown});
        if (effectId > 0) PostToViewOf(*card, {.action = CardViewAction::AddCardViewEffect, .buffId = effectId});
    }
};

// The three ban buffs have no code of their own, but still need their place in this list to be
// registered.
void DescribeCardViewBuffs(ClassRegistry& classes) {
    AddProducts<CardViewBuffBanDescription, CardViewBuffBanUseCard, CardViewBuffBanDragCard, CardViewBuffAddBuffById,
                CardViewBuffDispelBuffById, CardViewBuffEffect>(classes);
}

}  // namespace rail::battle
