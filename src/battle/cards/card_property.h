#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "base/object/ref.h"
#include "battle/buffs/buff_carrier.h"
#include "battle/cards/card_pile.h"
#include "battle/units/property.h"
#include "data/framework/product.h"
#include "records/enum_cards.h"

namespace rail::battle {

class Card;
class TeamData;
class Unit;

// The public state of a card instance, as each use of a pooled one starts.
struct CardPropertyFields {
    using CardViewState = Enum_Cards::CardViewState;
    // Values of `cardSource` that match no move.
    static constexpr auto notMoved = static_cast<CardViewState>(-1);
    static constexpr auto discarded = static_cast<CardViewState>(-2);

    std::int32_t cardUniqueId = -1;      // new each time it enters a pile from outside, or the hand
    std::int32_t originalSkillID = 0;    // the skill that it turns back into after a use
    std::int32_t handIndexLogical = -1;  // 99 for the leader card
    CardViewState state = CardViewState::OutHand;
    CardViewState cardSource = notMoved;  // the move that brought it there
    bool isLeaderCard = false;            // it is in its team's leader slot
    bool isBeenDispeled = false;          // a card change has dispelled all its buffs
    bool isViewCopy = false;              // the screen's, see `BuffCarrier::IsViewCopy`
    std::int32_t appearEffectID = -1;     // played when it comes into view
    std::int32_t resortWeight = 0;        // for `CardSystem::ResortDeckCards`
    std::int64_t lockCostSN = -1;         // when not negative, it replaces the computed cost
};

// One card as it lives in a battle: where it is, its level and cost offsets, and its own buffs. The rules of
// the card that it currently is are in its `Card`, which it owns.
class CardProperty final : public Product, public BuffCarrier, public CardPileLink, public CardPropertyFields {
public:
    CardProperty();
    ~CardProperty() override;
    void InitParams() override;
    void RecyclePrivate() override;

    void SetCard(Card& card);  // recycles the previous one; an instance without a team joins the owner's
    // Binds a new card of that skill, without announcing it.
    void ReplaceCard(std::int32_t skillId, Unit& owner);
    void SetFakeCard(Card& card);  // a disguise: it is shown and priced in place of the real card
    void ChangeCard(std::int32_t skillId, Unit& owner, bool isDespelAll = false, bool isChangeOriginSkill = false);
    void Clone(CardProperty& tProperty);  // its state, without buffs; takes over its appear effect
    void GetCardUniqueId();               // takes the next id from its team
    void SetCardLv(std::int32_t level);
    void AddCostSN(std::int64_t costOffSetSN, bool isTemp);  // a temporary offset lasts until the next use

    void JoinTeam(TeamData& team);  // whose piles it lies in, whoever owns the card

    void Use(Unit* target, std::int64_t targetXSN, std::int64_t targetZSN, const String& targetUniqueId, bool isHand);
    void InHand();     // may play the card at once, and so recycle it
    void AfterUsed();  // also after a discard

    Card* card() const { return _card; }  // null once recycled
    Card* fakeCard() const { return _fakeCard; }
    TeamData* teamData() const;
    std::int64_t PriceSN() { return GetCostSN(true, true); }       // what playing it costs
    std::int64_t ShownCostSN() { return GetCostSN(true, false); }  // a disguise is priced in place of its card
    // Despite its name, `isIgnoreLockCost` true applies a cost lock.
    std::int64_t GetCostSN(bool isIgnoreLockCost, bool isIgnoreFakeCard);
    bool IsEnoughCost();
    bool IsPlayable();  // affordable, ready and not banned
    const String& GetCardName() const;
    std::int32_t GetCardLv() const;
    std::string GetCardDes() const;
    String CardSourceName() const;

    // Its buffs are stepped by the frame driver for as long as it has any.
    Property& property() override { return _property; }
    const Property& property() const { return _property; }
    BuffSystem& buffSystem() override;
    const BuffSystem* FindBuffSystem() const { return _buffSystem.get(); }  // null if it never had a buff
    std::int32_t GetTeamNO() const override;                                // the owner's; -1 without a card
    void UpdateBuff() override;
    bool IsViewCopy() const override { return isViewCopy; }
    // Other kinds would change the battle when they are set up, start, run or end.
    static bool IsForViews(BuffBase& buff);
    CardProperty* AsCard() override { return this; }

private:
    std::int32_t ReceiveBuff(BuffBase& buff) override;
    Card& BoundCard() const;  // throws when there is none
    void AnnounceChangeInHand(CardProperty& before);
    void HoldOwner(Unit* owner);
    bool HasBuffs() const;

    Ref<TeamData> _teamData;
    Unit* _heldOwner = nullptr;  // a summon or an enemy is not reused while it owns a card
    Card* _card = nullptr;
    Card* _fakeCard = nullptr;
    CardProperty* _oldCardProperty = nullptr;  // a clone from before the last change
    Property _property;
    std::unique_ptr<BuffSystem> _buffSystem;  // made on first use
    bool _isOEFAdded = false;
};

}  // namespace rail::battle
